/*
 * Pairs each kind of office record with a change made on the back-end and a check that an open
 * till shows it. A journey runs the changes one after another in key order, then has a user enter
 * a PIN, and then runs the checks in that same order on a single page. The entries therefore share
 * state: a later change may look up a record by the name that an earlier one gave it, and a later
 * check may start from the cart or the page that an earlier one left behind.
 */
import type { Row, TestCompany } from '@backend/testing/controls-client';
import { expect, type Page } from '@playwright/test';
import { SettingsList } from '../pages/settings-list';
import { Shell } from '../pages/shell';
import { Till } from '../pages/till';
import { changeStoreUser } from '../session';

/** A change made at the office, and how a till that has stood open since shows that it goes by it. */
export interface OfficeChange {
  /**
   * Runs against the back-end alone, before any check has touched the page.
   */
  change: (backend: TestCompany) => Promise<unknown>;
  /**
   * Rejects when the page does not show the change, and leaves the page wherever it ended up.
   */
  seen: (page: Page) => Promise<unknown>;
}

export const NEW_PIN = '4711';

/**
 * An exact name keeps a short word from matching longer button names; Playwright ignores the
 * option when the name is a regular expression.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });

/**
 * Waits for the first tiles, so that callers do not act on a grid that is still loading. Lines
 * from earlier checks stay in the cart.
 */
async function cart(page: Page): Promise<Till> {
  const till = new Till(page);
  await new Shell(page).visit('transact/cart');
  await expect(till.grid.tiles).not.toHaveCount(0);
  return till;
}

/**
 * Needs something in the cart to pay for, which the earlier checks provide.
 */
async function payPage(page: Page): Promise<Till> {
  const till = await cart(page);
  await till.cart.pay();
  await expect(till.pay.amount).toBeVisible();
  return till;
}

/** For what a till only prints, sends or files by: the page lists the till's own records. */
const listed = (kind: string, name: string, route: string): OfficeChange => ({
  change: (backend) => backend.patch(kind, name, { Name: `New ${name}` }),
  async seen(page) {
    await new Shell(page).visit(`settings/${route}`);
    await expect(new SettingsList(page).row(`New ${name}`)).toBeVisible();
  },
});

/**
 * Takes the text first and the page later, so the result fits straight into a `seen` field.
 */
const toolbarShows = (text: string) => (page: Page) => expect(new Shell(page).toolbar).toContainText(text);

