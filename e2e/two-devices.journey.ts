import type { Row, TestCompany } from '@backend/testing/controls-client';
import type { Page } from '@playwright/test';
import { globSync, readFileSync } from 'node:fs';
import { expect, test } from './fixtures';
import { SettingsList } from './pages/settings-list';

// While a record stands open in an editor, another device changes another field of it. Both changes hold.

interface Editor {
  /** The page, and the row of its list to open. */
  at: string;
  row?: string;
  /** The record's controller, and its name or key. */
  record: (backend: TestCompany) => [controller: string, name: string];
  edit: (page: Page) => Promise<unknown>;
  /** For an editor that has no "Save". */
  savesAtOnce?: boolean;
  /** What that changes, and what the other device does. Records and lists stand for their JSON texts. */
  ours: Row;
  theirs: Row;
}

const fill = (label: string, text: string) => (page: Page) => page.getByLabel(label, { exact: true }).fill(text);
const untick = (name: string) => (page: Page) => page.getByRole('checkbox', { name }).uncheck();
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click();
const openTab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true }).dispatchEvent('click');
const openStep = (page: Page, name: string) => page.locator('mat-step-header', { hasText: name }).click();
const named = (controller: string, name: string) => () => [controller, name] as [string, string];
const ofStore = (backend: TestCompany): [string, string] => ['Stores', backend.storeId];
const ofCompany = (backend: TestCompany): [string, string] => ['Companies', backend.companyId];
const CATALOGUE = 'settings/itemsettings';

