/*
 * Drives one counter through random sequences of ringing, paying, editing, returning and voiding,
 * and compares the stored books with what the payments say they should be. While "order" is empty
 * a step works on the cart, otherwise on that saved order; closing a sale sets it, and opening or
 * voiding the order clears it. The cart is checked after a step as long as it has lines, the
 * backend whenever a sale is closed or voided. The counter is shared by all runs, so balances and
 * stock are reckoned from their starting values over all stored sales.
 */
import { TestBed } from '@angular/core/testing';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { lineTotalIncludingTax, numeric, roundToCents, sumOf } from '@model/transaction/line-amounts';
import { spreadOf } from '@model/transaction/totals';
import type { SavedTransaction } from '@model/transaction/transaction';
import { saveLocally } from '@www/counter/sale/current-sale';
import { SaleSaver } from '@www/counter/sale/sale-saver';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { TransactionsListService } from '@www/counter/saved-transaction/transactions-list-service';
import * as fc from 'fast-check';
import { firstValueFrom, of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { SalePayment } from './pay-page/sale-payment';
import { anyPricedGoods, openRandomCounter, TERMS } from './testing/random-sales';

/**
 * The fixed seed makes a failure come back with the same steps.
 */
const RUNS = { seed: 61, numRuns: 20 };
const TIMEOUT_MS = 300_000;
const POINTS_PER_DOLLAR = 100;

/** An act takes what it needs of the rest. */
const anyStep = fc.record({
  act: fc.constantFrom('ring', 'ring', 'pay', 'pay', 'pay', 'take a payment off', 'leave', 'edit', 'return', 'void'),
  goods: anyPricedGoods,
  by: fc.constantFrom('Cash', 'Card', 'Store credit', 'Loyalty points'),
  share: fc.constantFrom(1, 1, 0.5, 1.5),
  which: fc.nat(2),
});
/**
 * Derived from the arbitrary, so a new act or field there reaches inCart and onOrder without a
 * second list to keep in step.
 */
type Step = typeof anyStep extends fc.Arbitrary<infer Value> ? Value : never;

/** The fee of the first card payment comes back, while the second has its own. */
const EXCHANGE_BY_CARD = (['pay', 'return', 'ring', 'pay'] as const).map((act): Step => ({
  act,
  goods: 'coat',
  by: 'Card',
  share: 1,
  which: 0,
}));

it(
  'whatever is paid, taken off, edited, returned and voided, the books, the balances and the stock add up',
  async () => {
    const counter = await openRandomCounter();
    const { backend, state, service, rules, item, method, inHand } = counter;
    // Whatever dialog is opened through the provider answers 'voidOnly' at once, so a void does
    // not wait for a click.
    const choice = { afterClosed: () => of('voidOnly') } as never;
    vi.spyOn(TestBed.inject(DialogProvider), 'openDialog').mockReturnValue(choice);
    // Made by hand in an injection context, without rendering the page, so the steps call its
    // handlers directly.
    const payPage = TestBed.runInInjectionContext(() => new SalePayment());
    const fee = Object.assign(item('Ironing'), { CalculatecPricePercentage: 3 });
    method('Card').AutoAddItemSettings.ItemIds = [fee.ItemId];
    method('Loyalty points').LoyaltyPointClaimRatio = POINTS_PER_DOLLAR;
    // At 100 points to the dollar, 1,000,000 points are worth 10,000.00, as much as the store
    // credit. Both are large, so that random sales do not use them up.
    const before = { InStoreCredits: 10_000, TotalPoints: 1_000_000 };
    await backend.patch('Contacts', 'Alice Morgan', before);
    // Read before anything is sold and used for both goods in checkBooks, so these two have to
    // start with the same stock.
    const { Stock } = item('Cedar hanger');

    const paymentsOf = (sales: SavedTransaction[], by?: string) =>
      sales
        .flatMap(({ Payments }) => Payments)
        .filter(({ PaymentMethodId }) => !by || PaymentMethodId === method(by).PaymentMethodId);
    const sumPaid = (sales: SavedTransaction[], by?: string) =>
      roundToCents(sumOf(paymentsOf(sales, by), ({ Amount }) => Amount));
    // Reckons from all stored sales each time, not from the previous check, so a wrong booking
    // keeps showing. It returns the sales for callers that want to sum them.
    const checkBooks = async () => {
      const sales = await backend.sales<SavedTransaction>();
      // Holds for each sale by itself: a coat for 28.00 with 14.00 paid must have 14.00 due.
      for (const sale of sales)
        expect(roundToCents(sumPaid([sale]) + sale.Calc_TotalDue)).toBe(
          roundToCents(sale.Calc_TotalCalculatedIncludingTax),
        );
      // A payment of 12.50 with points takes 1,250 points off. Both sides are rounded because sums
      // of cents are not exact in floating point.
      expect(await backend.record('Contacts', 'Alice Morgan')).toMatchObject({
        InStoreCredits: roundToCents(before.InStoreCredits - sumPaid(sales, 'Store credit')),
        TotalPoints: Math.round(before.TotalPoints - POINTS_PER_DOLLAR * sumPaid(sales, 'Loyalty points')),
      });
      // What is reported as sold has left the shop, and has cost it something.
      const sold = await backend.call<{ ItemId: string; Quantity: number }[]>(
        'GET',
        'ItemsReport/TransactionsByItems?',
      );
      for (const name of ['Cedar hanger', 'Collar stays']) {
        // Goods that are missing from the report count as none sold, so their stock must be what
        // it was at the start.
        const units = sold.find(({ ItemId }) => ItemId === item(name).ItemId)?.Quantity ?? 0;
        expect(await backend.record('Items', name)).toMatchObject({ Stock: Number(Stock) - units });
      }
      const reports = 'MultiStoreReports/GetMonthlyTransactions?';
      const { list } = await backend.call<{ list: { Supply: number }[] }>('POST', reports, [backend.storeId]);
      const supply = sumOf(
        sold,
        ({ ItemId, Quantity }) => numeric(state.Store?.getItem(ItemId)?.SupplyPrice) * Quantity,
      );
      // The report's supply cost must equal quantity times supply price over the goods sold; it is
      // compared loosely since neither sum is rounded.
      expect(sumOf(list, ({ Supply }) => Supply)).toBeCloseTo(supply);
      return sales;
    };
    // Sums the lines with a negative quantity or amount, each with its share of what applies to
    // the whole sale. For a return the result is negative.
    const comingBack = () => {
      const lines = inHand().TransactionDetails.filter(({ Quantity, Amount }) => Quantity < 0 || Number(Amount) < 0);
      return roundToCents(sumOf(lines, (line) => lineTotalIncludingTax(line, spreadOf(inHand()))));
    };

    /** The saved order that is looked at. Without one, the cart is. */
    let order = '';
    // What the returned lines came to when the return was opened. Ringing up goods or paying
    // afterwards must not change it.
    let returned = 0;
    // Chooses the same customer again, since checkBooks charges all store credit and points to
    // her.
    const nextSale = async () => {
      order = '';
      await service.cancelTransaction(false);
      await counter.choose(await counter.contact('Alice Morgan'));
    };
    const inCart = async ({ act, goods, by, share, which }: Step) => {
      // Held on to, because nextSale replaces the sale in hand while the lines after it still need
      // this one.
      const sale = inHand();
      if (act === 'ring') await counter.ring(goods);
      if (act === 'take a payment off' && sale.Payments.length) {
        // "which" runs from 0 to 2 and wraps around: 2 with two payments takes the first.
        rules.removePayment(sale, sale.Payments[which % sale.Payments.length]);
        saveLocally(sale);
      }
      if (!sale.TransactionDetails.length) return;
      if (act === 'pay') {
        await counter.pressPay();
        const { amountPayingNow: amount } = payPage;
        amount.followDue();
        // With 28.00 due, 0.5 pays 14.00 and 1.5 pays 42.00. When nothing is due or money goes
        // back, the amount stays as it followed the due.
        if (share !== 1 && amount.due > 0) amount.value = roundToCents(amount.due * share);
        await payPage.paymentMethodClicked(method(by).PaymentMethodId);
      }
      if (act === 'leave' && !sale.returnedSale) await payPage.onAccountClicked();
      expect(roundToCents(sumOf(sale.Payments, ({ Amount }) => Amount) + sale.TotalDue)).toBe(
        roundToCents(sale.TotalCalculatedIncludingTax),
      );
      // Compared after each step in the return's cart, so a fee or a new line cannot quietly alter
      // what is refunded.
      if (sale.returnedSale) expect(comingBack()).toBe(returned);
      // A part payment leaves the sale open, and the next step goes on with it.
      if (!TestBed.inject(SaleSaver).isClosed(sale)) return;
      // Waits until this list is empty before the sale is let go and the customer's balances are
      // compared.
      await expect.poll(() => sale.RemovedInStoreCredits).toEqual([]);
      await nextSale();
      // Must come after nextSale, which clears it. A return is not kept as an order, so the next
      // step after one starts in the cart.
      if (!sale.returnedSale) order = sale.TransactionId;
      await checkBooks();
    };
    const onOrder = async ({ act }: Step) => {
      const sale = TestBed.inject(SavedTransactions).copyOf(await backend.record('Transactions', order));
      if (act === 'edit') await counter.open('Edit', order);
      else if (act === 'return' && sale.TotalDue <= 0 && sale.TotalPaid > 0) {
        await counter.openReturn(order);
        returned = comingBack();
        // A return opens with the whole order: 28.00 sold comes back as -28.00.
        expect(returned).toBe(-roundToCents(sale.TotalCalculatedIncludingTax));
      } else if (act === 'void') {
        // With 40.00 held in all and 12.00 of it in this order, 28.00 must be left after the void.
        const held = sumPaid(await checkBooks());
        await firstValueFrom(TestBed.inject(TransactionsListService).void(sale));
        expect(sumPaid(await checkBooks())).toBe(roundToCents(held - sale.TotalPaid));
        await nextSale();
      } else return;
      // Sends the next step to inCart, where the edited order, the return or the new sale is now
      // in hand.
      order = '';
    };

    await fc.assert(
      fc.asyncProperty(
        anyPricedGoods,
        fc.array(anyStep, { minLength: 5, maxLength: 20 }),
        fc.constantFrom(...TERMS),
        async (first, steps, terms) => {
          const customer = await counter.customer(terms);
          await counter.begin();
          order = '';
          await counter.choose(customer);
          await counter.ring(first);
          // "order" is read anew for each step, because the step before may have closed a sale or
          // opened one.
          for (const step of steps) await (order ? onOrder(step) : inCart(step));
        },
      ),
      { ...RUNS, examples: [['hanger', EXCHANGE_BY_CARD, 'nothing']] },
    );
  },
  TIMEOUT_MS,
);