/** By the kind's name in the reply that a till starts from, in the order in which they are looked at. */
export const OFFICE_CHANGES: Record<string, OfficeChange> = {
  StoreUsers: {
    change: (backend) => changeStoreUser(backend, 'owner', { Pin: NEW_PIN, DefaultPage: 'tools' }),
    // Has to be looked at first, since it reads the page on which the PIN landed and later checks
    // navigate away.
    seen: (page) => expect(page).toHaveURL(/\/app\/tools/),
  },
  Users: {
    change: (backend) => backend.patch('Users', 'Olivia Hart', { DisplayName: 'Olivia Reed' }),
    seen: toolbarShows('Olivia Reed'),
  },
  Roles: {
    change: (backend) => backend.setPermissions('Owner', { 30: false }),
    seen: (page) => expect(new Shell(page).menuEntry('Reports')).toBeHidden(),
  },
  Stores: {
    change: (backend) => backend.patch('Stores', backend.storeId, { Name: 'Harbourside' }),
    seen: toolbarShows('Harbourside'),
  },
  Registers: {
    // The register is found by its old name here and is called Workroom afterwards, which the
    // extra field's change below relies on.
    async change(backend) {
      const { ContactId: DefaultCustomerId } = await backend.record('Contacts', 'Ben Carter');
      await backend.patch('Registers', 'Fitting room', { Name: 'Workroom', DefaultCustomerId });
    },
    async seen(page) {
      await toolbarShows('Workroom')(page);
      await expect((await cart(page)).cart.customer).toContainText('Ben Carter');
    },
  },
  Items: {
    async change(backend) {
      // Copies an existing row and clears its id, so that the back-end stores a new item and
      // replies with the new ItemId.
      const add = (model: Row, changes: Row) => backend.call('POST', 'Items', { ...model, ItemId: null, ...changes });
      const hanger = await backend.record('Items', 'Cedar hanger');
      await add(hanger, { Name: 'Silk scarf', SKU: 'SCARF', RetailPrice: 30 });

      const variant = await backend.record<Record<string, string>>('Items', 'Suit 3 piece Dry clean');
      const suit = await backend.record<Record<string, string>>('Items', variant['ParentItemId']);
      const { ItemId } = await add(variant, { Attributes: variant['Attributes'].replace('3 piece', 'Frock coat') });
      // The parent keeps the ids of its variants as a JSON string, so the list is parsed, extended
      // and written back; without this the suit would not point to the new variant.
      const Variants = JSON.stringify([...(JSON.parse(suit['Variants']) as string[]), ItemId]);
      await backend.patch('Items', suit['ItemId'], { Variants });
    },
    async seen(page) {
      const till = await cart(page);
      await till.cart.scan('SCARF');
      await expect(till.cart.line('Silk scarf')).toContainText('$30.00');
      await till.grid.tile('Suit').click();
      await expect(till.grid.choice('Frock coat')).toBeVisible();
      // Closes the choice without picking, so that the suit adds nothing to the cart total that a
      // later check counts on.
      await button(page, 'Close').click();
    },
  },
  Layouts: {
    change: (backend) => backend.patch('Layouts', 'Shop', { Name: 'Shelf' }),
    seen: async (page) => (await cart(page)).grid.showLayout('Shelf'),
  },
  PriceBooks: {
    async change(backend) {
      const { ItemId } = await backend.record('Items', 'Cedar hanger');
      const Items = JSON.stringify([{ ItemId, Price: 7.77 }]);
      const { PriceBookId } = await backend.add('PriceBooks', { Name: 'Hotels', Items });
      // The price book reaches the customer through a preference for this store. Both lists are
      // stored as JSON strings.
      const Preferences = JSON.stringify([{ StoreId: backend.storeId, PriceBookId }]);
      await backend.patch('Contacts', 'Alice Morgan', { Preferences });
    },
    async seen(page) {
      const till = await cart(page);
      await till.cart.chooseCustomer('Alice Morgan');
      await till.grid.pick('Cedar hanger');
      await expect(till.cart.line('Cedar hanger')).toContainText('$7.77');
    },
  },
  Taxes: {
    change: (backend) => backend.patch('Taxes', 'GST', { Rate: 15 }),
    async seen(page) {
      const till = await cart(page);
      await till.cart.pane.getByRole('button', { name: /^Total/ }).click();
      await expect(till.cart.pane).toContainText('GST @ 15%');
    },
  },
  Notes: {
    change: (backend) => backend.add('Notes', { Copy: 'Gift wrapping' }),
    async seen(page) {
      await cart(page);
      await button(page, 'Add a preset note').click();
      await page.getByRole('checkbox', { name: 'Gift wrapping' }).check();
      await new Shell(page).answer('Done');
    },
  },
  SurchargeDiscountLabels: {
    change: (backend) => backend.patch('SurchargeDiscountLabels', 'Staff 25%', { Name: 'Staff 50%', Percentage: -50 }),
    async seen(page) {
      const till = await cart(page);
      await button(page, 'Surcharge / Discount').click();
      await button(page, /^Staff 50%/).click();
      // Half of what the earlier checks put in the cart: the scarf at 30.00 and the hanger at 7.77
      // make 37.77, and 50% of that is 18.885, shown as 18.89.
      await expect(till.cart.surchargeDiscount).toContainText('18.89');
    },
  },
  PaymentMethods: {
    change: (backend) => backend.patch('PaymentMethods', 'Card', { Name: 'Tap and go' }),
    seen: async (page) => expect((await payPage(page)).pay.method('Tap and go')).toBeVisible(),
  },
  ExtraFields: {
    async change(backend) {
      const { ExtraFieldId } = await backend.add<Row>('ExtraFields', { Name: 'Shelf mark', Target: 1, Type: 0 });
      await backend.patch('Registers', 'Workroom', { ExtraFields: JSON.stringify([ExtraFieldId]) });
    },
    // Does not navigate: the field is expected on the payment page that the check before it has
    // opened.
    seen: (page) => expect(page.getByLabel('Shelf mark')).toBeVisible(),
  },
  Categories: listed('Categories', 'Laundry', 'itemsettings/categories'),
  Attributes: listed('Attributes', 'Fabric', 'itemsettings/attributes'),
  ProcessLabels: listed('ProcessLabels', 'Pressed', 'processlabels'),
  Actions: listed('Actions', 'Open drawer for cash', 'actions'),
  PrintTemplates: listed('PrintTemplates', 'Receipt', 'printtemplates'),
  EmailTemplates: listed('EmailTemplates', 'Receipt', 'emailtemplates'),
  TextMessageTemplates: listed('TextMessageTemplates', 'Points balance', 'textmessagetemplates'),
  PageTemplates: listed('PageTemplates', 'Invoice page', 'pagetemplates'),
  HttpRequestTemplates: listed('HttpRequestTemplates', 'Book a courier', 'apitemplates'),
};
