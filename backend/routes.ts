import { apiKeyRoutes } from './accounts/api-keys-controller';
import { lostPasswordRoutes } from './accounts/lost-password-controller';
import { ownerCodeRoutes } from './accounts/owner-codes-controller';
import { roleRoutes } from './accounts/roles-controller';
import { shortLinkRoutes } from './accounts/short-links';
import { signInRoutes } from './accounts/sign-in-controller';
import { storeUserRoutes } from './accounts/store-users-controller';
import { trustedDeviceRoutes } from './accounts/trusted-devices-controller';
import { userRoutes } from './accounts/users-controller';
import { calendarRoutes } from './calendar/calendar-controller';
import { checkoutRoutes } from './cards/checkout-controller';
import { stripeConnectRoutes } from './cards/stripe-connect';
import { stripeRoutes } from './cards/stripe-controller';
import { terminalRoutes } from './cards/terminal-controller';
import { itemEditingRoutes } from './catalogue/item-editing-controller';
import { itemRoutes } from './catalogue/items-controller';
import { closureRoutes } from './closures/closures-controller';
import { clockRoutes } from './clock';
import { contactFinderRoutes } from './contacts/contact-finders-controller';
import { contactRoutes } from './contacts/contacts-controller';
import { contactTransactionRoutes } from './contacts/contact-transactions-controller';
import { diagnosticRoutes } from './diagnostics/diagnostics-controller';
import { customerAccountRoutes } from './customer-app/account-controller';
import { bookingRoutes } from './customer-app/booking-controller';
import { customerHomeRoutes } from './customer-app/home-controller';
import type { Route } from './frame/route';
import { pageRoutes } from './help/pages-controller';
import { supportMessageRoutes } from './help/support-messages-controller';
import { importRoutes } from './imports/import-routes';
import { ledgerRoutes } from './ledgers/ledgers-controller';
import { invoiceRoutes } from './invoices/invoices-controller';
import { batchRoutes } from './lists/batch-controller';
import { historyRoutes } from './lists/history-controller';
import { presetRoutes } from './lists/presets-controller';
import { imageRoutes } from './media/images-controller';
import { mergeRoutes } from './merges/merges-controller';
import { contactMessageRoutes } from './messaging/contact-messages-controller';
import { outboxRoutes } from './messaging/outbox-controller';
import { payLinkRoutes } from './pay-links/pay-links-controller';
import { customersReportRoutes } from './reports/customers-report-controller';
import { discountsReportRoutes } from './reports/discounts-report-controller';
import { employeesReportRoutes } from './reports/employees-report-controller';
import { multiStoreRoutes } from './reports/multi-store-controller';
import { paymentsReportRoutes } from './reports/payments-report-controller';
import { salesReportRoutes } from './reports/sales-report-controller';
import { replyRoutes } from './messaging/replies-controller';
import { resellerClientRoutes } from './resellers/clients-controller';
import { resellerUserRoutes } from './resellers/users-controller';
import { serviceQueueRoutes } from './service-queue/service-queue-controller';
import { settingsRoutes } from './settings/settings-controller';
import { signUpRoutes } from './sign-up/sign-up-controller';
import { scheduleRoutes } from './staff/schedules-controller';
import { timeLogRoutes } from './staff/time-logs-controller';
import { installerRoutes } from './stores/installers-controller';
import { storeRoutes } from './stores/stores-controller';
import { subscriberRoutes } from './subscribers/subscribers-controller';
import { transactionActionRoutes } from './transactions/actions-controller';
import { supportChatRoutes } from './support/support-chat-controller';
import { daySummaryRoutes } from './transactions/day-summary-controller';
import { transactionRoutes } from './transactions/transactions-controller';
import { routeBalanceRoute } from './vendor/route-credit';
import { storeDetailsRoute } from './vendor/vendor-store';

/** Every call that the back-end answers through the proxy route. */
export const ROUTES: Route[] = [
  ...apiKeyRoutes,
  ...batchRoutes,
  ...bookingRoutes,
  ...calendarRoutes,
  ...checkoutRoutes,
  ...closureRoutes,
  ...clockRoutes,
  ...contactFinderRoutes,
  ...contactMessageRoutes,
  ...contactRoutes,
  ...contactTransactionRoutes,
  ...customerAccountRoutes,
  ...customerHomeRoutes,
  ...customersReportRoutes,
  ...daySummaryRoutes,
  ...discountsReportRoutes,
  ...employeesReportRoutes,
  ...diagnosticRoutes,
  ...historyRoutes,
  ...imageRoutes,
  ...importRoutes,
  ...installerRoutes,
  ...invoiceRoutes,
  ...itemEditingRoutes,
  ...itemRoutes,
  ...ledgerRoutes,
  ...lostPasswordRoutes,
  ...mergeRoutes,
  ...multiStoreRoutes,
  ...outboxRoutes,
  ...ownerCodeRoutes,
  ...payLinkRoutes,
  ...pageRoutes,
  ...paymentsReportRoutes,
  ...presetRoutes,
  ...replyRoutes,
  ...resellerClientRoutes,
  ...resellerUserRoutes,
  ...roleRoutes,
  ...scheduleRoutes,
  routeBalanceRoute,
  ...salesReportRoutes,
  ...serviceQueueRoutes,
  ...settingsRoutes,
  ...shortLinkRoutes,
  ...signInRoutes,
  ...signUpRoutes,
  storeDetailsRoute,
  ...storeRoutes,
  ...storeUserRoutes,
  ...stripeConnectRoutes,
  ...stripeRoutes,
  ...terminalRoutes,
  ...subscriberRoutes,
  ...transactionActionRoutes,
  ...supportChatRoutes,
  ...supportMessageRoutes,
  ...timeLogRoutes,
  ...transactionRoutes,
  ...trustedDeviceRoutes,
  ...userRoutes,
];
