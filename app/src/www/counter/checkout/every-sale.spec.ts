/*
 * Builds random sales with fast-check and checks that their cost holds under shuffled steps, later
 * price changes, returns and exchanges. Each test opens one counter and reuses it for its runs, so
 * a sale starts with counter.begin() before a customer is chosen and goods are rung. Terms and
 * promotions are set on the counter and not on the sale, so it matters when this happens relative
 * to ringing, closing and reopening. The first test builds the same sale twice and compares the
 * figures; the others compare what a sale costs later with what was agreed or paid.
 */
import { TransactionType } from '@core/state/transaction-type';
import { roundToCents } from '@model/transaction/line-amounts';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { applyToLine, applyToSale } from '@www/counter/sale/discounts/apply-label';
import { saveLocally } from '@www/counter/sale/current-sale';
import * as fc from 'fast-check';
import { expect, it } from 'vitest';
import {
  ALL_TERMS,
  anyGoods,
  anyPricedGoods,
  figuresOf,
  hasSurcharge,
  openRandomCounter,
  type Promotion,
  TERMS,
  type Terms,
} from './testing/random-sales';

/** Random sales go through the services of the cart. What breaks a rule is printed as the smallest sale that does. */
const RUNS = { seed: 61, numRuns: 20 };
/**
 * Five minutes for each property, since a single run can store, close and reopen several sales.
 */
const TIMEOUT_MS = 300_000;
/** Chosen before the right customer, who then brings their own terms alone. */
const MISTAKES: Record<string, Terms> = {
  'an untaxed customer by mistake': 'no taxes',
  'somebody with 10% off each item by mistake': '10% off each item',
  'somebody with 10% off the sale by mistake': '10% off the sale',
  'somebody with 20% on top of the sale by mistake': '20% on top of the sale',
};
const NOBODY = 'no customer';

/**
 * Follows the arbitraries of the first property in their order: goods with their steps, terms,
 * promotion, and what was ordered online. If an arbitrary is added there, the examples need
 * another element too.
 */
type Example = [[string[], string[]], 'nothing', Promotion, undefined];
/** Of 40.00, a promotion leaves less than the 40.00 that it asks for. */
const ADDED_AFTER_A_LOOK: Example = [
  [
    ['coat', 'hanger', 'shirt'],
    ['customer', 'coat', 'hanger', 'look at the pay page', 'shirt'],
  ],
  'nothing',
  ['items', 40],
  undefined,
];
/**
 * The set already contains two hangers. Here the loose one is rung after it, while the plain sale
 * rings the loose one first.
 */
const SET_BEFORE_ITS_GOODS: Example = [
  [
    ['hanger', 'set of a shirt and two hangers'],
    ['customer', 'set of a shirt and two hangers', 'hanger'],
  ],
  'nothing',
  [],
  undefined,
];

it(
  'a sale costs the same whatever the order of its steps, and however often the cashier looks elsewhere',
  async () => {
    const counter = await openRandomCounter();
    // Each look has to leave the same sale in hand, because the steps after it go on ringing into
    // that cart.
    const looks = {
      'look at the pay page': counter.pressPay,
      lock: counter.comeBack,
      reload: counter.reload,
      park: counter.park,
    };
    type Look = keyof typeof looks;
    const isLook = (step: string): step is Look => step in looks;

    const anySteps = fc.array(anyGoods, { minLength: 1, maxLength: 4 }).chain((goods) =>
      fc.tuple(
        fc.constant(goods),
        fc
          .array(fc.constantFrom(...Object.keys(looks), ...Object.keys(MISTAKES), NOBODY), { maxLength: 3 })
          .chain((extra) => {
            const steps = ['customer', ...goods, ...extra];
            // A minimum length equal to the whole array means that nothing is dropped and only the
            // order changes. The goods themselves are kept unshuffled beside it, for the plain
            // sale.
            return fc.shuffledSubarray(steps, { minLength: steps.length });
          }),
      ),
    );
    const promotion = fc.constantFrom<Promotion[]>([], ['items'], ['items', 40], ['sales', 40], ['on top of sales']);

    const costOf = async (steps: string[], terms: Terms, offer: Promotion, orderedOnline?: string) => {
      await counter.begin();
      // The online order is placed by a customer without terms. The real terms and the promotion
      // are set only afterwards, so the order exists before either applies to it.
      const orderId = orderedOnline && (await counter.orderOnline(await counter.customer('nothing'), orderedOnline));
      const customer = await counter.customer(terms);
      if (orderId) await counter.open('Convert', orderId);
      counter.promote(...offer);
      for (const [index, step] of steps.entries()) {
        if (step === 'customer') await counter.choose(customer);
        else if (step in MISTAKES || step === NOBODY) {
          // Mistakes count only before the right customer is chosen. In coat, no customer,
          // customer the removal is carried out; in customer, coat, no customer it is skipped, or
          // the sale would end without its terms.
          if (steps.indexOf('customer') < index) continue;
          if (step === NOBODY) counter.service.removeCustomer();
          else await counter.choose(await counter.customer(MISTAKES[step], 'Ben Carter'));
        } else if (!isLook(step)) await counter.ring(step);
        // An empty cart is not kept.
        else if (counter.inHand().TransactionDetails.length) await looks[step]();
      }
      // Both sales end on the pay page, so their figures are compared at the same stage, whatever
      // looks came before.
      await counter.pressPay();
      return figuresOf(counter.inHand());
    };
    // The two handpicked examples are tried ahead of the random cases.
    await fc.assert(
      fc.asyncProperty(
        anySteps,
        fc.constantFrom(...TERMS),
        promotion,
        fc.option(anyGoods, { nil: undefined }),
        async ([goods, steps], terms, offer, ordered) => {
          // Whoever ordered online was shown a price, and pays a surcharge only on what is added.
          const shown = hasSurcharge(terms, offer) ? ordered : undefined;
          // Without a surcharge, what was ordered online must cost the same as if it were rung
          // first: an ordered coat and a shirt become coat, shirt. With a surcharge the plain sale
          // converts the online order too, and only the goods are rung.
          const sold = ordered && !shown ? [ordered, ...goods] : goods;
          // The second sale waits for the first, because both are rung into the same counter's
          // cart.
          expect(await costOf(steps, terms, offer, ordered)).toEqual(
            await costOf(['customer', ...sold], terms, offer, shown),
          );
        },
      ),
      { ...RUNS, examples: [ADDED_AFTER_A_LOOK, SET_BEFORE_ITS_GOODS] },
    );
  },
  TIMEOUT_MS,
);