const EDITORS: Record<string, Editor> = {
  tax: {
    ...{ at: `${CATALOGUE}/taxes`, row: 'GST', record: named('Taxes', 'GST') },
    ...{ edit: fill('Tax name', 'VAT'), ours: { Name: 'VAT' }, theirs: { Rate: 12 } },
  },
  category: {
    ...{ at: `${CATALOGUE}/categories`, row: 'Dry cleaning', record: named('Categories', 'Dry cleaning') },
    ...{ edit: fill('Category name', 'Cleaning'), ours: { Name: 'Cleaning' }, theirs: { Prefix: 'Z' } },
  },
  attribute: {
    ...{ at: `${CATALOGUE}/attributes`, row: 'Fabric', record: named('Attributes', 'Fabric') },
    ...{ edit: fill('Attribute name', 'Cloth'), ours: { Name: 'Cloth' }, theirs: { DefaultValue: 'Silk' } },
  },
  layout: {
    ...{ at: `${CATALOGUE}/layouts`, row: 'Dry cleaning', record: named('Layouts', 'Dry cleaning') },
    ...{ edit: fill('Layout name', 'Cleaning'), ours: { Name: 'Cleaning' }, theirs: { ShowPrice: false } },
  },
  'price book': {
    ...{ at: `${CATALOGUE}/pricebooks`, row: 'Corporate', record: named('PriceBooks', 'Corporate') },
    ...{ edit: fill('Price book name', 'Hotels'), ours: { Name: 'Hotels' }, theirs: { UseDurations: true } },
  },
  item: {
    ...{ at: `${CATALOGUE}/items`, row: 'Trousers', record: named('Items', 'Trousers') },
    ...{ edit: fill('SKU', 'TR-1'), ours: { SKU: 'TR-1' }, theirs: { RetailPrice: 13 } },
  },
  register: {
    ...{ at: 'settings/registers', row: 'Front counter', record: named('Registers', 'Front counter') },
    async edit(page) {
      await openTab(page, 'Quick action buttons');
      await page.getByRole('checkbox', { name: 'Print' }).uncheck();
    },
    ours: { QuickActionSettingsJson: { Print: false } },
    theirs: { QuickActionSettingsJson: { Email: false }, EndHour: 21 },
  },
  'payment method': {
    ...{ at: 'settings/paymentmethods', row: 'Cash', record: named('PaymentMethods', 'Cash') },
    ...{ edit: fill('Payment method name', 'Coins'), ours: { Name: 'Coins' }, theirs: { AccountCode: '200' } },
  },
  'surcharge or discount': {
    ...{ at: 'settings/surchargediscounts', row: 'Staff 25%' },
    record: named('SurchargeDiscountLabels', 'Staff 25%'),
    ...{ edit: fill('Surcharge / Discount name', 'Staff'), ours: { Name: 'Staff' }, theirs: { Percentage: -30 } },
  },
  process: {
    ...{ at: 'settings/processlabels', row: 'Cleaned', record: named('ProcessLabels', 'Cleaned') },
    ...{ edit: fill('Process name', 'Washed'), ours: { Name: 'Washed' }, theirs: { Percentage: 60 } },
  },
  action: {
    ...{ at: 'settings/actions', row: 'Open drawer for cash', record: named('Actions', 'Open drawer for cash') },
    ...{ edit: fill('Action name', 'Drawer'), ours: { Name: 'Drawer' }, theirs: { Confirmation: true } },
  },
  'email template': {
    ...{ at: 'settings/emailtemplates', row: 'Receipt', record: named('EmailTemplates', 'Receipt') },
    ...{ edit: fill("Sender's name", 'Harbour'), ours: { ReplyToName: 'Harbour' }, theirs: { Subject: 'Thanks' } },
  },
  'text message template': {
    ...{
      at: 'settings/textmessagetemplates',
      row: 'Points balance',
      record: named('TextMessageTemplates', 'Points balance'),
    },
    ...{ edit: fill('Sender ID', 'Harbour'), ours: { Sender: 'Harbour' }, theirs: { Template: 'Come in' } },
  },
  'page template': {
    ...{ at: 'settings/pagetemplates', row: 'Invoice page', record: named('PageTemplates', 'Invoice page') },
    ...{ edit: fill('Page template name', 'Bill'), ours: { Name: 'Bill' }, theirs: { Template: '<p>Due</p>' } },
  },
  'API template': {
    ...{ at: 'settings/apitemplates', row: 'Book a courier', record: named('HttpRequestTemplates', 'Book a courier') },
    ...{ edit: fill('API template name', 'Van'), ours: { Name: 'Van' }, theirs: { Template: 'https://van.example' } },
  },
  'print template': {
    ...{ at: 'settings/printtemplates', row: 'Receipt', record: named('PrintTemplates', 'Receipt') },
    ...{ edit: fill('Template name', 'Docket'), ours: { Name: 'Docket' }, theirs: { PrinterName: 'Back room' } },
  },
  role: {
    ...{ at: 'account/roles', row: 'Cashier', record: named('Roles', 'Cashier') },
    ...{ edit: fill('Role name', 'Till'), ours: { Name: 'Till' }, theirs: { IntegerPermissions: 'x' } },
  },
  user: {
    ...{ at: 'account/users', row: 'Marco Silva', record: named('Users', 'Marco Silva') },
    ...{ edit: fill('Job title', 'Presser'), ours: { JobTitle: 'Presser' }, theirs: { HourlyRate: 99 } },
  },
  store: {
    ...{ at: 'account/stores', record: ofStore },
    ...{ edit: fill('Store name', 'Harbourside'), ours: { Name: 'Harbourside' }, theirs: { TransactionsPrefix: 'HB' } },
  },
  company: {
    ...{ at: 'account/company', record: ofCompany },
    ...{ edit: fill('Company name', 'Harbour'), ours: { Name: 'Harbour' }, theirs: { MinBreakPerDay: 45 } },
  },
  'pinned fields': {
    ...{ at: 'account/company', record: ofCompany, savesAtOnce: true },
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
    ...{ at: 'customeraccess/customerapp', record: ofCompany, edit: untick('Enable creating bookings via the app') },
    ours: { CustomerAppSettingsJson: { EnableBooking: false } },
    theirs: { CustomerAppSettingsJson: { TermsUrl: 'https://terms.example' }, Name: 'Harbour', MinBreakPerDay: 45 },
  },
  kiosk: {
    ...{ at: 'customeraccess/kiosk', record: ofStore },
    async edit(page) {
      await openStep(page, 'User timeout');
      await page.getByLabel('Timeout seconds').fill('9');
    },
    ours: { KioskSettingsJson: { timeoutSecs: 9 } },
    theirs: { KioskSettingsJson: { exitPin: 'changed', phone: '123' }, Name: 'Harbourside' },
  },
  appointments: {
    ...{ at: 'customeraccess/appointments', record: ofStore, edit: untick('Show prices') },
    ours: { AppointmentSettingsJson: { ShowPrice: false } },
    theirs: { AppointmentSettingsJson: { Users: ['one'], Interval: 60 } },
  },
  'pickups and deliveries': {
    ...{ at: 'customeraccess/pickupdelivery', record: ofStore, edit: untick('Show prices') },
    ours: { PickupDeliverySettingsJson: { ShowPrice: false } },
    theirs: { PickupDeliverySettingsJson: { Interval: 60 }, Name: 'Harbourside' },
  },
};

