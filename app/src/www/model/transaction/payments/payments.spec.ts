/*
 * Pins down what taking, moving and voiding payments does to a sale: the amounts and the change,
 * the category and tax shares, and the point and store-credit rows. Most tests build a sale in a
 * freshly opened shop, let addPayment work on it and then read the sale's own lists; the points
 * table calls loyaltyEntries directly. Payments and rows given with an id stand for saved ones,
 * while those that addPayment makes are unsaved, and much of what is expected turns on that
 * difference.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { CUSTOMER, GST, line, openShop, type Shop, STATE_TAX } from '../testing/shop';
import { TransactionStatusCode as Status } from '../transaction-status';
import { loyaltyEntries } from './loyalty';

const IN_MEMORY = { persist: false };
let shop: Shop;
// Opened anew for each test because tests alter it, as the one that puts a Processor on
// shop.credit does.
beforeEach(() => {
  shop = openShop();
});

describe('a payment', () => {
  // Money beyond what is due becomes change: 50 on 45.5 is recorded as 45.5 with 4.5 back. 20.005
  // is rounded to 20.01, which leaves 25.49. Tendering nothing adds no payment, yet still counts
  // as accepted.
  it.each([
    { total: 45.5, tendered: 50, paid: [45.5], change: 4.5, due: 0 },
    { total: 45.5, tendered: 20.005, paid: [20.01], change: 0, due: 25.49 },
    { total: 45.5, tendered: 0, paid: [], change: 0, due: 45.5 },
    { total: -20, tendered: -20, paid: [-20], change: 0, due: 0 },
    { total: -20, tendered: -5, paid: [-5], change: 0, due: -15 },
  ])('of $tendered on $total leaves $due due and $change change', ({ total, tendered, paid, change, due }) => {
    const sale = shop.sale([line(total)]);
    expect(sale.addPayment(tendered, shop.cash, IN_MEMORY)).toBe(true);
    expect(sale.Payments.map(({ Amount }) => Amount)).toEqual(paid);
    expect(sale).toMatchObject({ totalChangeDue: change, TotalDue: due });
  });

  // The first line contains its tax, 10 of the 110. The second has 10 % put on top, so it comes to
  // 330 and the sale to 440.
  const mixed = [
    line(110, { CategoryId: 'alter', TransactionDetailTaxes: [GST] }),
    line(300, { CategoryId: 'clean', TransactionDetailTaxes: [STATE_TAX] }),
  ];
  // Of the old 110, the categories get 110 × 110/440 = 27.5 and 110 × 330/440 = 82.5. At -100 %
  // the total is 0 and gives no proportions, so the categories share equally and each tax is taken
  // out of the payment by its rate: 110 × 10/110 = 10.
  it.each([
    { discount: 0, categories: [27.5, 82.5], taxes: [2.5, 7.5] },
    { discount: -100, categories: [55, 55], taxes: [10, 10] },
  ])('splits earlier payments anew at $discount %', ({ discount, categories, taxes }) => {
    const Payments = [{ Id: 4, PaymentId: 'old', Amount: 110 }];
    const sale = shop.sale(mixed, { Payments, SurchargeDiscountPercentage: discount });
    sale.addPayment(-10, shop.cash, IN_MEMORY);

    // Shares are not rounded, so they are compared with a tolerance for floating-point error.
    const shares = (amounts: number[]) => amounts.map((amount) => ({ Amount: expect.closeTo(amount, 9) as number }));
    expect(sale.Payments).toMatchObject([
      { Id: 4, PaymentId: undefined, PaymentCategories: shares(categories), PaymentTaxes: shares(taxes) },
      { Id: 0, Amount: -10, ReceivedByUserId: 'sam', RegisterId: null },
    ]);
  });
});

describe('points', () => {
  const collect = (LoyaltyPointCollectionRatio: number) => ({ LoyaltyPointCollectionRatio });
  const claim = (LoyaltyPointClaimRatio: number) => ({ LoyaltyPointClaimRatio });
  const referred = { Customer: CUSTOMER, ReferrerContactId: 'bo' };
  const referrerAsCustomer = { Customer: { ...CUSTOMER, ContactType: 20 } };

  // Fractions of a point are cut off toward zero, so 19.99 earns 19 and -19.99 takes back the same
  // 19. With 20 in the list the referrer 'bo' goes before the customer 'al'. A customer who is of
  // type 20 can spend points but collects none, which leaves just 'al -50'. Without a customer or
  // referrer there is nobody to book to.
  it.each([
    [referred, collect(1), [0], 19.99, ['al 19']],
    [referred, collect(100), [0], 1.15, ['al 115']],
    [referred, claim(100), [0], 1.15, ['al -115']],
    [referred, claim(1), [0], 2.5, ['al -2']],
    [referred, claim(10), [0], -5, ['al 50']],
    [referred, collect(1), [0], -19.99, ['al -19']],
    [referred, claim(1), [0], -2.5, ['al 2']],
    [referred, { ...collect(1), ...claim(10) }, [0, 20], 5, ['bo 5', 'bo -50']],
    [referred, collect(1), [10], 5, []],
    [referrerAsCustomer, { ...collect(1), ...claim(10) }, [20], 5, ['al -50']],
    [{}, collect(1), [0], 5, []],
  ])('case %#', (sale, terms, LoyaltyContactTypesList, amount, expected) => {
    const entries = loyaltyEntries(sale, { ...terms, LoyaltyContactTypesList }, amount);
    expect(entries.map(({ ContactId, Points }) => `${ContactId} ${Points}`)).toEqual(expected);
  });

  it('are dropped with an unsaved payment and booked back for a saved one', () => {
    const sale = shop.sale([line(50)], {
      Customer: CUSTOMER,
      Payments: [{ Id: 4, Amount: 20, PaymentMethodId: 'points' }],
    });
    sale.addPayment(30, shop.points, IN_MEMORY);
    expect(sale.LoyaltyPoints).toMatchObject([{ Points: 30, Notes: 'Points collected', CompanyId: 'company' }]);

    // The saved payment of 20 adds a row of -20, since its points are already booked. The unsaved
    // one of 30 simply loses its row.
    for (const payment of sale.Payments) sale.removeLoyaltyPointsFor(payment);
    expect(sale.LoyaltyPoints).toMatchObject([{ ContactId: 'al', Points: -20, Notes: 'Returned payment' }]);
  });
});

describe('the points of a sale that is given to another customer', () => {
  // The saved 20 needs a pair of rows, -20 for 'al' and 20 for the new customer, while the unsaved
  // 30 just changes hands. Going on to 'cy' cancels the rows of 'bo', and going back to 'al'
  // cancels the pair as well, so 'al 30' is what remains.
  it.each([
    [['bo'], ['al -20', 'bo 20', 'bo 30']],
    [
      ['bo', 'cy'],
      ['al -20', 'cy 20', 'cy 30'],
    ],
    [['bo', 'al'], ['al 30']],
  ])('%j follow it, saved or not', (customers, expected) => {
    const Payments = [{ Id: 4, Amount: 20, PaymentMethodId: 'points' }];
    const sale = shop.sale([line(50)], { Customer: CUSTOMER, Payments });
    sale.addPayment(30, shop.points, IN_MEMORY);
    for (const ContactId of customers) {
      // Read before the new customer is set, because movePointsFrom has to be told who held the
      // points until now.
      const { Customer } = sale;
      sale.Customer = Object.assign(shop.factory.createContact(), CUSTOMER, { ContactId });
      sale.movePointsFrom({ Customer });
    }
    expect(sale.LoyaltyPoints.map(({ ContactId, Points }) => `${ContactId} ${Points}`).sort()).toEqual(expected);
  });
});

it.each([
  ['a new sale', 0, [20, -20], false],
  ['a new sale', 0, [20, -15], true],
  // The second has paid for what was taken in exchange.
  ['a return', 0, [-20, 20], true],
  // The refund may have gone against a payment that is stored.
  ['a stored sale', 7, [20, -20], true],
])('on %s (%i), cards that have moved %j are still to be recorded: %s', (_, Id, amounts, isUnsaved) => {
  const Payments = amounts.map((Amount) => ({ PaymentMethodId: 'card', ProcessorRef: 'charge', Amount }));
  expect(shop.sale([line(50)], { Id, Payments }).HasUnsavedCardPayment).toBe(isUnsaved);
});

describe('store credit', () => {
  it('is no card payment, though its method was once for cards, and what it charged then still is', () => {
    const sale = shop.sale([line(50)], { Customer: CUSTOMER });
    shop.credit.Processor = '{}';
    sale.addPayment(10, shop.credit, IN_MEMORY);
    expect(sale.HasUnsavedCardPayment).toBe(false);
    // A ProcessorRef makes a payment a charge whatever its method is used for now.
    sale.Payments[0].ProcessorRef = 'charge';
    expect(sale.HasUnsavedCardPayment).toBe(true);
  });

  it('needs a customer', () => {
    const sale = shop.sale([line(50)]);
    expect(sale.addPayment(50, shop.credit, IN_MEMORY)).toBe(false);
    // The refusal comes before the sale is touched, so neither a payment nor a credit row is left
    // behind.
    expect(sale).toMatchObject({ Payments: [], InStoreCredits: [] });
  });

  it('takes a part refund as no more than was refunded', () => {
    const sale = shop.sale([line(-20)], { Customer: CUSTOMER });
    sale.addPayment(-5, shop.credit, IN_MEMORY);
    // Were the 15 still owed treated as change, the payment would become -20 and the customer
    // would be credited 20 instead of 5.
    expect(sale.InStoreCredits).toMatchObject([{ Amount: 5, Notes: 'Refund to store credit', AddedByUserId: 'sam' }]);
  });

  it('loses the row of a removed payment, and rows that pair with none', () => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => undefined);
    const sale = shop.sale([line(50)], {
      Customer: CUSTOMER,
      InStoreCredits: [{ InStoreCreditId: 'saved', Amount: -1 }],
    });
    for (const amount of [10, 20]) sale.addPayment(amount, shop.credit, IN_MEMORY);
    expect(sale.TotalInStoreCreditSpent).toBe(30);

    // The credit row goes first, while the payment is still in the list, because its position
    // there tells which row is its own.
    sale.removeInStoreCreditFor(sale.Payments[0]);
    sale.Payments.shift();
    expect(sale.InStoreCredits.map(({ Amount }) => Amount)).toEqual([-1, -20]);

    // A blank extra row makes two rows for one payment. Pairing by position is then impossible, so
    // the count decides: no other payment remains, and both unsaved rows go. The saved row of -1
    // stays.
    sale.InStoreCredits.push(shop.factory.createInStoreCredit());
    sale.removeInStoreCreditFor(sale.Payments[0]);
    expect(sale.InStoreCredits.map(({ Amount }) => Amount)).toEqual([-1]);
    expect(warn).toHaveBeenCalledWith(
      expect.stringContaining('(2) do not pair with the unsaved store-credit payments (1)'),
    );
  });
});

describe('a void', () => {
  // Paid in full, 20 from credit and 15 through points, which leaves one credit row of -20 and one
  // point row of 15 to be undone.
  function paidSale() {
    const sale = shop.sale([line(35, { TransactionDetailTaxes: [GST] })], { Customer: CUSTOMER });
    sale.addPayment(20, shop.credit, IN_MEMORY);
    sale.addPayment(15, shop.points, IN_MEMORY);
    return sale;
  }

  it('takes back payments, credit and points', () => {
    const sale = paidSale();
    // The 35 contains 35 × 10/110 = 3.18182 of tax, and 20/35 of that is the 1.81818 taken back
    // with the first payment.
    expect(sale.getVoidedTransaction(Status.VOIDED, sale)).toMatchObject({
      Payments: [{ Amount: -20, PaymentTaxes: [{ Amount: expect.closeTo(-1.81818, 4) as number }] }, { Amount: -15 }],
      InStoreCredits: [{ ContactId: 'al', Amount: 20, Notes: 'Void compensation' }],
      LoyaltyPoints: [{ ContactId: 'al', Points: -15, Notes: 'Void compensation' }],
      TransactionStatuses: [{ Status: Status.VOIDED }],
    });
  });

  it('leaves the ledgers alone when the customer was changed', () => {
    const sale = paidSale();
    // Only the id changes here. The Customer object is still 'al', and this mismatch is what stops
    // the compensation.
    sale.CustomerId = 'bo';
    expect(sale.getVoidedTransaction(Status.VOIDED, sale)).toMatchObject({ InStoreCredits: [], LoyaltyPoints: [] });
  });

  it('of a parked sale is the sale itself, emptied', () => {
    const sale = paidSale();
    sale.addStatus(Status.PARKED);
    // A parked sale gets no counter-transaction: the same object comes back, with its payments and
    // ledger rows gone.
    expect(sale.getVoidedTransaction(Status.PARKED)).toBe(sale);
    expect(sale).toMatchObject({
      IsParked: false,
      IsVoided: true,
      Payments: [],
      InStoreCredits: [],
      LoyaltyPoints: [],
    });
  });
});
