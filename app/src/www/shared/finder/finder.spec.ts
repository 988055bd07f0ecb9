/*
 * Drives the Finder in a real browser with key strokes and clicks, against a test back-end, and
 * checks what it hands to its host. The helper show() signs in, renders the box and collects the
 * outputs in one list, so a test can check their order across different outputs. Several tests run
 * twice, with customers cached on the device and with customers known only to the back-end. The
 * last ones call the item search functions directly, without rendering anything.
 */
import { TestBed } from '@angular/core/testing';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Item } from '@model/catalogue/item';
import { render, WIDGET_PROVIDERS } from '@www/testing/render';
import { type KeySender, typeLikeScanner } from '@www/testing/scanner';
import { signInTestSession } from '@www/testing/test-session';
import { describe, expect, it, vi } from 'vitest';
import { cdp, page } from 'vitest/browser';
import { WeekPicker } from '../dates/week-picker/week-picker';
import { Finder } from './finder';
import { itemWithSku, suggestItems } from './item-search';

/**
 * Search by transaction is left out on purpose: with it, Enter would hand on a code with digits as
 * a transaction number before any item or customer is looked up.
 */
const ALL = { canSearchByCustomer: true, canSearchByItem: true, canSearchBySearchId: true, showAddNewCustomer: true };
const box = page.getByRole('combobox');
const option = (name: string) => page.getByRole('option', { name, exact: false });
/**
 * The keys go to whatever has the focus, which lets tests scan while the box is not focused. The
 * helper type() clicks the box first but doesn't empty it.
 */
const scan = (codes: string) => typeLikeScanner(cdp() as KeySender, codes);
const type = async (keys: string) => {
  await box.click();
  await scan(keys);
};

async function show(cacheContacts: boolean, inputs: object = ALL) {
  const { backend } = await signInTestSession({ cacheContacts, extraCustomers: 8 }, WIDGET_PROVIDERS);
  const db = TestBed.inject(IndexedDbProvider);
  // The local database must hold the customers before the first search, as nothing else in this
  // helper puts them there.
  if (cacheContacts)
    for (const row of await backend.records('Contacts')) await db.insertIntoOrUpdateDB('Contacts', row);

  const finder = (await render(Finder, inputs)).componentInstance;
  const sent: string[] = [];
  finder.onContactSelected.subscribe(({ DisplayName }) => sent.push(`chose ${DisplayName}`));
  finder.onFoundBySearchableId.subscribe(({ DisplayName }) => sent.push(`card ${DisplayName}`));
  finder.onItemSelected.subscribe(({ Name }) => sent.push(`chose ${Name}`));
  finder.onItemScanned.subscribe(({ Name }) => sent.push(`scanned ${Name}`));
  finder.onTransactionNumberSelected.subscribe((number) => sent.push(number));
  finder.addNewClick.subscribe((text) => sent.push(`add ${text}`));
  // The spy still calls the real search; it only records the calls.
  return { backend, sent, searches: vi.spyOn(db, 'findContacts') };
}

