/*
 * Builds one complete company in the database, from its bare record to stocked stores, customers
 * and past orders, and returns the ids and logins needed to use it. Secrets are hashed first; then
 * one transaction runs the steps in an order that matters: the company, its stores, the staff, the
 * stock, and last the trade that needs all of these. Each stocked store gets a context that
 * carries the owner's user id, and the later steps write through those contexts. Many steps run
 * only when their option is set.
 */
import { randomUUID } from 'node:crypto';
import { hashPin } from '@core/access/pin-hash';
import { type CompanyContext, contextOf, type Services, type StoreContext } from '../frame/context';
import { saveContact } from '../contacts/contacts';
import { HOUSE_RESELLER_ID, openBrandResellers } from '../resellers/brands';
import { extraFields } from '../settings/settings-records';
import { companies } from '../stores/store-records';
import type { CompanyDescription, CompanyOptions } from '../testing/controls-types';
import { addAccounts } from './accounts';
import { addAdministration } from './administration';
import { addBulkInvoice } from './bulk-invoice';
import { atVendor } from '../vendor/vendor-store';
import { addClosures } from './closures';
import { addCustomerApp } from './customer-app';
import { addGeneratedCustomer, addRegulars } from './customers';
import { addDiary } from './diary';
import { addHistory } from './history';
import { Stocker } from './items';
import { addCardMethods } from './card-methods';
import { addKiosk, addKioskCustomers, KIOSK_EXIT_PIN } from './kiosk';
import { addMessages } from './messages';
import { addPayroll } from './payroll';
import { addPreviousCustomers } from './previous-customers';
import { Random } from './random';
import { addRoster } from './roster';
import { createStore, fitOut, SHOPS } from './shop';
import { trimRegisters } from './showroom';
import { appointAuthor, hashSecrets, hireStaff, STAFF_ROLES } from './staff';
import { COMPANY_NAME } from './templates';
import { addTwins } from './twins';

/**
 * Leaving out a flag skips its step. The ids double as switches: giving `kioskOrderId` or
 * `invoiceId` both turns the step on and fixes the GUID that the record gets.
 */
interface Options extends CompanyOptions {
  password: string;
  /** The staff log in as "<role>@<mailDomain>". */
  mailDomain: string;
  /** There are new customers, debts, bulk invoices and subscribers. */
  accounts?: boolean;
  /** For a company that is not the demo's. */
  name?: string;
  /**
   * Replaces the built-in shops, but `stores` still decides how many of them are used, so a longer
   * list without `stores` gives one store.
   */
  shops?: typeof SHOPS;
  /** The regulars have had some mails and texts. */
  messages?: boolean;
  /** The calendars have bookings, pickups and deliveries around today. */
  diary?: boolean;
  /** Two customers wait in the service queue, and order 1, which has this GUID, waits to be paid and collected. */
  kioskOrderId?: string;
  /** There is a former employee, and there are API keys. */
  administration?: boolean;
  /** A regular has an unpaid bulk invoice with this GUID. */
  invoiceId?: string;
}

/** The first of two stores is the busier one. */
const FIRST_STORE_SHARE = 0.7;

/** Makes the dry cleaner and tailor of the demo, the tests and the benchmarks, at the size asked for. */
export async function generateCompany(services: Services, options: Options): Promise<CompanyDescription> {
  // Each role in `working` needs a user from `hireStaff`, because its user id is looked up by role
  // below.
  const { password, mailDomain, staff: working = STAFF_ROLES, automaticActions = false, timeOutSecs } = options;
  // The transaction's callback is synchronous and cannot await, so all hashing has to be finished
  // before it starts.
  const secrets = await hashSecrets(password);
  // Stays falsy without the kiosk option, which is what the store loop tests before it adds a
  // kiosk.
  const exitPin = options.kiosk && (await hashPin(KIOSK_EXIT_PIN));
  // The id is chosen here, so that one context serves both to create the company record and to
  // write everything that belongs to it.
  const company = { ...contextOf(services), companyId: randomUUID() };

  return services.db.transaction(() => {
    createCompany(company, options);
    subscribe(company, options);
    addPreviousCustomers(company);
    // One store is the default. Asking for more stores than there are shops gives just the shops
    // in the list.
    const shops = (options.shops ?? SHOPS).slice(0, options.stores ?? 1).map((shop) => ({
      ...shop,
      storeId: createStore(company, shop, { SendItemsWithStore: options.itemsWithStore ?? false }),
    }));
    const storeIds = shops.map((shop) => shop.storeId);
    const users = hireStaff(company, { storeIds, working, mailDomain, secrets, timeOutSecs });
    if (options.author) appointAuthor(company, users.owner.userId);
    const workingIds = working.map((role) => users[role].userId);

    // One instance has to serve all the stores, as it remembers which items and attributes exist.
    const stocker = new Stocker(options);
    // An empty store still gets its record and staff, but no context. There are then no regulars
    // either, so options that work in the first store, such as `customerApp` or `messages`, need a
    // stocked one.
    const contexts = (options.emptyStore ? [] : shops).map((shop, index) => {
      const context = { ...company, storeId: shop.storeId, userId: users.owner.userId };
      // Has to come before `fitOut`, since `attributeIds` is empty until the first store is
      // stocked.
      stocker.stock(context);
      // The number differs by store: 55 for the first, 60 for the second.
      if (options.twins) addTwins(context, 55 + 5 * index);
      fitOut(context, shop, { attributeIds: stocker.attributeIds, automaticActions });
      if (options.cardMethods) addCardMethods(context);
      if (exitPin) addKiosk(context, shop, exitPin);
      if (options.trimmedRegisters) trimRegisters(context);
      return context;
    });
    const team = { userIds: workingIds, storeIds };
    addRoster(company, team);
    if (options.workedDays) addPayroll(company, team, options.workedDays);
    // The first regular becomes the customer who can log in to the customer app.
    const [contactId] = addTrade(contexts, workingIds, options);
    if (options.customerApp) {
      const login = { contactId, userName: `customer@${mailDomain}`, passwordHash: secrets.passwordHash };
      addCustomerApp(contexts[0], {
        shop: shops[0],
        attributeIds: stocker.attributeIds,
        userIds: workingIds,
        takesCards: !!options.cardMethods,
        login,
      });
    }
    if (options.administration) addAdministration(contexts[0], mailDomain);

    return {
      companyId: company.companyId,
      storeId: storeIds[0] ?? '',
      storeIds,
      userName: users.owner.userName,
      password,
      users,
    };
  });
}

