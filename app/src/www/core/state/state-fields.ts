import type { Params } from '@angular/router';
import type { StoreUser } from '@model/access/store-user';
import type { Item } from '@model/catalogue/item';
import type { Company } from '@model/company/company';
import type { Contact } from '@model/contact/contact';
import type { Invoice } from '@model/invoice/invoice';
import type { QueuedServiceRequest } from '@model/kiosk/queued-service-request';
import type { Notification } from '@model/messaging/notification';
import type { PaymentProcessor } from '@model/payment-method/payment-processor';
import type { Register } from '@model/register/register';
import type { RegisterClosure } from '@model/register/register-closure';
import type { ResellerDemoBusiness } from '@model/reseller/reseller';
import type { Store } from '@model/store/store';
import type { Subscriber } from '@model/subscriber/subscriber';
import type { Transaction } from '@model/transaction/transaction';
import type { DrivingRoute } from '@www/integrations/maps/maps';
import type { Subscription } from 'rxjs';
import type { VisitorInfo } from '../visitor/visitor-info';
import type { KeptStop } from './kept-route';
import { backFieldsWithSignals } from './signal-fields';
import type { Camera, CustomerDiscountUsage, EditAction, MenuLink, StoreSummary, ThemeType } from './state-records';
import { TransactionType } from './transaction-type';
import type { ViewSize } from './view-size';

/**
 * The values of `StateProvider` that change. Each is read and written like a plain field and has a
 * signal behind it. A field needs an initial value, if only `undefined`, to get its signal.
 */
export abstract class StateFields {
  // The session
  Company: Company | undefined = undefined;
  Store: Store | undefined = undefined;
  /** The company's own record as a customer of the service. */
  SubscribedCustomer: Contact | undefined = undefined;
  /** The stores to choose from, when the account that logged in may open several. */
  Stores: StoreSummary[] | undefined = undefined;
  /** The stores that the store user at the counter may open. */
  userStoreList: Store[] | undefined = undefined;
  /** The store named by a public address. */
  currentStoreId: string | undefined = undefined;
  currentStoreUser: StoreUser | undefined = undefined;
  soleUser: StoreUser | undefined = undefined;
  currentRegister: Register | undefined = undefined;
  PaymentProcessors: PaymentProcessor[] = [];
  contactGroups: Contact[] = [];
  resellerUserId: string | undefined = undefined;
  /** The query of the first guarded address. */
  queryParams: Params | undefined = undefined;
  accountMarkedToDelete = false;
  imageLibraryLoaded = false;
  timeOutSub: Subscription | undefined = undefined;

  // The work in hand
  /** Set with `putInHand`, as is every readonly field below. */
  readonly currentTransaction: Transaction | undefined = undefined;
  readonly returnOrRefundingTransaction: Transaction | undefined = undefined;
  readonly convertingTransaction: Transaction | undefined = undefined;
  readonly editAction: EditAction | undefined = undefined;
  readonly currentSubscriber: Subscriber | undefined = undefined;
  readonly currentBundleItem: Item | undefined = undefined;
  /** It leaves the service queue when this sale is saved. */
  readonly currentServiceRequest: QueuedServiceRequest | undefined = undefined;
  readonly currentContact: Contact | undefined = undefined;
  /** Of the sale's customer. */
  customerDiscountUsage: CustomerDiscountUsage | undefined = undefined;
  currentTransactionType = TransactionType.Invoice;
  /** The sale is being paid or is on its way to the back-end, and the whole frame rests. Set by `TransactService.send`. */
  isSavingSale = false;
  currentInvoice: Invoice | undefined = undefined;
  currentRegisterClosure: RegisterClosure | undefined = undefined;
  /** The business or sister store whose set-up is about to be copied. */
  importingDemoBusiness: ResellerDemoBusiness | undefined = undefined;
  /** The pending card-payment request, which realtime confirmations are compared with. */
  requestRef = '';
  /** The route last paid for, which a driver can come back to, and its stops. */
  googleMapLastRoute: DrivingRoute | undefined = undefined;
  waypts: KeptStop[] = [];

  // The screen
  IsBusy = false;
  IsLoadingItemsAndImages = false;
  loadingText: string | undefined = undefined;
  currentViewSize: ViewSize | undefined = undefined;
  selectedTheme: string | undefined = undefined;
  selectedThemeType: ThemeType | undefined = undefined;
  isSideNavOpen = false;
  showLeftSideNav = false;
  /** The shell's toolbar, which a kiosk's customers don't see. Whoever asks about them reads `isWithStaff`. */
  showHeader = true;
  showHelp = '';
  /** The page to return to after help. The help screens stand beside the page, so none sets it. */
  pageBeforeHelp?: string;
  isChatOpen = false;
  fulScreenMode = false;
  updateAvailable = false;
  notifications: Notification[] = [];
  /** The scrolling content area of the shell. */
  mainContent: HTMLElement | undefined = undefined;

  // The menus
  mainMenuLinks: MenuLink[] = [];
  settingLinks: MenuLink[] = [];
  accountSettingsLinks: MenuLink[] = [];
  customerAccessLinks: MenuLink[] = [];
  toolsLinks: MenuLink[] = [];
  reportsLinks: MenuLink[] = [];
  employeeReportsLinks: MenuLink[] = [];
  customersReportsLinks: MenuLink[] = [];
  allLinks: MenuLink[] = [];
  hiddenMenus: number[] = [];
  /** The current page belongs to no entry of the main menu. */
  settingsSelected = false;

  // The device
  currentVisitorInfo: VisitorInfo | undefined = undefined;
  isDeviceTrusted = false;
  cameras: Camera[] | undefined = undefined;
  /** The `id` of the camera in use. */
  selectedCamera: string | undefined = undefined;

  constructor() {
    backFieldsWithSignals<StateFields>(this, [
      'Company',
      'Store',
      'currentTransaction',
      'currentContact',
      'currentRegister',
      'mainMenuLinks',
    ]);
  }
}
