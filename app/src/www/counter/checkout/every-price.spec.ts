/*
 * Rings up the same goods by different routes and compares what the sale costs once the pay button
 * has been pressed. The first table runs each route through cells of customer terms and
 * promotions, and takes the customer chosen first as the yardstick. The second lists single
 * stories with their exact totals, mostly about goods agreed earlier and goods added later under
 * other terms. Order matters throughout: terms and promotions are changed on the shared counter at
 * a certain moment, and what was sold before that moment must keep its price.
 */
import { TestBed } from '@angular/core/testing';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { TransactionType } from '@core/state/transaction-type';
import { Utilities } from '@core/utilities/utilities';
import type { Contact } from '@model/contact/contact';
import { filled } from '@model/entity';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { setCustomer } from '@www/counter/contacts/moved-address';
import { NewEditSubscriber } from '@www/counter/contacts/subscribers/new-edit-subscriber';
import { TemplateEditing } from '@www/counter/sale/cart/template-editing';
import { applyToSale } from '@www/counter/sale/discounts/apply-label';
import { PaymentAttempt } from '@www/counter/sale/payments/payment-attempt';
import { CartOpener } from '@www/counter/saved-transaction/cart/cart-opener';
import { BundleEditing } from '@www/office/catalogue/bundles/bundle-editing';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import {
  figuresOf,
  type Goods,
  hasSurcharge,
  openRandomCounter,
  type Promotion,
  TERMS,
  type Terms,
} from './testing/random-sales';

/** What was agreed stays. What is rung up today gets today's terms of the sale's customer, whichever way it came there. */

type Counter = Awaited<ReturnType<typeof openRandomCounter>>;

const TIMEOUT_MS = 300_000;

/**
 * The first may come from an earlier order, while the second is rung up under the terms that hold
 * now.
 */
type Sold = [first: Goods, second: Goods];

interface Way {
  /** While Alice has no terms yet. Gives the order that the sale goes on from. */
  before?: (counter: Counter, alice: Contact, first: Goods) => Promise<string>;
  /**
   * Receives the id that "before" gave, or an empty string for a way without one.
   */
  sell: (counter: Counter, alice: Contact, sold: Sold, orderId: string) => Promise<unknown>;
}

/**
 * Leaves an unpaid coat on account and gives its id, so a story can change the terms next and then
 * open the order.
 */
async function order({ begin, choose, ring, close }: Counter, alice: Contact, goods = 'coat'): Promise<string> {
  await begin();
  await choose(alice);
  await ring(goods);
  return close(Status.ONACCOUNT);
}

/**
 * The destructured orderOnline hides this function's own name, so the call below goes to the
 * counter and is no recursion.
 */
async function orderOnline({ begin, orderOnline }: Counter, alice: Contact, goods: Goods): Promise<string> {
  await begin();
  return orderOnline(alice, goods);
}

