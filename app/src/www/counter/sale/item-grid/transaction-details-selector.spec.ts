/*
 * Drives the whole selector in a browser, from a tap to the selections it emits or the changes it
 * makes to the sale. Each test starts from showPanel, which signs in a test session, puts an empty
 * sale in hand and records the emissions. Tests then alter the live catalogue objects or push
 * lines straight into the sale to set up their case. Assertions often poll, because a dialog opens
 * in a later task than the tap.
 */
import { TestBed } from '@angular/core/testing';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { MeasureUnit } from '@model/catalogue/measure-unit';
import { ModelFactory } from '@model/model-factory';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { render, WIDGET_PROVIDERS } from '@www/testing/render';
import { signInTestSession } from '@www/testing/test-session';
import { Subject } from 'rxjs';
import { describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { confirmAddOns } from './confirm-add-ons';
import type { AddIntoRequest, Selection } from './item-picks';
import { TransactionDetailsSelector } from './transaction-details-selector';

async function showPanel(inputs: object = {}) {
  // Signing in comes first, since the state and the factory are taken from the injector it
  // prepares. The view size is set before rendering, so that the first layout already uses it.
  await signInTestSession({}, WIDGET_PROVIDERS);
  const state = TestBed.inject(StateProvider);
  state.currentViewSize = ViewSize.LG;
  const sale = TestBed.inject(ModelFactory).createTransaction();
  state.putInHand({ currentTransaction: sale });
  const addInto = new Subject<AddIntoRequest>();
  const layoutIds = state.currentRegister?.RegisterLayouts;
  const fixture = await render(TransactionDetailsSelector, { layoutIds, currentTransaction: sale, addInto, ...inputs });
  (fixture.nativeElement as HTMLElement).style.height = '500px';
  const emitted: Selection[] = [];
  fixture.componentInstance.onTransactionDetailSelected.subscribe((selection) => emitted.push(selection));

  // The line goes straight into the sale, past the panel, so it never appears in emitted. An
  // unknown name throws at once, so a changed catalogue does not look like a failure of the panel.
  const sell = (name: string, groupId = 0, quantity = 1) => {
    const item = state.Store?.Items.find(({ Name }) => Name === name);
    if (!item) throw new Error(`No ${name} in the catalogue`);
    const line = item.makeTransactionDetail(groupId, quantity);
    sale.TransactionDetails.push(line);
    return line;
  };
  return { fixture, state, sale, addInto, emitted, sell };
}

const button = (name: string | RegExp) => page.getByRole('button', { name });

describe('TransactionDetailsSelector', () => {
  it('adds nothing to a locked sale', async () => {
    const { emitted, sell } = await showPanel();
    // A single line that is not editable locks the whole sale, so the tap stops before anything is
    // emitted.
    sell('Shirt').isEditable = false;
    await button(/^Trousers/).click();
    await expect.element(page.getByText('Cannot add items to the transaction.')).toBeVisible();
    expect(emitted).toEqual([]);
  });

  it.each(['grid', 'list'])('says so when the price book prices nothing: %s', async (display) => {
    // An empty price book filters out every item, whereas null would mean no filter.
    await showPanel({ display, priceBook: { PriceBookItems: [] } });
    await expect.element(page.getByRole('heading', { name: 'No items here' })).toBeVisible();
  });

  it('taxes a bundle as its items are taxed now, here and for this customer', async () => {
    const { emitted, state, sale } = await showPanel();
    const [tax] = state.Store?.Taxes ?? [];
    // Changes the tax object in place, taps the bundle again and reads the rates of the newest
    // emission. The set merges equal rates of different lines, so one expected value covers the
    // whole bundle.
    const pickedAs = async (changes: object) => {
      Object.assign(tax, changes);
      await button(/^Business week/).click();
      const lines = emitted.at(-1) as TransactionDetail[];
      return new Set(lines.flatMap(({ TransactionDetailTaxes }) => TransactionDetailTaxes.map(({ Rate }) => Rate)));
    };
    expect(await pickedAs({ Rate: 15 })).toEqual(new Set([15]));

    // The bundle comes from a sister store, which has another tax.
    for (const item of state.Store?.Items ?? []) item.Taxes = '["own"]';
    expect(await pickedAs({ TaxId: 'own', Rate: 20 })).toEqual(new Set([20]));

    sale.Customer = TestBed.inject(ModelFactory).createContact();
    // This customer has their own tax list, which is empty, so the bundle's lines must end up
    // without any tax.
    Object.assign(sale.Customer.ContactPreferences, { UseTransactionTaxes: false, Taxes: [] });
    expect(await pickedAs({})).toEqual(new Set());
  });

  it('adds no line of a bundle whose item was deleted', async () => {
    const { emitted, state } = await showPanel();
    const items = state.Store?.Items ?? [];
    // The array is emptied and refilled in place, so whoever already holds the store's list sees
    // the deletion too.
    items.splice(0, items.length, ...items.filter(({ Name }) => Name !== 'Trousers'));
    await button(/^Business week/).click();
    await expect.element(page.getByText(/Business week includes an item that no longer exists/)).toBeVisible();
    expect(emitted).toEqual([]);
  });

  it('removes, changes and inserts confirmed add-ons within their group', async () => {
    const { sale, addInto, emitted, sell } = await showPanel();
    const jacket = sell('Jacket', 3);
    sell('Stain removal', 3);
    // Tapped twice.
    for (let tap = 0; tap < 2; tap++) sell('Waterproofing', 3);
    // The unit is set on this line's item, to make its add-on one that is sold by length.
    Object.assign(sell('Hand finish', 3).Item, { SoldBy: MeasureUnit.Size });
    sell('Shirt');
    addInto.next({ transactionDetail: jacket, mode: 'add-on' });

    const step = (addOn: string, name: string) =>
      page.getByRole('group', { name: addOn }).getByRole('button', { name }).click();
    await step('Stain removal', 'One less');
    await step('Waterproofing', 'One more');
    await step('Same day', 'One more');
    for (let tap = 0; tap < 2; tap++) await step('Hand finish', 'One more');
    await button('Confirm add-ons').click();

    // The confirmed add-ons were applied to the sale itself, so the one emission is undefined.
    await expect.poll(() => emitted).toEqual([undefined]);
    // Stain removal goes from 1 to 0 and loses its line. Waterproofing had two lines of 1, and one
    // more raises the last to 2. Hand finish goes from 1 to 3 as separate lines. Same day is new
    // and lands at the end of group 3, before the Shirt.
    expect(sale.TransactionDetails.map((line) => `${line.Quantity} ${line.Item.Name} ${line.GroupId}`)).toEqual([
      '1 Jacket 3',
      '1 Waterproofing 3',
      '2 Waterproofing 3',
      // Each length has its own amount.
      '1 Hand finish 3',
      '1 Hand finish 3',
      '1 Hand finish 3',
      '1 Same day 3',
      '1 Shirt 0',
    ]);
  });

  it('brings back none, or one, of three add-ons that were tapped one by one', async () => {
    const { sale, sell } = await showPanel();
    // Negative quantities stand for items being brought back. Each add-on has three lines of -1,
    // as separate taps would leave them.
    sell('Jacket', 3, -1);
    const addOns = ['Stain removal', 'Waterproofing'].map((name) => {
      for (let tap = 0; tap < 2; tap++) sell(name, 3, -1);
      return sell(name, 3, -1).Item;
    });
    // The first add-on is set to none and the second to -1, so all three stain removals go and one
    // waterproofing stays.
    addOns.forEach((addOn, index) => (addOn.addOnQuantity = -index));
    confirmAddOns(sale, 3, addOns);
    expect(sale.TransactionDetails.map((line) => `${line.Quantity} ${line.Item.Name}`)).toEqual([
      '-1 Jacket',
      '-1 Waterproofing',
    ]);
  });

  it('adds a stain removal for each of three jackets, and one length of lace', async () => {
    const { addInto, emitted, sell, state } = await showPanel();
    Object.assign(state.Store?.Items.find(({ Name }) => Name === 'Hand finish') ?? {}, { SoldBy: MeasureUnit.Size });
    const jackets = sell('Jacket', 3, 3);
    for (const addOn of [/^Stain removal/, /^Hand finish/]) {
      addInto.next({ transactionDetail: jackets, mode: 'add-on' });
      await button(addOn).click();
    }
    // Stain removal takes the quantity of the three jackets; the add-on sold by size is always
    // made with quantity 1.
    await expect.poll(() => emitted).toMatchObject([{ Quantity: 3 }, { Quantity: 1 }]);
  });

  it('adds a searched variant into a line, in a new group and with its quantity', async () => {
    const { addInto, emitted, sell } = await showPanel();
    // Group 4 is taken by the jacket, so the suit, which has no group yet, is given 5 when it is
    // added into. The emitted variant carries that number and the suit's quantity of 2.
    sell('Jacket', 4);
    addInto.next({ transactionDetail: sell('Suit', 0, 2), mode: 'variant' });
    await button(/^2 piece From \$16\.00/).click();
    await button('Back').click();
    await button(/^3 piece/).click();
    await button('Search').click();
    await page.getByLabelText('Search variants').fill('PRE');
    // Waiting for this tile to vanish proves that the search has been applied before the remaining
    // one is tapped.
    await expect.element(button(/^Dry clean/)).not.toBeInTheDocument();
    await button(/^Press only/).click();
    await expect.poll(() => emitted).toMatchObject([{ Price: 21, Quantity: 2, GroupId: 5 }]);
  });

  it('shows how many are left of each variant, also of the first', async () => {
    const { state } = await showPanel();
    const suits = state.Store?.Items.filter(({ Name }) => Name === 'Suit') ?? [];
    for (const suit of suits) Object.assign(suit, { StockTracking: true, Stock: 7 });

    await button(/^Suit/).click();
    await button(/^2 piece/).click();
    // The index counts from zero, so this looks for a second stock label; one label alone would
    // not pass.
    await expect.element(page.getByLabelText('7 in stock').nth(1)).toBeVisible();
  });

  it('filters a family by category, and passes a level of one tile in both directions', async () => {
    const { state, emitted } = await showPanel();
    const [, laundry] = state.Store?.Categories ?? [];
    const suits = state.Store?.Items.filter(({ Name }) => Name === 'Suit') ?? [];
    const threePiece = suits.filter(({ ItemAttributes }) => ItemAttributes[0].Value === '3 piece');
    // With just the 3 piece suits in the laundry category, filtering leaves one tile at the first
    // level. The dialog skips that level, and Press only can be tapped straight away.
    for (const suit of threePiece) suit.CategoryId = laundry.CategoryId;

    await button(/^Suit/).click();
    await button(laundry.Name).click();
    await button(/^Press only/).click();
    await expect.poll(() => emitted).toMatchObject([{ Price: 21 }]);

    // Now only 2 piece is left, so the first level is skipped on opening. Back skips it as well
    // and closes the dialog, which emits undefined.
    for (const suit of threePiece) suit.Disable = true;
    await button(/^Suit/).click();
    await button('Back').click();
    await expect.poll(() => emitted).toMatchObject([{ Price: 21 }, undefined]);
  });

  it('stays on the layout that was picked while the items loaded', async () => {
    const { fixture } = await showPanel({ isLoading: true });
    const tab = page.getByRole('tab', { name: 'Laundry' });
    await tab.click();
    // Loading ends after the tab was tapped, and that must not reset the selection to the first
    // layout.
    fixture.componentRef.setInput('isLoading', false);
    await fixture.whenStable();
    await expect.element(tab).toHaveAttribute('aria-selected', 'true');
  });

  it('lists every layout for customers, and scrolls to a tapped tab', async () => {
    const { emitted } = await showPanel({ display: 'list', isCustomerApp: true });
    await page.getByRole('tab', { name: 'Alterations' }).click();
    await expect.element(page.getByRole('heading', { name: 'Alterations' })).toBeInViewport();
    await button(/^New zip .*From \$28\.00/).click();
    // The search is confined to the dialog, because the list behind it has item buttons of its
    // own.
    await page.getByRole('dialog').getByRole('button', { name: 'Dress 20min $38.00' }).click();
    await expect.poll(() => emitted).toMatchObject([{ Price: 38 }]);
  });
});
