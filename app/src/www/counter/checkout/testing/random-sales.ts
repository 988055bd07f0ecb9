/*
 * Lets property tests ring up randomly drawn goods under varying customer terms and promotions,
 * and compare the figures that result. Opening the counter first changes the store's items, taxes,
 * price books and contact groups, and answers dialogs in the cashier's place. The functions it
 * hands back share one cart, one rendered screen and the line that was added last. They work on
 * whatever sale is in hand when they are called, so each asynchronous one must be awaited before
 * the next. `figuresOf` then reduces a sale to what can be compared with another one.
 */
import { TestBed } from '@angular/core/testing';
import type { CompanyOptions } from '@backend/testing/controls-types';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import type { EditAction } from '@core/state/state-records';
import { TransactionType } from '@core/state/transaction-type';
import { newGuid } from '@core/utilities/guid';
import { Utilities } from '@core/utilities/utilities';
import type { Item } from '@model/catalogue/item';
import { MeasureUnit } from '@model/catalogue/measure-unit';
import type { Contact } from '@model/contact/contact';
import { ContactType } from '@model/contact/contact-type';
import { filled } from '@model/entity';
import { roundToCents } from '@model/transaction/line-amounts';
import type { Subscriber } from '@model/subscriber/subscriber';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { addBundle } from '@www/counter/sale/cart/add-bundle';
import { AutoDiscounts } from '@www/counter/sale/discounts/auto-discounts';
import { TransactComponent } from '@www/counter/sale/frame/transact-component';
import { type AddIntoMode, ItemPicks, type Selection } from '@www/counter/sale/item-grid/item-picks';
import { openCounter } from '@www/counter/sale/testing/counter';
import { readAddOnQuantities } from '@www/counter/sale/variants/offered-add-ons';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { CartOpener } from '@www/counter/saved-transaction/cart/cart-opener';
import { render } from '@www/testing/render';
import * as fc from 'fast-check';
import { firstValueFrom, of } from 'rxjs';
import { expect, vi } from 'vitest';
import { SaleCloser } from '../closing/sale-closer';

/**
 * `variant` is a position among the store's items that have the picked item as their parent; left
 * out, it counts as 0. `typed` is put on the line before `into` is picked, so what is added goes
 * into a line that already has its quantity or price.
 */
interface Rung {
  item: string;
  variant?: number;
  into?: { addOn: string } | { variant: number };
  typed?: Partial<Pick<TransactionDetail, 'Amount' | 'Price' | 'Quantity' | 'SurchargeDiscountPercentage'>>;
}

/** Where the shop sells them otherwise than the demo does. */
const KINDS: Record<string, Partial<Item>> = {
  Tie: { CollectionTracking: false },
  Scarf: { ProgressTracking: false },
  Hat: { ProgressTracking: false, CollectionTracking: false, DueDateTimeTracking: false },
  'Collar stays': { SoldBy: MeasureUnit.Size, UnitText: 'm' },
};

/** What can be rung up: the item, which of its variants, what is typed on its line, and what is added into that. */
const GOODS: Record<string, Rung> = {
  shirt: { item: 'Shirt' },
  coat: { item: 'Coat' },
  '2.35 kg of washing': { item: 'Wash and fold', typed: { Amount: 2.35 } },
  hanger: { item: 'Cedar hanger' },
  '3 piece suit': { item: 'Suit', variant: 2 },
  'suit with a second one in its group': { item: 'Suit', variant: 0, into: { variant: 1 } },
  'waterproofed jacket': { item: 'Jacket', into: { addOn: 'Waterproofing' } },
  'business week': { item: 'Business week' },
  'tie that is not collected': { item: 'Tie' },
  'scarf that needs no work': { item: 'Scarf' },
  'hat without tracking': { item: 'Hat' },
  '2.5 m of stocked ribbon': { item: 'Collar stays', typed: { Amount: 2.5 } },
  'two dinner suits': { item: 'Dinner suit', typed: { Quantity: 2 } },
  'three coats, one waterproofed': { item: 'Coat', typed: { Quantity: 3 }, into: { addOn: 'Waterproofing' } },
  'set of a shirt and two hangers': { item: 'Wool wash' },
};
/** A price that a person has typed stands, whatever the customer is given: it matters which came first. */
const REPRICED: Record<string, Rung> = {
  'bag at half price': { item: 'Garment bag', typed: { Price: 4.5 } },
  'two hats at 15% off': { item: 'Hat', typed: { Quantity: 2, SurchargeDiscountPercentage: -15 } },
};
/** What customers are given by the store, each time they buy. */
export const TERMS = [
  'nothing',
  '10% off each item',
  '10% off the sale',
  '20% on top of the sale',
  'no taxes',
  'a tax of their own',
  "their group's lack of taxes",
  "no taxes, and their group's prices",
  "their group's 10% off each item",
] as const;
/** With a price book, it matters when the customer is chosen. */
export const ALL_TERMS = [...TERMS, 'a price book'] as const;