/** Each leads to the same goods for Alice. */
const WAYS: Record<string, Way> = {
  'with the customer last': {
    // Both lines exist before she is chosen, so her terms have to reach goods that are already in
    // the cart.
    sell: async ({ ring, choose }, alice, [first, second]) => {
      await ring(first);
      await ring(second);
      await choose(alice);
    },
  },
  'with somebody else in between': {
    sell: async ({ customer, ring, choose }, alice, [first, second]) => {
      await choose(alice);
      await ring(first);
      // His 10% touches both lines for a while and must be gone without a trace when she is chosen
      // again.
      await choose(await customer('10% off the sale', 'Ben Carter'));
      await ring(second);
      await choose(alice);
    },
  },
  "from the customer's page": {
    sell: async ({ ring, service }, alice, [first, second]) => {
      await TestBed.inject(CartOpener).newSaleFor(alice);
      service.applyPreferenceForCurrentTransaction();
      // The call above is not awaited. One turn of the event loop lets what it has started go on
      // before goods are rung up.
      await new Promise((resolve) => setTimeout(resolve));
      await ring(first);
      await ring(second);
    },
  },
  'at a register whose customer she is': {
    sell: async ({ customer, choose, inHand, ring, service }, alice, [first, second]) => {
      await choose(await customer('10% off each item', 'Ben Carter'));
      await ring(first);
      // Sets the customer on the sale directly and not through choose, so her terms have to be
      // applied by the separate call that follows.
      setCustomer(inHand(), alice);
      service.applyPreferenceForCurrentTransaction();
      await new Promise((resolve) => setTimeout(resolve));
      await ring(second);
    },
  },
  'parked in between': {
    sell: async ({ choose, ring, park }, alice, [first, second]) => {
      await choose(alice);
      await ring(first);
      // The first line goes through being parked and the second is added afterwards; both must end
      // at the same terms.
      await park();
      await ring(second);
    },
  },
  'ordered online, and converted': {
    before: orderOnline,
    // Rings up only the second, as the first comes with the order. That was placed while she had
    // no terms, yet it must cost what a new sale does, save for a surcharge.
    sell: async ({ open, ring, park }, _, [, second], id) => {
      await open('Convert', id);
      await park();
      await ring(second);
      await park();
    },
  },
  'booked online, and edited': {
    before: orderOnline,
    sell: async ({ open, ring, reload }, _, [, second], id) => {
      await open('Edit', id);
      await ring(second);
      // Reloads after the last line, so the figures compared are those of a sale that was
      // restored.
      await reload();
    },
  },
  'like an earlier order': {
    before: order,
    sell: async ({ open, ring }, _, [, second], id) => {
      // A duplicate is a new sale, so the copied line must take today's terms and not those of the
      // earlier order.
      await open('Duplicate', id);
      await ring(second);
    },
  },
};

/**
 * The earlier order has to be made before her terms and the promotion are set, or it would be
 * agreed under them. The promotion follows begin and precedes selling, and the figures are read
 * after pressPay, as the cashier would ask for the money.
 */
async function costOf(counter: Counter, way: Way, [first, second]: Sold, [terms, promotion]: Cell) {
  const orderId = (await way.before?.(counter, await counter.customer('nothing'), first)) ?? '';
  const alice = await counter.customer(terms);
  await counter.begin();
  // Called without arguments in the cells that have no promotion.
  counter.promote(...promotion);
  await way.sell(counter, alice, [first, second], orderId);
  await counter.pressPay();
  return figuresOf(counter.inHand());
}

/**
 * The plainest route, with the terms known before anything is rung up, serves as the yardstick for
 * the others.
 */
const CUSTOMER_FIRST: Way = {
  sell: async ({ choose, ring }, alice, [first, second]) => {
    await choose(alice);
    await ring(first);
    await ring(second);
  },
};
/** And what they cost when only the second has a surcharge of 20%. */
const SOLD: [...Sold, surcharged: number][] = [
  ['coat', 'shirt', 35.8],
  ['hanger', 'hanger', 26.4],
  ['set of a shirt and two hangers', 'hanger', 40.9],
  ['2.5 m of stocked ribbon', '2.5 m of stocked ribbon', 22],
];
/**
 * The second part is spread into the arguments of promote, so an empty list stands for no
 * promotion.
 */
type Cell = [Terms, Promotion];
/**
 * All terms are tried without a promotion first. The last three cells add one, two of them against
 * a customer's own discount.
 */
const CELLS: Cell[] = [
  ...TERMS.map((terms): Cell => [terms, []]),
  ['10% off the sale', ['items']],
  ['10% off the sale', ['sales', 30]],
  ['nothing', ['on top of sales']],
];
/** What the goods come to with the customer first. */
const expected: Partial<Record<string, ReturnType<typeof figuresOf>>> = {};