const parsed = (row: Row) =>
  Object.fromEntries(
    Object.entries(row).map(([name, value]) => {
      const isJson = typeof value === 'string' && /^[[{]/.test(value);
      return [name, isJson ? (JSON.parse(value) as unknown) : value];
    }),
  );

/** The changes as the record stores them. A JSON list keeps its other entries, and a JSON record its other fields. */
function changed(before: Row, changes: Row): Row {
  const fields = Object.entries(changes).map(([name, value]) => {
    if (typeof value !== 'object') return [name, value] as const;
    const old = parsed(before)[name];
    const json = Array.isArray(value)
      ? [...((old as unknown[] | undefined) ?? []), ...(value as unknown[])]
      : { ...(old as object), ...value };
    return [name, JSON.stringify(json)] as const;
  });
  return Object.fromEntries(fields);
}

const holding = (changes: Row) =>
  Object.fromEntries(
    Object.entries(changes).map(([name, value]) => [
      name,
      Array.isArray(value) ? (expect.arrayContaining(value) as unknown) : value,
    ]),
  );

test.use({ company: { kiosk: true, customerApp: true } });

for (const [name, { at, row, record, edit, savesAtOnce, ours, theirs }] of Object.entries(EDITORS)) {
  test(`${name}: what another device changes meanwhile outlives the save`, async ({ page, backend, signIn }) => {
    const [controller, key] = record(backend);
    const before = await backend.record(controller, key);
    await signIn({ at });
    if (row) await new SettingsList(page).select(row);
    await backend.patch(controller, key, changed(before, theirs));
    await edit(page);
    if (!savesAtOnce) await press(page, 'Save');
    const stored = async () => parsed((await backend.records(controller)).find(({ Id }) => Id === before['Id']) ?? {});
    await expect.poll(stored).toMatchObject(holding(ours));
    expect(await stored()).toMatchObject(holding(theirs));
  });
}

/** Sales, with their bookings, and contacts keep rules of their own. */
const OTHERS = ['Contacts', 'Transactions', 'TransactionDetails'];
/** Still to be moved to the record writer. */
const TO_DO = [
  'ExtraFields',
  'Images',
  'Invoices',
  'Notes',
  'Pages',
  'StoreItems',
  'StoreUsers',
  'Subscribers',
  'TimeLogs',
];

test('every kind of record that can be changed is in the table', async ({ backend }) => {
  const tried = Object.values(EDITORS).map(({ record }) => record(backend)[0].replace('Users', 'JWT'));
  const left = globSync('app/src/www/model/**/*.ts')
    .flatMap((file) => /override Controller = '(\w+)'/.exec(readFileSync(file, 'utf8'))?.[1] ?? [])
    .filter((controller) => ![...tried, ...OTHERS, ...TO_DO, 'Jwt'].includes(controller));
  for (const controller of left)
    expect(await backend.control('knows', { method: 'PUT', url: `/${controller}/1` }), controller).toBe(false);
});