it(
  'an agreed price stays, whatever the office has changed until the sale comes back',
  async () => {
    const counter = await openRandomCounter();
    // Each way must end with the sale in hand again, since the check afterwards reads
    // counter.inHand().
    const ways = {
      lock: counter.comeBack,
      reload: counter.reload,
      park: counter.park,
      quote: async () => {
        counter.service.setTransactionType(TransactionType.Quote);
        // close gives the id under which the quote was stored, and that id is what gets opened
        // again.
        await counter.open('Convert', await counter.close(Status.ONACCOUNT));
        await counter.pressPay();
      },
      'edit of an unpaid order': async () => {
        await counter.open('Edit', await counter.close(Status.ONACCOUNT));
        await counter.pressPay();
      },
      'edit of a paid order': async () => {
        await counter.open('Edit', await counter.close(Status.PAID));
        await counter.pressPay();
        // The payment covered the agreed price, so the reopened order owes nothing, even under the
        // new terms and promotion.
        expect(counter.inHand().TotalDue).toBe(0);
      },
    };
    // The two numbers are drawn independently, so a label may carry both, one or neither. A label
    // of 0 and 0 has to survive as well.
    const discount = fc.record({
      on: fc.constantFrom('the sale', 'the first line'),
      Percentage: fc.constantFrom(0, -50, 15),
      Amount: fc.constantFrom(0, -2),
    });

    await fc.assert(
      fc.asyncProperty(
        fc.array(anyPricedGoods, { minLength: 1, maxLength: 4 }),
        fc.constantFrom(...ALL_TERMS),
        fc.option(discount),
        fc.constantFrom(...(Object.keys(ways) as (keyof typeof ways)[])),
        fc.constantFrom(...ALL_TERMS),
        fc.constantFrom('items' as const, 'sales' as const),
        async (goods, terms, given, way, nextTerms, nextPromotion) => {
          const customer = await counter.customer(terms);
          await counter.begin();
          await counter.choose(customer);
          for (const each of goods) await counter.ring(each);
          const sale = counter.inHand();
          // fc.option also gives null, and then no label is applied at all.
          const choice = given && { ...given, SurchargeDiscountLabelId: null };
          if (choice?.on === 'the sale') applyToSale(sale, choice);
          else if (choice) applyToLine(sale.TransactionDetails[0], choice);
          // The label was put on the sale object directly, so the change is saved here before one
          // of the ways takes the sale out of hand.
          saveLocally(sale);

          // Taken before anything changes, because sale is a live object that later steps may
          // recalculate.
          const agreed = figuresOf(sale);
          await counter.customer(nextTerms);
          counter.promote(nextPromotion);
          await ways[way]();
          expect(figuresOf(counter.inHand())).toEqual(agreed);
        },
      ),
      RUNS,
    );
  },
  TIMEOUT_MS,
);