it.each(Object.entries(WAYS))(
  'a sale %s costs the same as with the customer first',
  async (name, way) => {
    // One counter serves all cells of a way, so costOf sets the terms and the promotion afresh for
    // each.
    const counter = await openRandomCounter();
    for (const [index, [terms, promotion]] of CELLS.entries()) {
      // Each way brings all kinds of goods, though not in every cell.
      const [first, second, surcharged] = SOLD[(index + Object.keys(WAYS).indexOf(name)) % SOLD.length];
      const cost = await costOf(counter, way, [first, second], [terms, promotion]);
      // Serves as the key of "expected" and as the message when a comparison fails, so it has to
      // name all that decides the price.
      const cell = `${first}, ${second}: ${terms} ${promotion.join()}`;
      // Whoever ordered the first online was shown its price, and pays a surcharge on the second alone.
      if (way.before === orderOnline && hasSurcharge(terms, promotion)) expect(cost.total, cell).toBe(surcharged);
      else {
        // Worked out once for each combination and kept across the tests of this table. With four
        // pairs of goods, ways that are four apart ask for the same ones.
        expected[cell] ??= await costOf(counter, CUSTOMER_FIRST, [first, second], [terms, promotion]);
        expect(cost, cell).toEqual(expected[cell]);
      }
    }
  },
  TIMEOUT_MS,
);

/**
 * The use of discounts per customer arrives on its own time. Stories with a limit per customer
 * wait for it here, so that goods are not priced by the usage of whoever was there before.
 */
const known = async ({ state, inHand }: Counter) =>
  expect.poll(() => state.customerDiscountUsage?.contactId).toBe(inHand().CustomerId);

