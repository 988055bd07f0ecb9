/*
 * Describes, for many kinds of record, how to reach the editor, make a small edit and save it,
 * with the change this makes and a change from another device. The two changes touch different
 * fields, or different entries within one field, so both can be kept. Several `record` functions
 * create the row that `open` later clicks, so `record` has to run before the page is opened.
 * `openEditor` then picks the row in the list, if there is one, and takes the further steps of
 * `open`.
 */
import type { Row, TestCompany } from '@backend/testing/controls-client';
import type { Page } from '@playwright/test';
import { clock, daysAgo } from './office/staff/time-logs';
import { ContactPage } from './pages/contact-page';
import { EmployeeReportsPage } from './pages/employee-reports';
import { SettingsList } from './pages/settings-list';
import { pickOption, Timesheet } from './pages/staff';

/**
 * A row goes by its name, as in Taxes and GST, or by its id, as for stores, companies and notes.
 */
type RecordName = [controller: string, nameOrKey: string];

/**
 * With both `row` and `open`, the row is selected first and `open` goes on from there. With
 * neither, the page at `at` is itself the editor, as for the company.
 */
export interface Editor {
  /** The page, and the row of its list to open. */
  at: string;
  row?: string;
  /** Opens what has no row. */
  open?: (page: Page) => Promise<unknown>;
  /**
   * Many entries give a fixed pair and ignore the backend; the others ask it for an id or add the
   * row first.
   */
  record: (backend: TestCompany) => RecordName | Promise<RecordName>;
  edit: (page: Page) => Promise<unknown>;
  /** The button that saves, unless it is "Save"; none where the edit is saved at once. */
  save?: string;
  /** What that changes, and what the other device does. Records and lists stand for their JSON texts. */
  ours: Row;
  /**
   * Inside a JSON text only the changed keys are given: for the register, Email here stands beside
   * Print in `ours`, and both belong to the same stored text.
   */
  theirs: Row;
}

/**
 * Gives back the edit to run later on a page. The exact match matters for short labels: "Name"
 * would otherwise also match "Attribute name".
 */
const fill = (label: string, text: string) => (page: Page) => page.getByLabel(label, { exact: true }).fill(text);
/**
 * A box that is already clear is left alone, so this is an edit only where the box starts out
 * ticked.
 */
const untick = (name: string) => (page: Page) => page.getByRole('checkbox', { name }).uncheck();
/**
 * Several buttons may share a name, and the one latest in the document is pressed; without `last`
 * Playwright rejects an ambiguous click.
 */
export const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click();
/**
 * The event goes straight to the tab, without Playwright's usual wait for it to be visible, still
 * and uncovered.
 */
const openTab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true }).dispatchEvent('click');
/**
 * Matches part of the header's text, so the step's number or other text beside the name does no
 * harm.
 */
const openStep = (page: Page, name: string) => page.locator('mat-step-header', { hasText: name }).click();
/**
 * The cast keeps the pair a tuple; the array would otherwise be typed as a list of strings of any
 * length.
 */
const named = (controller: string, name: string) => () => [controller, name] as RecordName;
/**
 * Stores and companies are found by id, which comes from the test company and so cannot be written
 * into the table.
 */
const ofStore = (backend: TestCompany): RecordName => ['Stores', backend.storeId];
const ofCompany = (backend: TestCompany): RecordName => ['Companies', backend.companyId];
const CATALOGUE = 'settings/itemsettings';

