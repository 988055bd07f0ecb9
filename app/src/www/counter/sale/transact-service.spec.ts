/*
 * Runs the sale's service against a test back-end and checks what ends up in the cart, in the
 * stored records and in the messages to the cashier. Each test opens a counter of its own,
 * directly or through `schedule`, changes the demo records it needs and then calls the service as
 * the pages would. Customer details arrive after `selectContact` has returned, so tests wait for
 * `customerDiscountUsage` or for a timer before they judge prices and taxes. Expected amounts
 * follow from the demo prices, such as 12 for trousers and 28 for a coat.
 */
import { TestBed } from '@angular/core/testing';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { TransactionType } from '@core/state/transaction-type';
import { SyncStatus } from '@core/storage/sync-status';
import { dayjs } from '@core/utilities/dates';
import { newGuid } from '@core/utilities/guid';
import { ContactType } from '@model/contact/contact-type';
import { filled } from '@model/entity';
import { keepAgreedPrices } from '@model/transaction/agreed-prices';
import { sumOf } from '@model/transaction/line-amounts';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { CartOpener } from '@www/counter/saved-transaction/cart/cart-opener';
import { describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { CustomerDialogs } from './customer/customer-dialogs';
import { openCounter } from './testing/counter';

describe('the customer', () => {
  // The cashier is asked only when the customer and the group name different price books, and the
  // mocked yes then picks the group's. With a single candidate that one is used without a
  // question.
  it.each([
    { own: 'Corporate', group: 'Hospitality', expected: 'Hospitality', asks: 1 },
    { own: 'Corporate', group: '', expected: 'Corporate', asks: 0 },
    { own: '', group: 'Hospitality', expected: 'Hospitality', asks: 0 },
  ])('with "$own" in a group with "$group" buys at $expected', async ({ own, group, expected, asks }) => {
    const { state, sale, service, contact, priceBook, question } = await openCounter();
    // A falsy name is passed on as it is, since looking it up would throw.
    const prefers = (book: string) => ({
      Preferences: JSON.stringify([
        { StoreId: state.Store?.StoreId, PriceBookId: book && priceBook(book).PriceBookId },
      ]),
    });
    state.contactGroups = [filled(await contact('Seaview Hotel'), prefers(group))];
    sale.CustomerGroupContactId = 'a linked group, which the own one outranks';

    service.selectContact(filled(await contact('Daniel Okafor'), prefers(own)));
    // The terms are applied once before the customer's details are in and once after. The count of
    // questions shows that the second round does not ask again.
    service.applyPreferenceForCurrentTransaction();
    await expect.poll(() => state.customerDiscountUsage).toBeDefined();
    service.applyPreferenceForCurrentTransaction();
    expect(service.selectedPriceBook()?.Name).toBe(expected);
    expect(question).toHaveBeenCalledTimes(asks);
  });

  // A new sale takes the customer's terms: 12 less 25% is 9, and the tax goes. A locked invoice
  // and a refund keep the price and the tax that were agreed.
  it.each([
    { kind: 'a new sale', total: 9, taxes: 0 },
    { kind: 'a locked invoice', total: 12, taxes: 1 },
    { kind: 'a refund', total: 12, taxes: 1 },
  ])('with a label and no taxes makes $kind cost $total', async ({ kind, total, taxes }) => {
    const { state, sale, service, contact, label, add } = await openCounter();
    // The line is made locked or saved before the customer is chosen, because choosing the
    // customer is what reprices it.
    const line = add('Trousers', { isEditable: kind !== 'a locked invoice', Id: kind === 'a refund' ? 7 : 0 });
    if (kind === 'a refund') sale.returnedSale = { transactionId: 'original', number: '1' };
    const alice = await contact('Alice Morgan');
    alice.ContactPreferences.SurchargeDiscountId = label('Staff 25%').SurchargeDiscountLabelId;
    alice.ContactPreferences.UseTransactionTaxes = false;

    service.selectContact(alice);
    await expect.poll(() => state.customerDiscountUsage).toBeDefined();
    expect([sale.TotalDue, line.TransactionDetailTaxes.length]).toEqual([total, taxes]);
  });

  // The two expected values are the tax rates on the shirt and on the tie, in that order. The
  // steps change customers before and after the goods are added, and the outcome must depend on
  // the last customer and not on the path. For example, goods, exempt, ordinary ends at 10 again,
  // so the shirt's own tax has to come back after it was taken off.
  it.each([
    { steps: ['exempt', 'goods'], taxes: ['', ''] },
    { steps: ['goods', 'exempt'], taxes: ['', ''] },
    { steps: ['goods', 'exempt', 'ordinary'], taxes: ['10', ''] },
    { steps: ['goods', 'exempt', 'nobody'], taxes: ['10', ''] },
    { steps: ['goods', 'exempt under a price book'], taxes: ['', ''] },
    { steps: ['taxed at 5%', 'goods'], taxes: ['5', ''] },
    { steps: ['goods', 'taxed at 5%'], taxes: ['5', ''] },
    { steps: ['exempt', 'goods', 'taxed at 5%', 'ordinary'], taxes: ['10', ''] },
  ] as const)('of $steps pays $taxes percent of tax on taxed and untaxed goods', async ({ steps, taxes }) => {
    const { state, factory, sale, service, contact, priceBook, item, add } = await openCounter();
    state.Store?.Taxes.push(filled(factory.createTax(), { TaxId: 'low', Name: 'Low', Rate: 5, IsInclusive: true }));
    // The tie has no tax of its own, so it must stay without one even for the customer who is
    // taxed at 5%.
    item('Tie').ItemTaxes = [];
    const { PriceBookId } = priceBook('Corporate');
    const prefers = (terms: object) => ({ Preferences: JSON.stringify([{ StoreId: state.Store?.StoreId, ...terms }]) });
    // With `UseTransactionTaxes` off, the list replaces the item's own tax: an empty list leaves
    // none, and a list with `low` charges 5%.
    const exempt = { UseTransactionTaxes: false, Taxes: [] };
    state.contactGroups = [
      filled(factory.createContact(), { ContactId: 'exempt', ...prefers(exempt) }),
      filled(factory.createContact(), { ContactId: 'with a price book', ...prefers({ ...exempt, PriceBookId }) }),
    ];
    const customer = await contact('Daniel Okafor');
    // The customer taxed at 5% belongs to a group that is exempt, which shows that the customer's
    // own terms outrank those of the group.
    const kinds = {
      exempt: { ContactGroupId: 'exempt' },
      'exempt under a price book': { ContactGroupId: 'with a price book' },
      ordinary: { ContactGroupId: null },
      'taxed at 5%': { ContactGroupId: 'with a price book', ...prefers({ ...exempt, Taxes: ['low'] }) },
    };

    for (const step of steps) {
      if (step === 'goods') for (const name of ['Shirt', 'Tie']) add(name);
      else if (step === 'nobody') service.removeCustomer();
      else service.selectContact(filled(factory.createContact(), { ...customer, ...kinds[step] }));
      // A timer fires after the promise callbacks that are already waiting, so the effects of one
      // step are in place before the next begins.
      await new Promise((resolve) => setTimeout(resolve));
    }
    expect(sale.TransactionDetails.map((line) => line.TransactionDetailTaxes.map(({ Rate }) => Rate).join())).toEqual(
      taxes,
    );
  });

  // An entry of 0 does not make the item free: the percentage still counts, and a tenth of the 13
  // for two shirts is 1.3. An entry of 4 replaces the calculation.
  it.each([
    { entry: 0, expected: 1.3 },
    { entry: 4, expected: 4 },
  ])(
    'under a price book with $entry for an item that costs a tenth of the total pays $expected',
    async ({ entry, expected }) => {
      const { service, priceBook, item, add } = await openCounter();
      const fee = Object.assign(item('Tie'), { CalculatecPricePercentage: 10, RetailPrice: 0 });
      const book = priceBook('Corporate');
      book.PriceBookItems = [{ ItemId: fee.ItemId, Price: entry }];
      service.selectedPriceBook.set(book);
      add('Shirt', { Quantity: 2 });
      const line = fee.makeTransactionDetail();
      service.priceLine(line);
      expect(line).toMatchObject({ Price: expected, OriginalPrice: expected });
    },
  );

  // The first late welcome fills the empty place. After `removeCustomer` the place is empty on
  // purpose, so the same call must leave it so.
  it('whom the register gives to each sale comes late into the cart, but not once they were sent away', async () => {
    const { sale, service, contact } = await openCounter();
    const usual = await contact('Daniel Okafor');
    service.welcomeUsual(usual, { isLate: true });
    expect(sale.Customer?.DisplayName).toBe('Daniel Okafor');
    service.removeCustomer();
    service.welcomeUsual(usual, { isLate: true });
    expect(sale.Customer).toBeNull();
  });

  it('who has been made exempt since pays no tax on a repeated order', async () => {
    const { state, factory, service, backend } = await openCounter();
    const order = await backend.addOrder({ customer: 'Alice Morgan', lines: [{ item: 'Trousers' }] });
    const Preferences = JSON.stringify([{ StoreId: state.Store?.StoreId, UseTransactionTaxes: false, Taxes: [] }]);
    // The exemption is stored after the order, so the copy can be free of tax only if it takes the
    // customer's present terms and not those saved with the order.
    await backend.patch('Contacts', 'Alice Morgan', { Preferences });
    await TestBed.inject(CartOpener).duplicate(filled(factory.createTransaction(), order));
    service.applyPreferenceForCurrentTransaction();
    await expect.poll(() => state.currentTransaction?.TransactionDetails[0].TransactionDetailTaxes).toEqual([]);
  });

  // A coat costs 28, so 25% off makes 21 and 10% off makes 25.2. A line at 14 is below both and
  // stays there, because a discount may lower a price but never raise it.
  it('with 10% off each item pays no more for what is cheaper already, and a smaller discount or none after another customer', async () => {
    const { sale, service, contact, label, add } = await openCounter();
    const choose = async (name?: string) => {
      const alice = await contact('Alice Morgan');
      if (name) alice.ContactPreferences.SurchargeDiscountId = label(name).SurchargeDiscountLabelId;
      service.selectContact(alice);
      await new Promise((resolve) => setTimeout(resolve));
    };
    // The first coat stands for one whose price a bundle has already lowered. The second has its
    // full price.
    const [ofBundle, coat] = [add('Coat', { Price: 14 }), add('Coat')];
    await choose('Staff 25%');
    // This line joins after the discount was chosen and is priced by itself, and it has to end
    // like the one that was there before.
    const added = add('Coat', { Price: 14 });
    service.priceLine(added);
    expect([ofBundle, coat, added].map(({ Price }) => Price)).toEqual([14, 21, 14]);
    await choose('Seniors 10%');
    expect([ofBundle, coat, added].map(({ Price }) => Price)).toEqual([14, 25.2, 14]);
    await choose();
    expect([ofBundle, coat, added].map(({ Price }) => Price)).toEqual([14, 28, 14]);

    // What was saved with the discount, and is opened again, keeps it.
    await choose('Seniors 10%');
    sale.addStatus(Status.ONACCOUNT);
    // An id marks the line as saved, and `keepAgreedPrices` then makes 25.2 its agreed price. A
    // bigger discount may still go below that, to 21, but without any discount the line returns to
    // 25.2 and not to 28.
    coat.Id = 7;
    keepAgreedPrices(sale);
    await choose('Staff 25%');
    expect(coat.Price).toBe(21);
    await choose();
    expect(coat.Price).toBe(25.2);
  });

  it('is not replaced by a late answer about an earlier one, and gives a delivery its address', async () => {
    const { backend, state, sale, service, contact } = await openCounter();
    const [ben, alice] = [await contact('Ben Carter'), await contact('Alice Morgan')];
    sale.TransactionType = TransactionType.DropDelivery;
    // The answer about the first customer is held back until the details of the second have
    // arrived, so the replies come in the wrong order.
    await backend.hold({ path: `contacts/GetContactDetailsById/${ben.ContactId}` });
    service.selectContact(ben);
    service.selectContact(alice);
    await expect.poll(() => state.customerDiscountUsage?.contactId).toBe(alice.ContactId);
    await backend.release();
    await backend.calls();

    expect(sale.Customer?.DisplayName).toBe('Alice Morgan');
    expect(sale.DeliveryAddress).toContain('12 Wattle Street');
    // A drop delivery has no pickup, so only the delivery address is filled in.
    expect(sale.PickupAddress).toBeUndefined();
  });

  it('gives a pickup their address, also when they are found on the pay page', async () => {
    const { sale, service, contact } = await openCounter();
    sale.TransactionType = TransactionType.PickupDelivery;
    // The search dialog is replaced by its result, so `addCustomer` runs through without a click.
    vi.spyOn(TestBed.inject(CustomerDialogs), 'find').mockResolvedValue(await contact('Alice Morgan'));
    await service.addCustomer();
    // This type of sale is both fetched and brought back, so both addresses come from the
    // customer.
    expect([sale.PickupAddress, sale.DeliveryAddress]).toEqual(
      Array(2).fill(expect.stringContaining('12 Wattle Street')),
    );
  });

  it.each(['none yet', 'trousers'])(
    'for whom a sale was begun elsewhere brings 25% off the sale to %s',
    async (goods) => {
      const { sale, service, contact, label, add } = await openCounter();
      if (goods !== 'none yet') add('Trousers');
      // The customer is put on the sale directly, without `selectContact`, as when the cart was
      // filled elsewhere. The discount of 25% on the whole sale must turn 12 into 9 whether the
      // trousers come before or after it.
      sale.Customer = await contact('Alice Morgan');
      sale.Customer.ContactPreferences.EntireTransactionSurchargeDiscountId =
        label('Staff 25%').SurchargeDiscountLabelId;
      service.applyPreferenceForCurrentTransaction();
      await new Promise((resolve) => setTimeout(resolve));
      if (goods === 'none yet') add('Trousers');
      expect(sale.TotalDue).toBe(9);
    },
  );

  it('who is given a saved order gets the points that it has earned', async () => {
    const { backend, sale, service, contact, add, method } = await openCounter();
    add('Trousers');
    service.selectContact(await contact('Ben Carter'));
    sale.addPayment(12, method('Member card'), { persist: false });
    // The stored result is taken over into the sale, so that the second submit concerns the same
    // order and not a new one.
    sale.updateFrom(await sale.submit());
    const ofBoth = async () =>
      Promise.all(
        ['Ben Carter', 'Alice Morgan'].map(async (name) => {
          const { LoyaltyPoints } = await backend.ledgers(name);
          return sumOf(LoyaltyPoints, ({ Points }) => Number(Points));
        }),
      );
    // Balances are compared with those before the change, so the points that the demo customers
    // already have do not matter. The 12 points move from one customer to the other and are not
    // given twice.
    const [ben, alice] = await ofBoth();

    service.selectContact(await contact('Alice Morgan'));
    await sale.submit();
    expect(await ofBoth()).toEqual([ben - 12, alice + 12]);
  });

  it('keeps credit that the back-end has yet to hear of', async () => {
    const { state, sale, service, contact } = await openCounter();
    const ben = Object.assign(await contact('Ben Carter'), { InStoreCredits: 45 });
    // The customer has 25 in the demo store, and this credit of 20 waits on the device to be sent,
    // which makes 45. Fresh details from the back-end know nothing of the 20 and must not set the
    // balance back.
    const credit = { InStoreCreditId: newGuid(), ContactId: ben.ContactId, Amount: 20, SyncStatus: SyncStatus.Sync };
    await TestBed.inject(IndexedDbProvider).insertIntoOrUpdateDB('InStoreCredits', credit);
    service.selectContact(ben);
    await expect.poll(() => state.customerDiscountUsage).toBeDefined();
    expect(sale.Customer?.InStoreCredits).toBe(45);
  });
});

// The back-end refuses the first attempt with status 200 and an error in the body, so success
// cannot be told from the status alone. The sale then stays in hand without the parked status and
// can be tried again.
it('takes the parked status off after a failed park, and ends the edit after a good one', async () => {
  const { backend, state, factory, sale, service, add } = await openCounter();
  add('Shirt');
  const returnOrRefundingTransaction = factory.createTransaction();
  state.putInHand({ currentTransaction: sale, editAction: 'Edit', returnOrRefundingTransaction });
  await backend.fail({ path: 'Transactions', status: 200, body: { Error: 'No room' }, times: 1 });
  await service.parkTransaction(false);
  expect(state.currentTransaction).toBe(sale);
  expect(sale.TransactionStatuses).toEqual([]);

  // Parking twice at the same time stands for a double press. `toMatchObject` also compares the
  // length of arrays, so the single element shows that one sale was stored.
  await Promise.all([service.parkTransaction(false), service.parkTransaction(false)]);
  expect(await backend.sales()).toMatchObject([{ TransactionStatuses: [{ Status: 10 }] }]);
  expect(state.currentTransaction?.TransactionDetails).toEqual([]);
  expect([state.editAction, state.returnOrRefundingTransaction, state.IsBusy]).toEqual([undefined, undefined, false]);
});

it('neither discards nor schedules a sale whose card has been charged, and schedules no return', async () => {
  const { state, sale, service, method, contact, add, toast } = await openCounter();
  sale.Customer = await contact('Alice Morgan');
  add('Shirt');
  // The `StripeUserId` makes this a payment that was really charged to a card, which is why the
  // sale may not be discarded.
  sale.addPayment(5, Object.assign(method('Card'), { StripeUserId: 'acct' }), { persist: false });

  expect(service.discardTransaction()).toBe(false);
  await service.createSubscription(true);
  expect(toast).toHaveBeenLastCalledWith('Remove the payment(s) before creating a recurring transaction.');
  // The payment is still on the sale, yet the message changes, because the check for a return
  // comes before the one for payments.
  sale.returnedSale = { transactionId: 'sold', number: '1' };
  await service.createSubscription(true);
  expect(toast).toHaveBeenLastCalledWith('A return cannot be repeated. Pay it out, or cancel it.');
  expect(state.currentTransaction).toBe(sale);
});

it('accepts only a plain amount of credit, and takes a refused one back', async () => {
  const { backend, sale, service, contact, toastError } = await openCounter();
  sale.Customer = await contact('Ben Carter');
  await backend.fail({ path: 'InStoreCredits', status: 200, body: { Error: 'Refused' } });
  // The refusal is expected to be logged once, and this keeps that one entry out of the test
  // output.
  vi.spyOn(console, 'error').mockReturnValueOnce();
  // It is not awaited here, because it finishes only after the dialog has been filled in and
  // applied below.
  const adding = service.addInStoreCredit();
  const apply = page.getByRole('button', { name: 'Apply credit' });
  await page.getByRole('combobox', { name: 'Reason' }).click();
  await page.getByRole('option', { name: 'Goodwill' }).click();
  // An exponent, a zero amount, a third decimal and a negative amount each keep the button
  // disabled.
  for (const text of ['1e5', '0.00', '1.234', '-5']) {
    await page.getByLabelText('Credit amount').fill(text);
    await expect.element(apply).toBeDisabled();
  }
  await page.getByLabelText('Credit amount').fill('12.5');
  await apply.click();
  await adding;

  // The 12.5 is taken back after the refusal, so the balance is again the 25 that it started with.
  expect(sale.Customer.InStoreCredits).toBe(25);
  expect(toastError).toHaveBeenCalledWith('In-store credit was not added. Please try again.');
});

it('an order stays what it is, and whose it is, for whoever may only take payments for it', async () => {
  const { state, sale, service, contact, add, toastError } = await openCounter();
  const [alice, ben, hotel] = [
    await contact('Alice Morgan'),
    await contact('Ben Carter'),
    await contact('Seaview Hotel'),
  ];
  // The role may not edit saved orders, and the locked line below makes the sale count as one.
  Object.assign(state.currentStoreUser?.Role ?? {}, { canEditTransaction: false });
  add('Coat', { isEditable: false });
  // The customer that it lacks can be added, and corrected.
  service.selectContact(ben);
  service.selectContact(alice);
  expect([sale.Customer, toastError.mock.calls]).toEqual([alice, []]);

  // Unlike the sale above, this one has its customer and referrer when it is put in hand, so there
  // is no gap left to fill.
  const saved = Object.assign(sale.remade(sale), { Customer: alice, ReferrerContactId: 'school' });
  saved.TransactionDetails[0].isEditable = false;
  state.putInHand({ currentTransaction: saved });
  // Each of the six calls from here on tries to change the customer, group, referrer or type, and
  // each must be refused with one message. That gives the six errors expected below, as there were
  // none before.
  service.selectContact(ben);
  service.removeCustomer();
  service.foundBySearchableId(hotel);
  service.foundBySearchableId(Object.assign(ben, { ContactType: ContactType.Referrer }));
  service.removeReferrer();
  service.setTransactionType(TransactionType.Quote);
  expect(saved).toMatchObject({
    TransactionType: TransactionType.Invoice,
    Customer: alice,
    ReferrerContactId: 'school',
  });
  expect(saved.CustomerGroupContactId || null).toBeNull();
  expect(toastError).toHaveBeenCalledTimes(6);
});

describe('a schedule', () => {
  interface Options {
    isRecurring: boolean;
    isOnline?: boolean;
    fields?: Partial<Transaction>;
    isDone?: boolean;
  }

  // Fills in the schedule dialog like a cashier and returns the counter once `createSubscription`
  // has finished. The sale's fields are set before the customer and the goods are added.
  async function schedule({ isRecurring, isOnline = true, fields, isDone }: Options) {
    const counter = await openCounter();
    Object.assign(counter.state.currentRegister?.OutsourcingSettings ?? {}, { DefaultStoreId: 'plant' });
    Object.assign(counter.sale, fields);
    counter.sale.Customer = await counter.contact('Alice Morgan');
    // Without a payment method for online sales, a subscription would be refused before the dialog
    // opens.
    counter.method('Card').EcommerceRegisterId = 'web shop';
    counter.add('Shirt');
    if (isDone) counter.sale.markProcessed(100);
    // The promise stays open while the dialog is shown, so it is awaited only after Done is
    // pressed.
    const creating = counter.service.createSubscription(isRecurring);
    await page.getByLabelText(/ name/).fill('Weekly shirts');
    await page.getByLabelText('Interval days').fill('7');
    // A schedule counts either in days or in months, so filling in the days has to lock the
    // months.
    await expect.element(page.getByLabelText('Interval months')).toBeDisabled();
    // The connection is cut just before Done, because the dialog is loaded on demand and has to be
    // there already.
    TestBed.inject(ConnectionStatusProvider).IsOnline = isOnline;
    await page.getByRole('button', { name: 'Done' }).click();
    await creating;
    // It comes after a moment, when the test may be over.
    if (isOnline) {
      await expect.poll(() => counter.toast).toHaveBeenCalledWith(expect.stringMatching(/created successfully$/));
    }
    return counter;
  }

  // A recurring transaction stores the schedule alone, and its orders come later. A subscription
  // also submits its first order at once, on account.
  it.each([
    { isRecurring: true, sales: 0 },
    { isRecurring: false, sales: 1 },
  ])('that is recurring ($isRecurring) is stored with $sales transactions', async ({ isRecurring, sales }) => {
    const { backend, state, sale } = await schedule({ isRecurring });
    const TransactionCopy = expect.stringMatching(/"OutsourcedStoreId":"plant".*Shirt/) as string;
    expect(await backend.records('Subscribers')).toMatchObject([{ Name: 'Weekly shirts', Days: 7, TransactionCopy }]);
    const first = { SubscriberId: sale.SubscriberId, OutsourcedStoreId: 'plant' };
    // With no sales expected the filled array is empty, so it also proves that nothing was stored.
    expect(await backend.sales()).toMatchObject(Array(sales).fill(first));
    expect(state.currentTransaction).not.toBe(sale);
    // The schedule can be deleted as long as no sale belongs to it.
    expect(await backend.call('DELETE', `Subscribers/${sale.SubscriberId}`)).toBe(!sales);
  });

  // The original order is finished, with its work marked as 100% processed. With an interval of 7
  // days, 8 days bring two orders, one at the start and one on day 7, and both must begin without
  // any work done.
  it.each([true, false])('leaves the work of a finished order to be done anew (recurring: %s)', async (isRecurring) => {
    const { backend } = await schedule({ isRecurring, fields: { Id: 1 }, isDone: true });
    await backend.advance(8);
    const sales = await backend.sales<Transaction>();
    expect(sales.flatMap((sale) => sale.TransactionDetails.map(({ Processes }) => Processes))).toEqual([[], []]);
    expect(sales).toMatchObject(Array(2).fill({ Calc_AveragePercentProcessed: 0 }));
  });

  it('gives its first order the chosen due date, however long the cart had stood open', async () => {
    // The due date lies 48 hours from now but 68 hours from the opening of the cart. The tolerance
    // of two minutes tells the two apart, so the plan has to be measured from the present.
    const fields = { TransactionDateTime: dayjs().subtract(20, 'hours'), DueDateTime: dayjs().add(2, 'days') };
    const { backend } = await schedule({ isRecurring: true, fields });
    await backend.advance(0);
    const [first] = await backend.sales<{ DueDateTime: string }>();
    expect(Math.abs(fields.DueDateTime.diff(first.DueDateTime, 'minutes'))).toBeLessThan(2);
  });

  it('that was stored although it seemed to fail is told of when its sale is dropped', async () => {
    const { backend, sale, service, add, contact } = await openCounter();
    const warning = vi.spyOn(TestBed.inject(DialogProvider), 'showWarning');
    add('Shirt');
    const { ContactId } = await contact('Alice Morgan');
    const schedule = { ContactId, Name: 'Weekly shirts', TransactionCopy: '', IsRecurringTransaction: true };
    const { SubscriberId } = await backend.add<{ SubscriberId: string }>('Subscribers', schedule);
    // The sale carries the note that `create` leaves behind when the reply was lost, while the
    // schedule is already stored in the back-end.
    sale.sentSchedule = { SubscriberId, IsRecurringTransaction: true, firstId: sale.TransactionId };
    service.discardTransaction();
    // The lookup goes on in the background after the sale is discarded, so the warning has to be
    // polled for.
    await expect.poll(() => warning).toHaveBeenCalledWith('Schedule saved', expect.stringContaining('Weekly shirts'));
  });

  // The sale must stay in hand and the counter must be free again, so that the cashier can try
  // once more when the connection is back.
  it('is a failed save offline', async () => {
    const { state, sale, toastError } = await schedule({ isRecurring: true, isOnline: false });
    expect(toastError).toHaveBeenCalledWith(expect.stringMatching(/^Error saving the transaction/), '', 10_000);
    expect([state.currentTransaction, state.IsBusy]).toEqual([sale, false]);
  });
});