/** What a coat for 28.00, a shirt for 6.50, or both come to where something was agreed. */
const AGREED: [string, number, (counter: Counter, alice: Contact) => Promise<unknown>][] = [
  [
    'a hanger at half of its 12.00, and then another one',
    18,
    async ({ ring, inHand }) => {
      await ring('hanger');
      // Only the first line is changed. The second hanger must be its own 12.00, so 6.00 + 12.00 =
      // 18.00.
      inHand().TransactionDetails[0].Price = 6;
      await ring('hanger');
    },
  ],
  [
    'an edited order of a hanger from before a promotion of 25% on items, which the new one gets',
    21,
    async ({ choose, close, open, promote, ring }, alice) => {
      await choose(alice);
      await ring('hanger');
      const id = await close(Status.ONACCOUNT);
      // Starts after the order is closed: the old hanger stays at 12.00 and the new one costs
      // 9.00, together 21.00.
      promote('items');
      await open('Edit', id);
      await ring('hanger');
    },
  ],
  [
    'a quote from before her 10% off the sale, which the new shirt gets',
    33.85,
    async (counter, alice) => {
      await counter.choose(alice);
      await counter.ring('coat');
      // Has to be set before closing, so that what is stored and later converted is a quote.
      counter.service.setTransactionType(TransactionType.Quote);
      const id = await counter.close(Status.ONACCOUNT);
      // The coat stays at the quoted 28.00 and the shirt takes the new 10%: 28.00 + 5.85 = 33.85.
      await counter.customer('10% off the sale');
      await counter.open('Convert', id);
      await counter.ring('shirt');
    },
  ],
  [
    'an edited order from before her 10% off each item, which the new shirt gets',
    33.85,
    async (counter, alice) => {
      const id = await order(counter, alice);
      // Comes to the same 33.85 as the discount on the sale above, because the agreed coat takes
      // no part in either.
      await counter.customer('10% off each item');
      await counter.open('Edit', id);
      await counter.ring('shirt');
    },
  ],
  [
    'an edited order from before a promotion of 25% on sales, which the new shirt gets, also when it is parked',
    32.88,
    async (counter, alice) => {
      const id = await order(counter, alice);
      // A promotion on the sale reaches just the shirt's share: 6.50 x 0.75 = 4.875, rounded to
      // 4.88, which makes 32.88 with the coat.
      counter.promote('sales', 30);
      await counter.open('Edit', id);
      await counter.ring('shirt');
      await counter.park();
    },
  ],
  [
    'an edited order whose 10% off the sale covers the new shirt, and keeps a promotion away',
    31.05,
    async (counter) => {
      const id = await order(counter, await counter.customer('10% off the sale'));
      // The order brings its own 10% for the whole sale, so 34.50 becomes 31.05. Had the promotion
      // replaced it, the total would be 25.88.
      counter.promote('sales', 30);
      await counter.open('Edit', id);
      await counter.ring('shirt');
    },
  ],
  [
    'an edited order that was given to somebody with a discount by mistake',
    28,
    async (counter, alice) => {
      await counter.open('Edit', await order(counter, alice));
      // The coat was agreed at 28.00 and must be there again once she is back, with nothing left
      // of the other customer's 10%.
      await counter.choose(await counter.customer('10% off each item', 'Ben Carter'));
      await counter.choose(alice);
    },
  ],
  ...(
    [
      ['10% off the sale', '10% off each item'],
      ['10% off each item', '10% off the sale'],
    ] as const
  ).map(([agreed, next]): (typeof AGREED)[number] => [
    `an edited order at ${agreed} that goes to somebody with ${next}, and the new shirt`,
    31.05,
    async (counter) => {
      // Both directions end at 25.20 for the coat as agreed and 5.85 for the shirt; the two
      // discounts must not add up on either line.
      await counter.open('Edit', await order(counter, await counter.customer(agreed)));
      await counter.choose(await counter.customer(next, 'Ben Carter'));
      await counter.ring('shirt');
    },
  ]),
  ...(['a promotion', 'her own terms'] as const).map((giver): (typeof AGREED)[number] => [
    `an edited order whose new shirt gets its share of ${giver}, until the cashier gives 30% on the whole`,
    24.15,
    async (counter, alice) => {
      const id = await order(counter, alice);
      if (giver === 'a promotion') counter.promote('sales');
      else await counter.customer('10% off the sale');
      await counter.open('Edit', id);
      await counter.ring('shirt');
      await counter.pressPay();
      // Either 32.88 with the promotion or 33.85 with her terms. The exact figure is kept to
      // compare with after the typing error.
      const shared = counter.inHand().TotalDue;
      expect(shared).toBeLessThan(34.5);
      // A negative percentage is a discount. The recalculation is asked for here because the total
      // is read right afterwards.
      const give = (Percentage: number) => {
        applyToSale(counter.inHand(), { Percentage, Amount: 0, SurchargeDiscountLabelId: null });
        counter.inHand().refreshCalculations();
      };
      give(-50);
      // Taking the typed discount back to 0 must restore the shirt's share, and not leave the sale
      // without any discount.
      give(0);
      expect(counter.inHand().TotalDue, 'typed by mistake').toBe(shared);
      // Replaces the share instead of adding to it: 34.50 x 0.7 = 24.15.
      give(-30);
    },
  ]),
  [
    'an order like one that was edited, whose new shirt had its share of a promotion',
    25.88,
    async (counter, alice) => {
      const id = await order(counter, alice);
      counter.promote('sales');
      await counter.open('Edit', id);
      await counter.ring('shirt');
      await counter.pressPay();
      // The edited order gave the promotion to the shirt alone. The duplicate is all new, so it
      // covers both: 34.50 x 0.75 = 25.875, rounded to 25.88.
      await counter.open('Duplicate', await counter.close(Status.ONACCOUNT));
    },
  ],
  [
    'two coats and a shirt for somebody with 10% off the sale, which is more than the 4.00 that were typed before',
    56.25,
    async (counter) => {
      await counter.ring('shirt');
      applyToSale(counter.inHand(), { Percentage: 0, Amount: -4, SurchargeDiscountLabelId: null });
      await counter.choose(await counter.customer('10% off the sale'));
      // On the shirt alone 10% would be 0.65, so the typed 4.00 stays and 2.50 is due.
      expect(counter.inHand().TotalDue).toBe(2.5);
      await counter.ring('coat');
      // Now 62.50 is in the cart and 10% of it is 6.25, more than 4.00, so the larger one takes
      // over: 56.25.
      await counter.ring('coat');
    },
  ],
  [
    'the return of a coat for which 20% were typed before somebody with 10% off the sale came',
    -22.4,
    async (counter) => {
      await counter.ring('coat');
      // The typed 20% is better than the customer's 10% and stays. The coat is paid with 22.40,
      // and the return gives back just that.
      applyToSale(counter.inHand(), { Percentage: -20, Amount: 0, SurchargeDiscountLabelId: null });
      await counter.choose(await counter.customer('10% off the sale'));
      await counter.openReturn(await counter.close(Status.PAID));
    },
  ],
  ...(['a promotion', 'the customer', 'the cashier'] as const).map((giver): (typeof AGREED)[number] => [
    `a shirt and then a coat, with 20.00 off by ${giver}, which is more than the shirt costs`,
    14.5,
    async (counter) => {
      const label = counter.label(giver === 'a promotion' ? 'Staff 25%' : 'Seniors 10%');
      // Turns the label into a fixed 20.00 off before it is used, whoever gives it afterwards.
      Object.assign(label, { Amount: -20, Percentage: 0 });
      if (giver === 'a promotion') counter.promote('sales');
      if (giver === 'the customer') await counter.choose(await counter.customer('10% off the sale'));
      await counter.ring('shirt');
      if (giver === 'the cashier') applyToSale(counter.inHand(), label);
      await counter.pressPay();
      counter.inHand().refreshCalculations();
      // The discount stops at the 6.50 that the shirt costs and does not fall to -13.50, also when
      // it is calculated again.
      expect(counter.inHand().TotalDue).toBe(0);
      await counter.reload();
      // The label must still be worth its full 20.00 after the reload, not the 6.50 that it could
      // use before: 34.50 - 20.00 = 14.50.
      await counter.ring('coat');
    },
  ]),
  [
    'an edited order with a label of 20.00 off, from which the coat is taken, so that only the shirt is left',
    0,
    async (counter) => {
      await counter.ring('shirt');
      await counter.ring('coat');
      applyToSale(counter.inHand(), Object.assign(counter.label('Seniors 10%'), { Amount: -20, Percentage: 0 }));
      await counter.open('Edit', await counter.close(Status.PAID));
      counter.inHand().removeTransactionDetail(counter.inHand().TransactionDetails[1]);
      // The order was paid with 34.50 - 20.00 = 14.50. The shirt left alone costs nothing after
      // the label, so all of that is owed back while the total is 0.
      expect(counter.inHand().TotalDue).toBe(-14.5);
    },
  ],
  [
    'an edited order of a coat with 5% on top, which an exempt group did not pay until it was taken off',
    29.4,
    async (counter) => {
      // The tax is set before the order is made, so the order carries it although the exempt group
      // does not pay it yet.
      counter.item('Coat').ItemTaxes = ['low'];
      const id = await order(counter, await counter.customer("their group's lack of taxes"));
      await counter.open('Edit', id);
      expect(counter.inHand().TotalDue).toBe(28);
      // Without the group the tax applies: 28.00 x 1.05 = 29.40.
      counter.service.removeGroup();
    },
  ],
  [
    "a walk-in customer's order that is edited after a sale to somebody with a discount",
    34.5,
    async (counter) => {
      await counter.ring('coat');
      const id = await counter.close(Status.ONACCOUNT);
      // Leaves a customer with a discount at the register. Opening the walk-in order must not
      // carry him over: 28.00 + 6.50 = 34.50.
      await counter.choose(await counter.customer('10% off each item'));
      await counter.open('Edit', id);
      await counter.ring('shirt');
    },
  ],
  ...(
    [
      ['raised', 30, 30],
      ['lowered', 20, 20],
    ] as const
  ).map(([change, price, total]): (typeof AGREED)[number] => [
    `a price that was ${change} by hand before a customer with 10% off each item came`,
    total,
    async (counter) => {
      await counter.ring('coat');
      // A price typed by hand counts as agreed in both directions. The 10% would otherwise make
      // 27.00 of the 30.00, or 18.00 of the 20.00.
      counter.inHand().TransactionDetails[0].Price = price;
      await counter.choose(await counter.customer('10% off each item'));
    },
  ]),
  ...(
    [
      ['nothing', '10% off each item', 33.85],
      ['10% off each item', 'a price book', 30.2],
      ["their group's 10% off each item", 'nothing', 31.7],
    ] as const
  ).map(([before, now, total]): (typeof AGREED)[number] => [
    `a recurring order of a customer with ${before}, to which a shirt is added now that she has ${now}`,
    total,
    async ({ comeBack, choose, customer, factory, inHand, ring, state }) => {
      await choose(await customer(before));
      await ring('coat');
      // The template is taken as text while the old terms hold. Her new ones are set in the next
      // statement, so the coat keeps its old price in all three rows.
      const template = { StoreId: state.Store?.StoreId, TransactionCopy: Utilities.stringify(inHand().copyAsNew()) };
      const schedule = filled(factory.createSubscriber(), { ...template, Customer: await customer(now) });
      const dialog = TestBed.inject(DialogProvider).openFullScreenNarrow(NewEditSubscriber);
      dialog.componentInstance.currentSubscriber.set(schedule);
      // Goes through the rendered dialog, so the order comes into the cart by way of the real
      // button.
      await page.getByRole('button', { name: 'Edit', exact: true }).click();
      await comeBack();
      // The shirt takes the terms of now. In the last row that is 25.20 for the coat and the full
      // 6.50, together 31.70.
      await ring('shirt');
    },
  ]),
  [
    'an online order of a customer with a surcharge, who was shown a price for the coat',
    35.15,
    async (counter, alice) => {
      const id = await counter.orderOnline(alice, 'coat');
      // A positive percentage makes a surcharge of the label. The coat was ordered before it, so
      // 28.00 + 6.50 x 1.1 = 35.15.
      counter.label('Seniors 10%').Percentage = 10;
      await counter.customer('10% off each item');
      await counter.open('Convert', id);
      await counter.ring('shirt');
    },
  ],
  [
    'an edited order with a promotion for once, which the new shirt gets as well',
    25.88,
    async (counter, alice) => {
      await counter.open('Edit', await orderOnce(counter, alice));
      // The order itself has used up the one time that the customer has. Editing it must not count
      // that against the new shirt: 21.00 + 4.88 = 25.88.
      await known(counter);
      await counter.ring('shirt');
    },
  ],
  [
    'the same coat in exchange, with a promotion for once',
    0,
    async (counter, alice) => {
      // The coat comes back at the 21.00 that was paid, and the new one must get the promotion
      // again for the exchange to end at 0.
      await counter.openReturn(await orderOnce(counter, alice));
      await known(counter);
      await counter.ring('coat');
    },
  ],
  [
    'a coat at 25% off, of which a part is paid by a card with a fee of 2.00, which gets neither that nor 10% off',
    23,
    async (counter, alice) => {
      const { item, inHand, method, pressPay, rules } = counter;
      const [card, fee] = [method('Card'), Object.assign(item('Cedar hanger'), { RetailPrice: 2 })];
      // Makes the hanger the fee of the card, at 2.00, before the payment brings it into the sale.
      card.AutoAddItemSettings.ItemIds = [fee.ItemId];
      counter.promote('items');
      await counter.choose(alice);
      await counter.ring('coat');
      await pressPay();
      // Adds the card's fee for a payment of 10.00; the payment itself is entered by the next
      // call.
      await rules.addPaymentMethodItems(inHand(), card, () => 10, new PaymentAttempt());
      inHand().addPayment(10, card, { persist: false });
      // Changing the customer prices the goods anew. The coat stays at 21.00, the better of the
      // two discounts, and the fee at its full 2.00.
      await counter.choose(await counter.customer('10% off each item', 'Ben Carter'));
    },
  ],
  [
    'a coat in a bundle that is put together where sales begin with a customer who has 10% off each item',
    28,
    async (counter) => {
      const ben = await counter.customer('10% off each item', 'Ben Carter');
      const currentTransaction = counter.inHand();
      // Puts the same sale back in hand with a bundle beside it, so that the coat is rung up for
      // the bundle and not for a customer.
      counter.state.putInHand({ currentTransaction, currentBundleItem: counter.item('Business week') });
      await counter.ring('coat');
      // Assigned directly, past choose, so that nothing but coming back could apply his 10%. The
      // coat must stay at 28.00.
      Object.assign(counter.inHand(), { Customer: ben });
      await counter.comeBack();
    },
  ],
  [
    'a bundle for 45.00 that was edited, while an exempt customer was served, after its goods got a tax of 5% on top',
    47.25,
    async (counter) => {
      const { begin, choose, customer, inHand, item, ring } = counter;
      for (const name of ['Shirt', 'Trousers']) {
        // The goods inside get the tax, while the bundle was put together before it. That is why
        // it still costs 45.00 until it is edited.
        item(name).ItemTaxes = ['low'];
        item(name).writeTexts();
      }
      await ring('business week');
      expect(inHand().TotalDue, 'until it is edited').toBe(45);
      // An exempt customer is in hand while the bundle is edited and saved. His exemption must not
      // end up in the bundle: 45.00 x 1.05 = 47.25.
      await choose(await customer('no taxes', 'Ben Carter'));
      await TestBed.inject(BundleEditing).editBundle(item('Business week'));
      await TestBed.inject(TemplateEditing).saveBundle();
      await begin();
      await ring('business week');
    },
  ],
  [
    'a sale that comes to a customer who has had the promotion for once',
    28,
    async (counter, alice) => {
      await orderOnce(counter, alice);
      await counter.choose(await counter.customer('nothing', 'Ben Carter'));
      await known(counter);
      await counter.ring('coat');
      await counter.pressPay();
      // The other customer has not used the promotion yet, so he gets 25% off.
      expect(counter.inHand().TotalDue).toBe(21);
      // Her one use went with the first order. The coat that is already in the cart has to go back
      // to 28.00 when she takes over the sale.
      await counter.choose(alice);
      expect(counter.inHand().TotalDue).toBe(28);
    },
  ],
  [
    'an order with a promotion that has ended, which is repeated with the 10% that she has herself',
    25.2,
    async (counter) => {
      const id = await orderOnce(counter, await counter.customer('10% off each item'));
      // Ends the promotion after the order was paid at 21.00. The duplicate falls back on her own
      // discount: 28.00 x 0.9 = 25.20.
      counter.label('Staff 25%').RulesObj.ExpiryDate = '2020-01-01';
      await counter.open('Duplicate', id);
    },
  ],
];

/** Paid at 25% off, "once per customer". */
async function orderOnce(counter: Counter, alice: Contact): Promise<string> {
  counter.promote('items');
  // The limit is set before the customer is chosen, and her usage is awaited before the coat is
  // rung up, so the price is made with both known.
  counter.label('Staff 25%').RulesObj.MaxUsesPerCustomer = 1;
  await counter.choose(alice);
  await known(counter);
  await counter.ring('coat');
  await counter.pressPay();
  // Makes sure that the promotion was really applied, as the stories built on this order would
  // prove little otherwise.
  expect(counter.inHand().TotalDue).toBe(21);
  return counter.close(Status.PAID);
}

it.each(AGREED)(
  '%s: $%d',
  async (_, total, sell) => {
    const counter = await openRandomCounter();
    // She starts without terms, so a story that needs some sets them itself, at the moment that
    // matters to it.
    const alice = await counter.customer('nothing');
    await counter.begin();
    await sell(counter, alice);
    // Pressed here for all stories, also where one has pressed it already, so a second press must
    // not change the total.
    await counter.pressPay();
    expect(figuresOf(counter.inHand()).total).toBe(total);
  },
  TIMEOUT_MS,
);