/** Every editor of a record, with an edit to try. */
export const EDITORS: Record<string, Editor> = {
  tax: {
    at: `${CATALOGUE}/taxes`,
    row: 'GST',
    record: named('Taxes', 'GST'),
    edit: fill('Tax name', 'VAT'),
    ours: { Name: 'VAT' },
    theirs: { Rate: 12 },
  },
  category: {
    at: `${CATALOGUE}/categories`,
    row: 'Dry cleaning',
    record: named('Categories', 'Dry cleaning'),
    edit: fill('Category name', 'Cleaning'),
    ours: { Name: 'Cleaning' },
    theirs: { Prefix: 'Z' },
  },
  attribute: {
    at: `${CATALOGUE}/attributes`,
    row: 'Fabric',
    record: named('Attributes', 'Fabric'),
    edit: fill('Attribute name', 'Cloth'),
    ours: { Name: 'Cloth' },
    theirs: { DefaultValue: 'Silk' },
  },
  layout: {
    at: `${CATALOGUE}/layouts`,
    row: 'Dry cleaning',
    record: named('Layouts', 'Dry cleaning'),
    edit: fill('Layout name', 'Cleaning'),
    ours: { Name: 'Cleaning' },
    theirs: { ShowPrice: false },
  },
  'price book': {
    at: `${CATALOGUE}/pricebooks`,
    row: 'Corporate',
    record: named('PriceBooks', 'Corporate'),
    edit: fill('Price book name', 'Hotels'),
    ours: { Name: 'Hotels' },
    theirs: { UseDurations: true },
  },
  item: {
    at: `${CATALOGUE}/items`,
    row: 'Trousers',
    record: named('Items', 'Trousers'),
    edit: fill('SKU', 'TR-1'),
    ours: { SKU: 'TR-1' },
    theirs: { RetailPrice: 13 },
  },
  register: {
    at: 'settings/registers',
    row: 'Front counter',
    record: named('Registers', 'Front counter'),
    // The tick box sits on a tab of its own, which has to be opened before the box can be cleared.
    async edit(page) {
      await openTab(page, 'Quick action buttons');
      await page.getByRole('checkbox', { name: 'Print' }).uncheck();
    },
    ours: { QuickActionSettingsJson: { Print: false } },
    theirs: { QuickActionSettingsJson: { Email: false }, EndHour: 21 },
  },
  'payment method': {
    at: 'settings/paymentmethods',
    row: 'Cash',
    record: named('PaymentMethods', 'Cash'),
    edit: fill('Payment method name', 'Coins'),
    ours: { Name: 'Coins' },
    theirs: { AccountCode: '200' },
  },
  'surcharge or discount': {
    at: 'settings/surchargediscounts',
    row: 'Staff 25%',
    record: named('SurchargeDiscountLabels', 'Staff 25%'),
    edit: fill('Surcharge / Discount name', 'Staff'),
    ours: { Name: 'Staff' },
    theirs: { Percentage: -30 },
  },
  process: {
    at: 'settings/processlabels',
    row: 'Cleaned',
    record: named('ProcessLabels', 'Cleaned'),
    edit: fill('Process name', 'Washed'),
    ours: { Name: 'Washed' },
    theirs: { Percentage: 60 },
  },
  action: {
    at: 'settings/actions',
    row: 'Open drawer for cash',
    record: named('Actions', 'Open drawer for cash'),
    edit: fill('Action name', 'Drawer'),
    ours: { Name: 'Drawer' },
    theirs: { Confirmation: true },
  },
  'email template': {
    at: 'settings/emailtemplates',
    row: 'Receipt',
    record: named('EmailTemplates', 'Receipt'),
    edit: fill("Sender's name", 'Harbour'),
    ours: { ReplyToName: 'Harbour' },
    theirs: { Subject: 'Thanks' },
  },
  'text message template': {
    at: 'settings/textmessagetemplates',
    row: 'Points balance',
    record: named('TextMessageTemplates', 'Points balance'),
    edit: fill('Sender ID', 'Harbour'),
    ours: { Sender: 'Harbour' },
    theirs: { Template: 'Come in' },
  },
  'page template': {
    at: 'settings/pagetemplates',
    row: 'Invoice page',
    record: named('PageTemplates', 'Invoice page'),
    edit: fill('Page template name', 'Bill'),
    ours: { Name: 'Bill' },
    theirs: { Template: '<p>Due</p>' },
  },
  'API template': {
    at: 'settings/apitemplates',
    row: 'Book a courier',
    record: named('HttpRequestTemplates', 'Book a courier'),
    edit: fill('API template name', 'Van'),
    ours: { Name: 'Van' },
    theirs: { Template: 'https://van.example' },
  },
  'print template': {
    at: 'settings/printtemplates',
    row: 'Receipt',
    record: named('PrintTemplates', 'Receipt'),
    edit: fill('Template name', 'Docket'),
    ours: { Name: 'Docket' },
    theirs: { PrinterName: 'Back room' },
  },
  role: {
    at: 'account/roles',
    row: 'Cashier',
    record: named('Roles', 'Cashier'),
    edit: fill('Role name', 'Till'),
    ours: { Name: 'Till' },
    theirs: { IntegerPermissions: 'x' },
  },
  user: {
    at: 'account/users',
    row: 'Marco Silva',
    record: named('Users', 'Marco Silva'),
    edit: fill('Job title', 'Presser'),
    ours: { JobTitle: 'Presser' },
    theirs: { HourlyRate: 99 },
  },
  store: {
    at: 'account/stores',
    record: ofStore,
    edit: fill('Store name', 'Harbourside'),
    ours: { Name: 'Harbourside' },
    theirs: { TransactionsPrefix: 'HB' },
  },
  company: {
    at: 'account/company',
    record: ofCompany,
    edit: fill('Company name', 'Harbour'),
    ours: { Name: 'Harbour' },
    theirs: { MinBreakPerDay: 45 },
  },
  'pinned fields': {
    at: 'account/company',
    record: ofCompany,
    save: '',
    // Choosing the menu entry is enough to give a contact field named DisplayName. The edit
    // presses "Save" itself, so `save` is empty and leaves no button to press afterwards.
    async edit(page) {
      await openTab(page, 'Pinned fields');
      await press(page, 'New pinned field');
      await page.getByRole('menuitem', { name: 'Customer/Contact' }).click();
      await press(page, 'Save');
    },
    ours: { PinnedFields: [{ Type: 'contact', Name: 'DisplayName' }] },
    theirs: { PinnedFields: [{ Type: 'transaction', Name: 'Notes' }], Name: 'Harbour' },
  },
  'customer app': {
    at: 'customeraccess/customerapp',
    record: ofCompany,
    edit: untick('Enable creating bookings via the app'),
    ours: { CustomerAppSettingsJson: { EnableBooking: false } },
    theirs: { CustomerAppSettingsJson: { TermsUrl: 'https://terms.example' }, Name: 'Harbour', MinBreakPerDay: 45 },
  },
  kiosk: {
    at: 'customeraccess/kiosk',
    record: ofStore,
    // The field belongs to a step that must be opened first. The typed text "9" is expected back
    // as the number 9 in the settings.
    async edit(page) {
      await openStep(page, 'User timeout');
      await page.getByLabel('Timeout seconds').fill('9');
    },
    ours: { KioskSettingsJson: { timeoutSecs: 9 } },
    theirs: { KioskSettingsJson: { exitPin: 'changed', phone: '123' }, Name: 'Harbourside' },
  },
  appointments: {
    at: 'customeraccess/appointments',
    record: ofStore,
    edit: untick('Show prices'),
    ours: { AppointmentSettingsJson: { ShowPrice: false } },
    theirs: { AppointmentSettingsJson: { Users: ['one'], Interval: 60 } },
  },
  'pickups and deliveries': {
    at: 'customeraccess/pickupdelivery',
    record: ofStore,
    edit: untick('Show prices'),
    ours: { PickupDeliverySettingsJson: { ShowPrice: false } },
    theirs: { PickupDeliverySettingsJson: { Interval: 60 }, Name: 'Harbourside' },
  },
  note: {
    at: 'settings/notes',
    row: 'Light starch',
    edit: (page) => page.getByRole('textbox', { name: 'Note' }).fill('Soft'),
    // Takes the id of the first note that the backend returns, so that note has to be "Light
    // starch", the row which the editor opens.
    async record(backend) {
      const [{ NoteId }] = await backend.records<{ NoteId: string }>('Notes');
      return ['Notes', NoteId];
    },
    ours: { Copy: 'Soft' },
    theirs: { Colour: 'red' },
  },
  'extra field': {
    save: 'Done',
    at: 'account/extrafields',
    // The name matches in part and may fit several buttons, so the first is taken.
    open: (page) => page.getByRole('button', { name: 'Shelf' }).first().click(),
    async record(backend) {
      await backend.add('ExtraFields', { Name: 'Shelf', Target: 1, Type: 0 });
      return ['ExtraFields', 'Shelf'];
    },
    edit: fill('Name', 'Rack'),
    ours: { Name: 'Rack' },
    theirs: { IsRequired: true },
  },
  image: {
    at: `${CATALOGUE}/images`,
    // There is no `first` here: a second button with "Shirt" in its name would make the click
    // fail.
    open: (page) => page.getByRole('button', { name: 'Shirt' }).click(),
    async record(backend) {
      const ImageData = 'iVBORw0KGgo=';
      await backend.add('Images', { Name: 'Shirt', ImageData });
      return ['Images', 'Shirt'];
    },
    edit: fill('Image name', 'Tee'),
    save: 'Save image',
    ours: { Name: 'Tee' },
    theirs: { ImageData: 'R0lGODlh' },
  },
  'store user': {
    at: 'account/users',
    row: 'Marco Silva',
    record: named('StoreUsers', 'Marco Silva'),
    // The list opens the user, and this goes on to his values in one store. The region keeps the
    // "Edit" buttons of other stores out of the match.
    open: (page) => page.getByRole('region', { name: 'Quay Street' }).getByRole('button', { name: 'Edit' }).click(),
    // A click flips the switch, so it must start switched on for IsActive to end as false.
    edit: (page) => page.getByRole('switch').last().click(),
    ours: { IsActive: false },
    theirs: { TimeOutSecs: 90 },
  },
  "an item's values in one store": {
    at: `${CATALOGUE}/items`,
    row: 'Trousers',
    // Needs two look-ups, as the store's row carries the item's id and not its name: the item
    // gives its ItemId, and the store's rows are searched for it. If none matches, the key is an
    // empty string and no error is thrown here.
    async record(backend) {
      const { ItemId } = await backend.record('Items', 'Trousers');
      const rows = await backend.records<Record<string, string>>('StoreItems', backend.storeId);
      return ['StoreItems', rows.find((row) => row['ItemId'] === ItemId)?.['StoreItemId'] ?? ''];
    },
    async open(page) {
      await press(page, 'Item menu');
      await page.getByRole('menuitem', { name: 'Edit in all stores' }).click();
      // Takes the first store in the table, which has to be the one whose id `record` used.
      await page.locator('store-availability tbody tr').first().getByRole('button').click();
    },
    // Looks only inside the store's own editor, so a "Retail price" field of the item itself
    // cannot be filled by mistake.
    edit: (page) => page.locator('newedit-store-item').getByLabel('Retail price', { exact: true }).fill('13'),
    ours: { RetailPrice: 13 },
    theirs: { Stock: 7 },
  },
  'recurring order': {
    at: 'contact',
    save: 'Done',
    // The subscriber row keeps a whole order as JSON text in TransactionCopy, so a real order is
    // placed first and its reply is stored. The contact must be the order's customer, because
    // `open` finds the row through her page.
    async record(backend) {
      const { ContactId } = await backend.record('Contacts', 'Alice Morgan');
      const order = await backend.addOrder({ customer: 'Alice Morgan', lines: [{ item: 'Shirt' }] });
      const schedule = {
        IsRecurringTransaction: true,
        Months: 1,
        IsActive: true,
        TransactionCopy: JSON.stringify(order),
      };
      await backend.add('Subscribers', { ContactId, Name: 'Shirts', ...schedule });
      return ['Subscribers', 'Shirts'];
    },
    async open(page) {
      const contact = new ContactPage(page);
      await contact.find('Alice Morgan');
      await contact.tab('Recurring transactions').click();
      await contact.button('Edit').click();
    },
    // Matches a label with a space before a lower-case "name"; exactly one text box may fit.
    edit: (page) => page.getByRole('textbox', { name: / name/ }).fill('Weekly shirts'),
    ours: { Name: 'Weekly shirts' },
    theirs: { IsActive: false },
  },
  'bulk invoice': {
    at: 'reports/invoices/list',
    // Builds the chain an invoice needs: the order supplies the customer's id and its own, and the
    // latter goes in as a JSON list of one. The reply's id is made a string, as the pair requires.
    async record(backend) {
      const { CustomerId, TransactionId } = await backend.addOrder({
        customer: 'Alice Morgan',
        lines: [{ item: 'Shirt' }],
      });
      const dates = { InvoiceDate: new Date(), DueDate: new Date() };
      const TransactionIds = JSON.stringify([TransactionId]);
      const { InvoiceId } = await backend.call('POST', 'Invoices', { ContactId: CustomerId, TransactionIds, ...dates });
      return ['Invoices', String(InvoiceId)];
    },
    async open(page) {
      // Relies on the new invoice being number 1. The name matches in part, so an "Invoice 10" in
      // the list would make the click ambiguous.
      await page.getByRole('button', { name: 'Invoice 1' }).click();
      await press(page, 'Invoice menu');
      await page.getByRole('menuitem', { name: 'Edit invoice' }).click();
    },
    // The stored invoices are listed by their dates.
    async edit(page) {
      const invoice = page.locator('invoiceNewEdit');
      // Typed as day, month, year. `ours` lists only the email, although the edit moves this date
      // too.
      await invoice.getByLabel('Invoice date').fill(daysAgo(90).format('DD/MM/YYYY'));
      await invoice.getByLabel('Email').fill('alice@work.example');
    },
    ours: { Email: 'alice@work.example' },
    theirs: { DueDate: new Date(2031, 2, 4).toISOString() },
  },
  'clock record': {
    at: 'reports/employees/emptimesheets',
    save: '',
    // Clocks the cashier in yesterday at 09:00 and takes the first time log returned, so no other
    // log may come before it.
    async record(backend) {
      await clock(backend, 'cashier', daysAgo(1), '09:00');
      const [{ TimeLogId }] = await backend.records<{ TimeLogId: string }>('TimeLogs');
      return ['TimeLogs', TimeLogId];
    },
    async open(page) {
      const report = new EmployeeReportsPage(page);
      // Starting two days back brings yesterday's record into the report. The row opened next must
      // belong to the user whom `record` clocked in.
      await report.startOn(daysAgo(2).format('DD/MM/YYYY'));
      await report.row('Chloe Nguyen').getByRole('button', { name: 'View logs' }).click();
      await new Timesheet(page).days.first().click();
    },
    // Finds the log by its time, so "09:00 AM" has to agree with the "09:00" in `record`. Choosing
    // "Clocked out" turns LogType to false, while the other device moves the same log to six
    // o'clock.
    edit: (page) => pickOption(new Timesheet(page).log('09:00 AM').getByRole('combobox'), 'Clocked out'),
    ours: { LogType: false },
    theirs: { LogDateTime: daysAgo(1).hour(6).toISOString() },
  },
};

/** Opens the record in its editor, on the page that lists it. */
export async function openEditor(page: Page, { row, open }: Editor): Promise<void> {
  // Does not navigate: the page must already show the address in `at`. The row comes first, since
  // `open` may work on what selecting it has brought up.
  if (row) await new SettingsList(page).select(row);
  await open?.(page);
}