describe('Finder', () => {
  it.each([true, false])('searches once after the pause and lists five (cached: %s)', async (isCached) => {
    const { sent, searches } = await show(isCached);
    const field = box.element() as HTMLInputElement;
    field.focus();
    // In one go: a slow machine would pause between the keys.
    for (const text of ['0', '04']) {
      // Both values arrive within the pause of 500 ms, so the second cancels the timer of the
      // first and "0" is never searched for.
      field.value = text;
      field.dispatchEvent(new InputEvent('input'));
    }
    // This option appears only when the customers found fill the limit of five.
    await expect.element(option('View all results...')).toBeVisible();
    expect(option('| 04').elements()).toHaveLength(5);
    // The last argument is empty because no storeId was given to the box.
    expect(searches.mock.calls).toEqual([['04', 5, '']]);

    await option('View all results...').click();
    await page.getByRole('button', { name: 'Priya Patel | 0491570157', exact: false }).click();
    await expect.poll(() => sent).toEqual(['chose Priya Patel']);
  });

  it('finds an item by its name without a connection, also where only the back-end knows the customers', async () => {
    const { backend } = await show(false);
    TestBed.inject(ConnectionStatusProvider).IsOnline = false;
    await type('lint');
    // The pause takes 500 ms of this second, so the item must not wait for a customer look-up that
    // has to time out first.
    await expect.element(option('Lint roller'), { timeout: 1000 }).toBeVisible();
    const offer = option("Add new contact Customers can't be looked up without a connection.");
    await expect.element(offer).toBeVisible();
    expect(await backend.calls('Contacts')).toEqual([]);
  });

  it.each([true, false])('takes an SKU and a searchable id on Enter (cached: %s)', async (isCached) => {
    const { sent } = await show(isCached);
    // The SKU is tried as an item first and empties the box at once. C1001 matches no item and is
    // then looked up as a searchable id.
    await type('9300000000019\nC1001\n');
    await expect.poll(() => sent).toEqual(['scanned Lint roller', 'card Alice Morgan']);
    await expect.element(box).toHaveValue('');
    // A scanner types on a Persian keyboard.
    await type('۹۳۰۰۰۰۰۰۰۰۰۱۹\n');
    // No polling is needed here, since an item is found and emitted within the handling of Enter
    // itself.
    expect(sent.slice(2)).toEqual(['scanned Lint roller']);
  });

  it('takes the next scan while the last one is being looked up, or was refused', async () => {
    const { backend, sent } = await show(false);
    await backend.hold({ path: 'Contacts/FindContactsBySearchableId' });
    // Enter selects the text it was pressed on, so the SKU replaces the C1001 that is still being
    // looked up. The final 930 has no Enter and stays in the box.
    await type('C1001\n9300000000019\n930');
    expect(sent).toEqual(['scanned Lint roller']);
    await backend.release();
    await expect.poll(() => sent).toEqual(['scanned Lint roller', 'card Alice Morgan']);
    // The late answer for C1001 empties the box only if it still shows C1001, so the begun code
    // survives.
    await expect.element(box).toHaveValue('930');

    const hanger = TestBed.inject(StateProvider).Store?.Items.find(({ SKU }) => SKU === '9300000000033');
    Object.assign(hanger ?? {}, { Disable: true });
    // The box still holds 930, so these keys complete it to 9300000000033, the disabled item. Its
    // refusal leaves the text selected, and the next scan replaces it.
    await type('0000000033\n9300000000019\n');
    expect(sent.slice(2)).toEqual(['scanned Lint roller']);
  });

  it('takes a scan although a button was pressed last', async () => {
    const { sent } = await show(true, { ...ALL, focus: true });
    // The box takes the focus after a delay. Without this wait it could take it back from the
    // button below.
    await expect.element(box).toHaveFocus();
    const button = document.body.appendChild(document.createElement('button'));
    // The Enter that ends a scan would press a focused button; the expected list shows that it
    // must not.
    button.onclick = () => sent.push('pressed');
    button.focus();
    await scan('9300000000019\n');
    button.remove();
    expect(sent).toEqual(['scanned Lint roller']);
  });

  it('takes a scan over a closed list, which keeps its choice', async () => {
    await show(true, { ...ALL, focus: true });
    await render(WeekPicker, { selectedDay: 1 });
    const list = page.getByRole('combobox', { name: 'Select week day' });
    const element = list.element() as HTMLElement;
    element.focus();
    // dispatchEvent returns false once a handler has prevented the default, so filtering by it
    // keeps the keys that were left to the browser.
    const press = (key: string) =>
      element.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
    // Firefox would begin a search of its own with the last two.
    expect([..."Satu/'"].filter(press).join('')).toBe('Satu');
    press('Enter');
    // The two prevented characters are still part of the code that was read.
    await expect.element(page.getByText("Nothing found for Satu/'")).toBeVisible();
    // Typing "Satu" on this list could have moved it to Saturday.
    await expect.element(list).toHaveTextContent('Monday');
  });

  it('says when a scan finds nothing, and asks for another while the items are loading', async () => {
    const { sent } = await show(true);
    const state = TestBed.inject(StateProvider);
    state.IsLoadingItemsAndImages = true;
    Object.assign(state.Store ?? {}, { Items: [] });
    // A customer's id is found even while there are no items to compare with.
    await type('C1001\n');
    await expect.poll(() => sent).toEqual(['card Alice Morgan']);
    await type('9300000000019\n');
    await expect.element(page.getByText('Please try 9300000000019 again', { exact: false })).toBeVisible();

    // Once loading is over, the same code is reported as not found instead of asking for another
    // try.
    state.IsLoadingItemsAndImages = false;
    await type('9300000000019\n');
    await expect.element(page.getByText('Nothing found for 9300000000019', { exact: false })).toBeVisible();
  });

  it('hands on a suggestion, or the text for a new contact, and empties the box', async () => {
    const { sent } = await show(true);
    await type('alic');
    await option('Alice Morgan').click();
    await type('lint');
    await option('Lint roller').click();
    await type('zed quo');
    // The offer appears only after the search for this very text has ended without a customer.
    await option('Add new contact').click();
    // The name comes out as "Zed Quo" because the box capitalizes by default.
    expect(sent).toEqual(['chose Alice Morgan', 'chose Lint roller', 'add Zed Quo']);
    await expect.element(box).toHaveValue('');
  });

  it('takes a customer by the whole number or its beginning, but not by a code that has the same digits', async () => {
    const { sent } = await show(true);
    for (const typed of ['04-9157-0006', '049157000']) {
      await type(`${typed}\n`);
      // splice empties the list as it reads it, so each round of the loop starts with nothing
      // sent.
      await expect.poll(() => sent.splice(0)).toEqual(['chose Alice Morgan']);
    }
    // The same digits as in the round before, but grouped like a code: the match is listed and not
    // chosen.
    await type('04-9157-000\n');
    await expect.element(option('Alice Morgan')).toBeVisible();
    expect(sent).toEqual([]);
    await expect.element(box).toHaveValue('04-9157-000');
  });

  it('stops at a disabled item', async () => {
    const { sent } = await show(true);
    // The item gets the searchable id of Alice Morgan as its SKU, in lower case. Items come first,
    // and a disabled one ends the look-up, so her card is not sent either.
    Object.assign(TestBed.inject(StateProvider).Store?.Items[0] ?? {}, { SKU: 'c1001', Disable: true });
    await type('C1001\n');
    await expect.element(page.getByText('Item is disabled.C1001')).toBeVisible();
    expect(sent).toEqual([]);
  });

  it('hands on transaction numbers', async () => {
    const { sent } = await show(true, { canSearchByTransaction: true });
    await type('ABC-123\n12/34\n');
    // A text with a hyphen is handed on unchanged; otherwise slashes are removed, so 12/34 becomes
    // 1234.
    expect(sent).toEqual(['ABC-123', '1234']);
  });

  it('suggests three sellable items, by name in any case or by SKU as typed', () => {
    // The names all match the search, so only the added property can keep each of these out.
    const unsold = [{ ParentItemId: 'parent' }, { IsAddOn: true }, { Disable: true }].map((rest) => ({
      Name: 'AB1',
      ...rest,
    }));
    const items = [
      ...unsold,
      { Name: 'Tie', SKU: 'ab12' },
      ...['Cab1', 'Dab1', 'Fab1'].map((Name) => ({ Name })),
    ] as Item[];
    // Tie matches by its SKU ab12. With the limit of three, Fab1 no longer fits.
    expect(suggestItems(items, 'ab1').map(({ Name }) => Name)).toEqual(['Tie', 'Cab1', 'Dab1']);
    // The Persian digit counts as 1. The SKU is compared with its case, so AB1 misses ab12 and
    // Fab1 moves up.
    expect(suggestItems(items, 'AB۱').map(({ Name }) => Name)).toEqual(['Cab1', 'Dab1', 'Fab1']);
    expect(suggestItems(items, 'AB1').map(({ Name }) => Name)).toEqual(['Cab1', 'Dab1', 'Fab1']);
  });

  it('finds a product code of twelve digits as a camera reads it, unless an item has just that code', () => {
    // A 12-digit UPC-A code is the same product as the 13-digit EAN with a zero in front.
    const [short, long] = [{ SKU: '036000291452' }, { SKU: '0036000291452' }] as [Item, Item];
    expect(itemWithSku([short], '0036000291452')).toBe(short);
    expect(itemWithSku([short, long], '0036000291452')).toBe(long);
    // Only a leading zero may be dropped; with a 9 in front it is another code.
    expect(itemWithSku([short], '9036000291452')).toBeUndefined();
  });

  // These SKUs are UPC-E codes, which leave out zeros of the full code; the digit before the check
  // digit tells where they belong. In 04252614 that digit is 1, so 42, 1 and 526 spread to
  // 042100005264, and a zero in front makes the 13 digits. The rows cover the digits 1, 3, 4 and
  // 6, each with its own layout.
  it.each([
    ['04252614', '0042100005264'],
    ['01234531', '0012300000451'],
    ['01234543', '0012340000053'],
    ['01234565', '0012345000065'],
  ])('finds the product code %s of a small item as a camera reads it', (SKU, read) => {
    const item = { SKU } as Item;
    // The other item also has eight digits, so length alone must not make a match.
    expect(itemWithSku([{ SKU: '96385074' } as Item, item], read)).toBe(item);
  });
});