function createCompany(context: CompanyContext, { name = COMPANY_NAME, cacheContacts = true }: Options): void {
  // The pinned fields are stored as JSON text, one entry of type `contact` for each of the three
  // names.
  companies.create(context, {
    CompanyId: context.companyId,
    Name: name,
    ResellerId: HOUSE_RESELLER_ID,
    CacheContacts: cacheContacts,
    PinnedFields: JSON.stringify(
      ['Notes', 'TotalPoints', 'UncollectedItems'].map((Name) => ({ Type: 'contact', Name })),
    ),
    MinBreakPerDay: 30,
    PrePaidTextMessageBalance: 500,
  });
  extraFields.create(context, {
    Name: 'Starch',
    Target: 0,
    Type: 1,
    DefaultValue: JSON.stringify(['None', 'Light', 'Heavy']),
  });
  extraFields.create(context, { Name: 'Rail', Target: 1, Type: 0, DefaultValue: '' });
}

/** The company is a client of the house's reseller, and a customer of the vendor. */
function subscribe(context: CompanyContext, { name = COMPANY_NAME }: Options): void {
  openBrandResellers(context);
  // The company's own id serves as its contact id at the vendor, which ties the two records
  // together. The phone is that of the first built-in shop, even when the options bring other
  // shops.
  saveContact(atVendor(context), {
    ContactId: context.companyId,
    DisplayName: name,
    Email: 'hello@harbourcleaners.example',
    Phones: JSON.stringify([{ Name: 'Work', Number: SHOPS[0].phone, EnableTextMessage: false }]),
    Street: '18 Quay Street',
    CitySuburb: 'Sydney',
    State: 'NSW',
    ZipPostCode: '2000',
    Country: 'Australia',
  });
}

/** Gives the regulars. */
function addTrade(
  stores: StoreContext[],
  userIds: string[],
  { extraCustomers = 0, orders = 0, seed = 1, messages, kioskOrderId, diary, accounts, invoiceId }: Options,
): string[] {
  // One generator runs through customers, orders and closures in turn. Adding, dropping or moving
  // a draw therefore changes all that is drawn after it, even with the same seed.
  const random = new Random(seed);
  const regulars = stores.slice(0, 1).flatMap(addRegulars);
  if (messages) addMessages(stores[0], regulars);
  if (kioskOrderId) addKioskCustomers(stores[0], regulars, kioskOrderId);
  // The second store gets the remainder instead of a rounded share of its own, so nothing is lost:
  // of 101 orders the first takes 71 (70.7 rounded) and the second 30.
  const shareOf = (total: number, storeIndex: number) => {
    const first = stores.length === 1 ? total : Math.round(total * FIRST_STORE_SHARE);
    return storeIndex === 0 ? first : total - first;
  };

  // Counts on across the stores, so that no two generated customers get the same number: with 100
  // extra customers in two stores, 0 to 69 are in the first and 70 to 99 in the second.
  let customerCount = 0;
  stores.forEach((context, index) => {
    const locals = Array.from({ length: shareOf(extraCustomers, index) }, () =>
      addGeneratedCustomer(context, random, customerCount++),
    );
    // The regulars belong to the first store but order in the others too, next to each store's own
    // locals.
    if (orders > 0)
      addHistory(context, random, { count: shareOf(orders, index), customerIds: [...regulars, ...locals], userIds });
  });
  if (accounts) addAccounts(stores[0], regulars);
  if (diary) addDiary(stores, { customerIds: regulars, userIds });
  // The invoice goes to the third regular, so `addRegulars` has to give at least three.
  if (invoiceId) addBulkInvoice(stores[0], regulars[2], invoiceId);
  for (const context of stores) addClosures(context, random, userIds);
  return regulars;
}