/**
 * GOODS is declared with string keys, so this accepts any string, and an unknown name fails only
 * when `ring` looks it up. Terms, below, is an exact union.
 */
export type Goods = keyof typeof GOODS;
export type Terms = (typeof ALL_TERMS)[number];
/** What comes by itself: "Staff 25%" on items or on sales, from some total on, or "Express 20%" on top of sales. */
export type Promotion = [] | ['items' | 'sales' | 'on top of sales', number?];

/**
 * Either source is enough: the customer's own terms or a promotion. For an empty promotion `to` is
 * undefined, which leaves the terms to decide.
 */
export function hasSurcharge(terms: Terms, [to]: Promotion): boolean {
  return terms === '20% on top of the sale' || to === 'on top of sales';
}

/**
 * A failing case shrinks towards the first key, so the plain shirt stays first in GOODS.
 */
export const anyGoods = fc.constantFrom<Goods[]>(...Object.keys(GOODS));
export const anyPricedGoods = fc.constantFrom<Goods[]>(...Object.keys({ ...GOODS, ...REPRICED }));

/** A counter that takes random sales, one after another, through the services of the cart and the pay page. */
export async function openRandomCounter(options: CompanyOptions = {}) {
  const counter = await openCounter(options);
  const { backend, factory, state, service, item, label } = counter;
  // A function, not a value: closing, reopening or reloading puts another transaction in hand, and
  // a kept reference would point to the old one. With none in hand the test fails at once.
  const inHand = (): Transaction => state.currentTransaction ?? expect.unreachable('The cart is empty');

  // These are the store's own arrays, so what is pushed below is in the store itself.
  const { StoreId, Taxes, PriceBooks } = state.Store ?? expect.unreachable('No store is open');
  // Customers with "a tax of their own" refer to this tax by its id, 'low'.
  Taxes.push(filled(factory.createTax(), { TaxId: 'low', Name: 'Low', Rate: 5, IsInclusive: false }));
  // Comes before the set below makes a line from the same item.
  item('Cedar hanger').ItemTaxes = [];
  for (const [name, kind] of Object.entries(KINDS)) Object.assign(item(name), kind);
  // One shirt and two hangers at 10 each, whatever the hanger's own price is.
  const set = [
    item('Shirt').makeTransactionDetail(),
    Object.assign(item('Cedar hanger').makeTransactionDetail(), { Price: 10, Quantity: 2 }),
  ];
  item('Wool wash').Bundle = Utilities.stringify({ TransactionDetails: set });
  // The same 10 that the hanger has in the set above.
  counter.priceBook('Corporate').PriceBookItems.push({ ItemId: item('Cedar hanger').ItemId, Price: 10 });
  // Prices that changed with a price book would depend on when it is chosen.
  PriceBooks.push(filled(factory.createPriceBook(), { PriceBookId: 'empty', Name: 'Empty', Items: '[]' }));
  // The fields come last, so they override the defaults: `{ Taxes: ['low'] }` replaces the empty
  // list but leaves UseTransactionTaxes true unless that is given too.
  const preferenceText = (fields: object) =>
    JSON.stringify([{ StoreId, UseTransactionTaxes: true, Taxes: [], ...fields }]);
  const { SurchargeDiscountLabelId } = label('Seniors 10%');
  // The keys become the groups' display names, and `customer` finds a group by comparing that name
  // with the terms. A key that differed from its entry in TERMS would leave the customer without a
  // group.
  const groups: Partial<Record<Terms, object>> = {
    "their group's lack of taxes": { UseTransactionTaxes: false },
    "no taxes, and their group's prices": { PriceBookId: 'empty' },
    "their group's 10% off each item": { SurchargeDiscountId: SurchargeDiscountLabelId },
  };
  state.contactGroups = Object.entries(groups).map(([DisplayName, fields]) =>
    filled(factory.createContact(), {
      ContactId: newGuid(),
      DisplayName,
      ContactType: ContactType.Group,
      Preferences: preferenceText(fields),
    }),
  );

  // Whoever is asked takes the discount that applies by itself.
  vi.spyOn(TestBed.inject(DialogProvider), 'openNarrowVarHeight').mockImplementation((_, options) => {
    // The first candidate of each kind is taken; an empty list gives undefined for that kind.
    const { transactionCandidates, itemCandidates } = options?.data as Record<string, unknown[]>;
    const choice = { transactionLabel: transactionCandidates[0], itemLabel: itemCandidates[0] };
    return { afterClosed: () => of(choice) } as never;
  });

  // The line that `add` was last called for. `ring` reads it to know where the typed values go.
  let added: TransactionDetail | undefined;
  const add = (line: TransactionDetail) => {
    // Priced before it goes on the sale. What is kept is the line that the sale returns, not the
    // one passed in.
    service.priceLine(line);
    added = inHand().addTransactionDetail(line, { persist: false });
  };
  let picked: (selection: Selection) => void = () => undefined;
  // What `chooseVariant` will answer. `pick` sets it before each act, because the picker asks in
  // the middle of that act.
  let choice: { variant?: number; addOn?: string } = {};
  // Stands in for the dialog that asks for a variant or add-ons. It may name `picks`, declared
  // further down, because it runs only once that exists.
  const chooseVariant = (head: { ItemId: string }, mode?: AddIntoMode) => {
    const groupId = picks.transactionDetailToAddInto?.GroupId ?? 0;
    if (mode === 'add-on') {
      if (state.Store) readAddOnQuantities(state.Store, inHand(), groupId);
      // Set after the quantities have been read, so that the reading cannot overwrite this 1.
      item(choice.addOn ?? '').addOnQuantity = 1;
      return of({ groupId });
    }
    // The position follows the order of the store's items: '3 piece suit' has variant 2 and so
    // takes the third child of Suit.
    const variants = state.Store?.Items.filter(({ ParentItemId }) => ParentItemId === head.ItemId) ?? [];
    return of({ item: variants[choice.variant ?? 0], groupId });
  };
  // The injection context lets the class call `inject` although it is made with `new`. `emit` is
  // wrapped in a function so that it calls the current `picked`, not the empty one that stood
  // there at the start.
  const picks: ItemPicks = TestBed.runInInjectionContext(
    () => new ItemPicks({ sale: inHand, priceLine: service.priceLine, emit: (lines) => picked(lines), chooseVariant }),
  );
  const pick = async (chosen: typeof choice, act: () => void): Promise<void> => {
    choice = chosen;
    // A promise runs its executor at once, so `picked` is in place before `act` and even an
    // immediate emission is caught. If nothing is emitted, the wait does not end.
    const emitted = new Promise<Selection>((resolve) => (picked = resolve));
    act();
    // An array is a set and a single line is added as it is. An empty selection adds nothing, and
    // `added` then still holds the earlier line.
    const lines = await emitted;
    if (Array.isArray(lines)) addBundle(lines, add);
    else if (lines) add(lines);
  };

  let screen = await render(TransactComponent);
  // Replaces the screen by a new one and waits until the cart has lines, so it fails on a sale
  // without any. The preference is applied after that, and gets a turn to arrive.
  const comeBack = async () => {
    screen.destroy();
    screen = await render(TransactComponent);
    await expect.poll(() => state.currentTransaction?.TransactionDetails.length).toBeGreaterThan(0);
    service.applyPreferenceForCurrentTransaction();
    await settled();
  };
  // Goes through the backend's record, so it gives what was saved and not the object that is still
  // in memory.
  const read = async (id: string) => TestBed.inject(SavedTransactions).copyOf(await backend.record('Transactions', id));
  const open = async (action: EditAction | 'Duplicate', transactionId: string) => {
    const saved = await read(transactionId);
    const cart = TestBed.inject(CartOpener);
    await (action === 'Duplicate' ? cart.duplicate(saved) : cart.edit(saved, action));
    await comeBack();
  };

  // For 'three coats, one waterproofed' a coat is picked, its line gets Quantity 3, and one
  // Waterproofing is then picked into that line. The totals are refreshed last, as the typed
  // values are assigned straight onto the line.
  const ring = async (goods: Goods) => {
    const { item: name, variant, into, typed } = { ...GOODS, ...REPRICED }[goods];
    await pick({ variant }, () => picks.itemSelected(item(name)));
    // Kept in a constant, since picking into the line can change `added`.
    const line = added ?? expect.unreachable();
    Object.assign(line, typed);
    if (into) await pick(into, () => picks.addInto(line, 'addOn' in into ? 'add-on' : 'variant'));
    inHand().refreshCalculations();
  };
  const close = async (status: Status): Promise<string> => {
    const sale = inHand();
    // Cash covers exactly what is due. A sale that owes nothing is submitted without a payment.
    if (status === Status.PAID && sale.TotalDue)
      sale.addPayment(sale.TotalDue, counter.method('Cash'), { persist: false });
    await TestBed.inject(SaleCloser).submitTransaction(sale, status);
    // Empties the cart, which is why the sale was kept in a variable: its id is still needed.
    await service.cancelTransaction(false);
    return sale.TransactionId;
  };

  return {
    ...counter,
    inHand,
    read,
    open,
    comeBack,
    ring,
    /** Saves the sale, and empties the cart. */
    close,
    /** As a customer without terms asks for it online, where nobody signs. */
    orderOnline: async (customer: Contact, goods: Goods): Promise<string> => {
      // Put on the sale directly instead of through `choose`, which selects the contact through
      // the service.
      Object.assign(inHand(), { Customer: customer, CustomerId: customer.ContactId });
      await ring(goods);
      const id = await close(Status.ONACCOUNT);
      const TransactionStatuses = [{ Status: Status.BOOKED, Notes: '' }];
      // The sale is first saved on account like any other; this patch then turns the stored record
      // into a booking.
      const order = { TransactionType: TransactionType.Booking, TransactionStatuses, customerTerms: null };
      await backend.patch('Transactions', id, order);
      return id;
    },
    /** The first order of a schedule that is made from the sale in the cart. */
    repeat: async (total = inHand().TotalDue): Promise<Transaction> => {
      // Catches the schedule that the service hands to its dialog, so that the answer below can
      // fill in that same object.
      let asked: Subscriber | undefined;
      vi.spyOn(TestBed.inject(DialogProvider), 'openFullScreenNarrow').mockReturnValueOnce({
        componentInstance: { currentSubscriber: { set: (schedule: Subscriber) => (asked = schedule) } },
        afterClosed: () => {
          // Checked when the dialog closes: the schedule's sale must have the total that the cart
          // had when `repeat` was called, unless the test passed another one.
          expect(asked?.Transaction?.TotalDue).toBe(total);
          // The next due date is the start date itself, so the first order does not wait for the
          // seven days to pass.
          return of(Object.assign(asked ?? {}, { Name: 'Weekly coat', Days: 7, NextDueDateTime: asked?.StartDate }));
        },
      } as never);
      // Its toast comes after a moment, when the test may be over.
      counter.toast.mockReturnValue(undefined as never);
      await service.createSubscription(true);
      await backend.advance(0);
      const sales = await backend.sales<{ TransactionId: string; SubscriberId?: string }>();
      return read(sales.find(({ SubscriberId }) => SubscriberId === asked?.SubscriberId)?.TransactionId ?? '');
    },
    openReturn: async (transactionId: string) => {
      await TestBed.inject(CartOpener).refundReturn(await read(transactionId));
      await comeBack();
    },

    /** Clears the cart for the next sale, in a shop without promotions. */
    begin: async () => {
      // Labels keep what an earlier `promote` did to them, so this switches them off again. It
      // also means that `promote` has to come after `begin`.
      for (const { RulesObj } of state.Store?.SurchargeDiscountLabels ?? []) RulesObj.AutoApply = false;
      await service.cancelTransaction(false);
    },

    /** Alice or somebody else, whose terms have become these. */
    customer: async (terms: Terms, name = 'Alice Morgan'): Promise<Contact> => {
      // Terms without an entry get the default preferences. "No taxes, and their group's prices"
      // works from two sides: the customer's own preference switches the taxes off, and the group
      // brings the price book.
      const preferences: Partial<Record<Terms, object>> = {
        '10% off each item': { SurchargeDiscountId: SurchargeDiscountLabelId },
        '10% off the sale': { EntireTransactionSurchargeDiscountId: SurchargeDiscountLabelId },
        '20% on top of the sale': {
          EntireTransactionSurchargeDiscountId: label('Express 20%').SurchargeDiscountLabelId,
        },
        'no taxes': { UseTransactionTaxes: false },
        "no taxes, and their group's prices": { UseTransactionTaxes: false },
        'a tax of their own': { UseTransactionTaxes: false, Taxes: ['low'] },
        'a price book': { PriceBookId: counter.priceBook('Corporate').PriceBookId },
      };
      const { ContactId } = await backend.record('Contacts', name);
      // Both fields are written each time, the group as null if the terms name none, so nothing is
      // left of the terms this contact had before.
      await backend.patch('Contacts', String(ContactId), {
        Preferences: preferenceText(preferences[terms] ?? {}),
        ContactGroupId: state.contactGroups.find(({ DisplayName }) => DisplayName === terms)?.ContactId ?? null,
      });
      return counter.contact(name);
    },
    choose: async (customer: Contact) => {
      // The wait lets the customer's preference arrive before the test goes on.
      service.selectContact(customer);
      await settled();
    },

    /** From now on, the label applies by itself. */
    promote: (...[to, MinTransactionTotal = 0]: Promotion) => {
      // An empty promotion changes nothing.
      if (!to) return;
      // `promote('items', 50)` makes "Staff 25%" a discount on single items from a total of 50 on;
      // 'sales' makes the same label one on the entire sale.
      const promotion = Object.assign(label(to === 'on top of sales' ? 'Express 20%' : 'Staff 25%'), {
        SingleItem: to === 'items',
        EntireTransaction: to !== 'items',
      });
      Object.assign(promotion.RulesObj, { Enabled: true, AutoApply: true, MinTransactionTotal });
    },
    // Applies the automatic discounts without opening the pay page.
    pressPay: () => TestBed.inject(AutoDiscounts).applyAutoDiscounts(),

    /** The window dies, and another takes up its work. */
    reload: async () => {
      // The write must be finished before the sale is dropped from memory, because the new screen
      // has to find it again.
      await firstValueFrom(inHand().persistChanges());
      // A saved sale that nothing was done to does not come back by itself.
      if (!inHand().cartOf) return;
      state.putInHand({ currentTransaction: undefined });
      service.forgetPreference();
      await comeBack();
    },
    park: async () => {
      // Read before parking, after which another sale may be in hand.
      const { TransactionId } = inHand();
      await service.parkTransaction(false);
      await open('Continue', TransactionId);
    },
  };
}

/** Lets the preference of a customer arrive. */
const settled = () => new Promise((resolve) => setTimeout(resolve));

/** What the customer sees, whatever the order of the lines, and on however many of them the same goods are. */
export function figuresOf(sale: Transaction) {
  const lines: Record<string, number> = {};
  for (const { Item, Quantity, Amount, Price, TransactionDetailTaxes } of sale.TransactionDetails) {
    // Lines count as the same goods if name, amount, price and tax rates agree. Two such lines
    // with quantities 1 and 2 become one entry of 3. A missing amount counts as 0, and the rates
    // are joined in the order the line has them.
    const goods = [Item.Name, Amount ?? 0, Price, TransactionDetailTaxes.map(({ Rate }) => Rate).join()].join(' ');
    lines[goods] = (lines[goods] ?? 0) + Quantity;
  }
  // Rounded, so that sums made in another order do not differ by a fraction of a cent.
  return {
    lines,
    total: roundToCents(sale.TotalCalculatedIncludingTax),
    tax: roundToCents(sale.TotalCalculatedTax),
  };
}