it(
  'returns in two parts add up to what was paid, and never ask the customer for money',
  async () => {
    const counter = await openRandomCounter();
    const discount = fc.record({
      Percentage: fc.constantFrom(0, -10, 15),
      Amount: fc.constantFrom(0, -4.99, -20, 10),
      SurchargeDiscountLabelId: fc.constant(null),
    });
    await fc.assert(
      fc.asyncProperty(
        fc.array(anyPricedGoods, { minLength: 1, maxLength: 4 }),
        fc.constantFrom(...ALL_TERMS),
        discount,
        fc.func(fc.nat(3)),
        fc.boolean(),
        async (goods, terms, given, inFirstPart, isEditedFirst) => {
          const customer = await counter.customer(terms);
          await counter.begin();
          await counter.choose(customer);
          for (const each of goods) await counter.ring(each);
          applyToSale(counter.inHand(), given);
          saveLocally(counter.inHand());
          let paid = counter.inHand().TotalDue;
          // With nothing paid there is nothing to give back. fc.pre drops such a case and draws
          // another instead of failing.
          fc.pre(paid > 0);
          const id = await counter.close(Status.PAID);
          if (isEditedFirst) {
            await counter.open('Edit', id);
            const edited = counter.inHand();
            edited.removeTransactionDetail(edited.TransactionDetails[0]);
            await counter.pressPay();
            // From here the returns are measured against the new price: if goods of 30 and 20 lose
            // the 30, only 20 can come back.
            paid = roundToCents(edited.TotalCalculatedIncludingTax);
            // A surcharge alone cannot be sold.
            fc.pre(paid > 0 && edited.TransactionDetails.length > 0);
            expect(edited.TotalDue).toBeLessThanOrEqual(0);
            await counter.close(Status.PAID);
          }

          // Starts after the sale, so it must not change what is paid back.
          counter.promote('items');
          const payOut = async (isFirst: boolean) => {
            // Both parts open the same original and neither is closed, so the second finds the
            // full quantities again and has to leave out the first part itself.
            await counter.openReturn(id);
            const part = counter.inHand();
            part.TransactionDetails.forEach((line, index) => {
              // What was weighed comes back by weight, and none of it as no unit: a weight of 0 counts as 1.
              const field = line.Item.SoldBy ? 'Amount' : 'Quantity';
              const sold = line[field] ?? 0;
              // fc.func answers the same for the same index, so the second part can work out the
              // first again. Of 3 sold with 1 drawn, the parts are 1 and 2; of 2 sold with 3
              // drawn, they are 2 and 0.
              const first = Math.min(inFirstPart(index), Math.abs(sold));
              const count = isFirst ? first : Math.abs(sold) - first;
              // The count has no sign and gets back that of the return line, so -3 is split into
              // -1 and -2.
              if (count) line[field] = Math.sign(sold) * count;
              else line.Quantity = 0;
            });
            saveLocally(part);
            await counter.pressPay();
            await counter.service.cancelTransaction(false);
            return part.TotalDue;
          };
          // The second return opens only after the first is cancelled, as both need the one cart.
          const parts = [await payOut(true), await payOut(false)];
          expect(Math.max(...parts)).toBeLessThanOrEqual(0);
          // Half a cent of each part may be rounded up.
          expect(Math.abs(roundToCents(paid + parts[0] + parts[1]))).toBeLessThanOrEqual(0.01);
        },
      ),
      RUNS,
    );
  },
  TIMEOUT_MS,
);

it(
  'the same goods in exchange cost nothing, and no more once there is a promotion',
  async () => {
    const counter = await openRandomCounter();
    await fc.assert(
      fc.asyncProperty(
        anyGoods,
        fc.constantFrom(...ALL_TERMS),
        fc.constantFrom('items' as const, 'sales' as const),
        fc.constantFrom('never', 'since the sale', 'since the exchange'),
        async (goods, terms, kind, since) => {
          const customer = await counter.customer(terms);
          await counter.begin();
          // The case 'never' matches neither this condition nor the later one, so it runs without
          // a promotion.
          if (since === 'since the sale') counter.promote(kind);
          await counter.choose(customer);
          await counter.ring(goods);
          await counter.pressPay();
          const id = await counter.close(Status.PAID);

          if (since === 'since the exchange') counter.promote(kind);
          await counter.openReturn(id);
          // The returned line and the new goods share a cart, so TotalDue is the difference
          // between them.
          await counter.ring(goods);
          await counter.pressPay();
          const due = counter.inHand().TotalDue;
          // A promotion that began after the sale may make the new goods cheaper than those given
          // back: 40 returned against 30 leaves -10. Otherwise both sides are priced alike and
          // cancel out.
          if (since === 'since the exchange') expect(due).toBeLessThanOrEqual(0);
          else expect(due).toBe(0);
        },
      ),
      // The two discounts hold side by side.
      { ...RUNS, examples: [['coat', '10% off the sale', 'items', 'since the sale']] },
    );
  },
  TIMEOUT_MS,
);
