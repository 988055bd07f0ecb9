/*
 * Exercises the checkout from taking a payment, through saving, parking and cancelling, to
 * returns, settlement and the day's workload. Every test starts from openCounter, which supplies a
 * sale, a backend and spies on the toasts, and then compares the cart in memory with what the
 * backend holds. The same amounts recur: Trousers cost $12, a Shirt $6.50, and the test customer
 * starts with $25 of in-store credit. Other tills are played by writing to the backend directly,
 * and a bad connection by having it drop replies or fail. Some follow-up work outlives the call
 * that starts it, so its results are polled.
 */
import { Injector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { ContactsApiProvider } from '@core/databases/contacts-api-provider';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { Revision } from '@core/storage/revision';
import { StorageProvider } from '@core/storage/storage-provider';
import { SyncStatus } from '@core/storage/sync-status';
import { newGuid } from '@core/utilities/guid';
import { filled } from '@model/entity';
import { TriggerAction } from '@model/templates/trigger-action';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { CreditReturns } from '@www/counter/sale/payments/credit-returns';
import { DroppedSales } from '@www/counter/sale/payments/dropped-sales';
import { openCounter } from '@www/counter/sale/testing/counter';
import { EventActions } from '@www/counter/saved-transaction/actions/event-actions';
import { CartGuard } from '@www/counter/saved-transaction/actions/cart-guard';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { CartOpener } from '@www/counter/saved-transaction/cart/cart-opener';
import { ActionsProvider } from '@www/messaging/actions/actions-provider';
import { PaymentResult, PaymentResultStatus } from '@www/payments/charging/payment-result';
import { PaymentService } from '@www/payments/charging/payment-service';
import { watchLateSales } from '@www/payments/gate/late-sales-watch';
import { REFUSALS } from '@www/payments/gate/payment-verdict';
import { balancesOf, type Spendable, SpendableBalances } from '@www/payments/gate/spendable-balances';
import { render } from '@www/testing/render';
import { skipResendPauses } from '@www/testing/test-session';
import { EMPTY, firstValueFrom, of } from 'rxjs';
import { describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { SaleCloser } from './closing/sale-closer';
import { SalePayment } from './pay-page/sale-payment';
import { Settlement } from './settlement/settlement';
import { EMPTY_RESULT } from './settlement/settlement-request';
import { applyCollection, hasCollection } from './settlement/settlement-rules';
import { AmountToPay } from './tender/amount-to-pay';
import { Tender } from './tender/tender';
import { TenderPad } from './tender/tender-pad';
import { staffOfDay, workloadStatus } from './workload/day-workload';

describe('an attempt to pay', () => {
  // Puts Trousers at $12 in the cart and has the charge succeed without a terminal; tests override
  // its reply where they need another outcome. The AmountToPay reads the due sum through a
  // callback, so it follows TotalDue as fees and payments change it. Tests steer an attempt by
  // setting amount.value on this shared object before they call pay.
  async function atCardTerminal() {
    const counter = await openCounter();
    const { sale } = counter;
    const card = Object.assign(counter.method('Card'), { Processor: '{}' });
    const charge = vi.spyOn(TestBed.inject(PaymentService), 'processTransactionPayment');
    charge.mockReturnValue(of(PaymentResult.create(PaymentResultStatus.Success)));
    const amount = new AmountToPay(() => sale.TotalDue);
    // With persist off, a payment taken here exists only in the cart. A test that needs it in
    // storage has to call persistChanges itself.
    const request = { sale, amount, mayProceed: () => true, persist: false };
    counter.add('Trousers');
    // The default is worked out at each call, so pay() charges the card, while pay(method('Cash'))
    // sends the same request with another method's id.
    const pay = ({ PaymentMethodId: paymentMethodId } = counter.method('Card')) =>
      TestBed.inject(Tender).take({ ...request, paymentMethodId });
    return { ...counter, card, charge, amount, pay };
  }

  // Paying by this card adds a $4 item as its fee, so the sale rises from 12 to 16 for the
  // attempt. If the fee stayed on after the attempt without a result, TotalDue would read 16 and
  // the next attempt could add it again; the second result of 16 shows that it is charged once.
  it('takes the fee off again when the payment ends without a result, and charges it with the next', async () => {
    const { sale, card, item, charge, toast, pay } = await atCardTerminal();
    card.AutoAddItemSettings.ItemIds = [item('Collar stays').ItemId];
    // EMPTY completes without emitting, which has to count as a failure and not leave the attempt
    // hanging. Only this one call is overridden, so the second attempt falls back on the
    // successful reply.
    charge.mockReturnValueOnce(EMPTY);
    expect(await pay()).toBeUndefined();
    expect(toast).toHaveBeenLastCalledWith('Payment unsuccessful');
    expect(sale).toMatchObject({ TotalDue: 12, Payments: [] });

    expect(await pay()).toMatchObject({ tendered: 16, isFull: true });
  });

  // The specific reason must be the last toast. A general "Payment unsuccessful" shown after it
  // would hide the advice to check the terminal, and staff might then refund the card twice.
  it.each([
    [
      PaymentResult.create(PaymentResultStatus.InProgress),
      'The card refund did not return a result. Check the payment terminal before trying again.',
    ],
    [PaymentResult.refused('More than was paid'), 'More than was paid'],
  ])('has the last word on why a refund failed: %o', async (result, reason) => {
    const { sale, charge, toast, pay } = await atCardTerminal();
    // A quantity of -1 turns the $12 sale into a refund. The field is set directly, so the totals
    // are recalculated before the attempt.
    sale.TransactionDetails[0].Quantity = -1;
    sale.refreshCalculations();
    charge.mockReturnValue(of(result));
    expect(await pay()).toBeUndefined();
    expect(toast).toHaveBeenLastCalledWith(reason, '', 8000);
  });

  // The request for 50 is cut to the 12 that is due, which settles the sale. The request for 5
  // then finds nothing due and does not reach the payment service, hence a single charge of 12 and
  // no change.
  it('never charges a card more than is due', async () => {
    const { sale, charge, amount, pay } = await atCardTerminal();
    amount.value = 50;
    await pay();
    amount.value = 5;
    await pay();
    expect(charge.mock.calls.map(([, , charged]) => charged)).toEqual([12]);
    expect(sale).toMatchObject({ TotalDue: 0, totalChangeDue: 0, Payments: [{ Amount: 12 }] });
  });

  it('gives neither change on credit, nor credit for a negative amount', async () => {
    const { sale, amount, pay, method, contact } = await atCardTerminal();
    sale.updateFrom({ Customer: await contact('Ben Carter') });
    // The loop assigns each number to amount.value before its pass. The -500 must leave no
    // payment, or the customer would gain credit. The 20 is cut to the 12 due, so the one credit
    // row is -12 and no change arises.
    for (amount.value of [-500, 20]) await pay(method('Store credit'));
    expect(sale).toMatchObject({ totalChangeDue: 0, Payments: [{ Amount: 12 }], InStoreCredits: [{ Amount: -12 }] });
  });

  it('does not spend credit that another till has spent since the customer was chosen', async () => {
    const { sale, backend, pay, method, contact, toast } = await atCardTerminal();
    sale.updateFrom({ Customer: await contact('Ben Carter') });
    const spent = { InStoreCreditId: crypto.randomUUID(), ContactId: sale.CustomerId, Amount: -20 };
    // The row goes straight to the backend, so the customer in the cart still shows the old
    // balance of 25. The attempt has to ask for the current one: 25 - 20 leaves 5, which does not
    // cover the 12 due, and the payment is refused.
    await backend.call('POST', 'InStoreCredits', spent);
    expect(await pay(method('Store credit'))).toBeUndefined();
    expect(toast).toHaveBeenLastCalledWith('Maximum amount can be paid by in-store credit is:$5.00');
  });

  it.each(['Card', 'Cash'])(
    'keeps other screens off an order while its payment by %s is only in the cart',
    async (name) => {
      const { sale, backend, amount, pay, method, toastError } = await atCardTerminal();
      sale.updateFrom(await backend.addOrder({ lines: [{ item: 'Shirt' }] }));
      amount.value = 5;
      await pay(method(name));
      const saved = TestBed.inject(SavedTransactions);
      // The $5 is known only to this cart. Replacing the sale with the backend's copy at this
      // point would lose a payment that has already been taken, so reload answers null and
      // refreshAll answers false.
      expect([await saved.reload(sale.TransactionId), await saved.refreshAll([sale])]).toEqual([null, false]);
      expect(toastError).toHaveBeenLastCalledWith(expect.stringContaining('in the cart with an unsaved payment'));
    },
  );

  it('leaves the order with its payment to whoever asks for it once the window has died', async () => {
    const { sale, state, backend, amount, pay, method, toastError } = await atCardTerminal();
    sale.updateFrom({ ...(await backend.addOrder({ lines: [{ item: 'Shirt' }] })), SyncStatus: SyncStatus.Modified });
    amount.value = 5;
    await pay(method('Cash'));
    // The payment must be in storage before the cart is emptied below, because the stored copy is
    // then the only one left that knows of the $5.
    await firstValueFrom(sale.persistChanges());
    // An empty cart and a different user imitate a window that died and a colleague who carries on
    // at the same till. The refusal now has to come from the stored sale, not from the cart in
    // memory.
    state.putInHand({ currentTransaction: undefined });
    state.currentStoreUser = state.Store?.StoreUsers.find(({ UserId }) => UserId === backend.users.cashier.userId);

    expect(await TestBed.inject(SavedTransactions).reload(sale.TransactionId)).toBeNull();
    expect(toastError).toHaveBeenLastCalledWith(expect.stringContaining('in the cart with an unsaved payment'));
    // Asking for the order adds the cashier to those whose cart it is, beside the owner, and
    // leaves the $5 payment in place.
    const cartOf = [backend.users.owner.userId, backend.users.cashier.userId];
    expect(await sale.load()).toMatchObject([{ cartOf, Payments: [{ Amount: 5 }] }]);
  });

  // Paying $5 of the $12 in cash leaves 7 due. The pad must ignore a repeated press on Cash, which
  // is probably a double click, but let Card through at once, since splitting a payment over two
  // methods is normal.
  it('lets the rest follow at once by another method, but not by a second press on the same', async () => {
    const { sale, amount, pay, method } = await atCardTerminal();
    const pad = await render(TenderPad, { sale, amount });
    const chosen: string[] = [];
    pad.componentInstance.methodClick.subscribe((id) => chosen.push(id));
    amount.value = 5;
    await pay(method('Cash'));
    // Both at once: on a slow machine, the pause after a payment may be over before a second click arrives.
    for (const name of ['Cash', 'Card'])
      (page.getByRole('button', { name, exact: true }).element() as HTMLElement).click();
    expect(chosen).toEqual([method('Card').PaymentMethodId]);
  });

  // Most decimal fractions have no exact binary form, so 30.3 - 10.1 - 20.2 can leave a tiny
  // remainder. Without rounding to cents, that remainder would keep a fully paid sale open.
  it('takes 10.10 and 20.20 for all of 30.30', async () => {
    const { sale, amount, pay } = await atCardTerminal();
    sale.TransactionDetails[0].Price = 30.3;
    sale.refreshCalculations();
    for (amount.value of [10.1, 20.2]) await pay();
    expect(sale.TotalDue).toBe(0);
    expect(new AmountToPay(() => 30.3 - 10.1).due).toBe(20.2);
  });

  // The permission concerns saved orders only. The same role may take full payment for the new
  // sale, and is refused as soon as the sale takes over an order that the backend already holds.
  it('is refused on an edited sale to a role that may not mark it paid', async () => {
    const { sale, state, backend, pay, toast } = await atCardTerminal();
    Object.assign(state.currentStoreUser?.Role ?? {}, { canMarkTransactionPaid: false });
    expect(await pay()).toMatchObject({ isFull: true });

    sale.updateFrom(await backend.addOrder({ lines: [{ item: 'Shirt' }] }));
    expect(await pay()).toBeUndefined();
    expect(toast).toHaveBeenLastCalledWith('You do not have permission to mark transactions paid.');
  });

  // For a refund the comparison with the due sum runs below zero: -5 of -12 leaves -7. Treating
  // any amount above the due sum as full payment would close the sale here and record change that
  // nobody should get.
  it('does not close a sale on a part refund', async () => {
    const { sale, amount, pay } = await atCardTerminal();
    sale.TransactionDetails[0].Quantity = -1;
    sale.refreshCalculations();
    amount.value = -5;
    expect(await pay()).toMatchObject({ isFull: false });
    expect(sale).toMatchObject({ TotalDue: -7, totalChangeDue: 0, Payments: [{ Amount: -5 }] });
  });
});

describe('saving an edited sale', () => {
  // The balance runs 25, then 15 once $10 of credit is spent, then 25 again after the removal.
  // Returning the same removed payment from a second copy of the sale must not lift it to 35.
  it('returns the credit of a removed payment once, whoever else removes it, and does not put the sale on account again', async () => {
    const { sale, rules, add, contact, method } = await openCounter();
    vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
    const closer = TestBed.inject(SaleCloser);
    const credit = async () => (await contact('Ben Carter')).InStoreCredits;
    sale.updateFrom({ Customer: await contact('Ben Carter') });
    add('Cedar hanger');
    sale.addPayment(10, method('Store credit'), { persist: false });
    await closer.submitTransaction(sale, Status.ONACCOUNT);
    expect(await credit()).toBe(15);

    sale.addStatus(Status.EDITED);
    rules.removePayment(sale, sale.Payments[0]);
    // The copy is made before the save, while the sale still lists the removed credit, so both
    // copies believe that they have to return it.
    const elsewhere = sale.remade(sale);
    await closer.submitTransaction(sale, Status.ONACCOUNT);
    await expect.poll(() => sale.RemovedInStoreCredits).toEqual([]);
    await TestBed.inject(CreditReturns).returnAll(elsewhere);
    // The second copy clears its list as well, although its return adds nothing to the balance.
    // Otherwise it would go on trying.
    expect(elsewhere.RemovedInStoreCredits).toEqual([]);
    expect(await credit()).toBe(25);
    // Submitting as ONACCOUNT a second time adds no second ONACCOUNT row; the edit leaves only
    // EDITED behind it.
    expect(sale.TransactionStatuses.map((row) => row.Status)).toEqual([Status.ONACCOUNT, Status.EDITED]);
  });

  it('leaves nothing in the cart when it was found saved after a reload, and its credit is returned last', async () => {
    const { sale, service, rules, add, contact, method } = await openCounter();
    vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
    sale.updateFrom({ Customer: await contact('Ben Carter') });
    add('Cedar hanger');
    sale.addPayment(10, method('Store credit'), { persist: false });
    sale.updateFrom(await sale.submit());
    rules.removePayment(sale, sale.Payments[0]);
    // The remade copy is saved in place of the cart's sale, so the backend already has the edit
    // while the cart does not know it. expect.unreachable throws, which also rules out a null
    // result for the code below.
    const saved = (await sale.remade(sale).submit()) ?? expect.unreachable();
    const sentSchedule = { SubscriberId: newGuid(), IsRecurringTransaction: true, firstId: newGuid() };
    // These fields give the sale the state of one that was sent before a reload, with its changes
    // still marked as pending.
    Object.assign(sale, { wasSent: true, sentSchedule, SyncStatus: SyncStatus.Modified });
    await service.finishSaved(sale, saved);
    await expect.poll(() => sale.RemovedInStoreCredits).toEqual([]);
    // Both copies have to be empty, in memory and in storage. A stored sale that still listed the
    // credit would count as unfinished work in the cart, and CartGuard could go on blocking
    // changes to it.
    await expect.poll(() => sale.load()).toMatchObject([{ RemovedInStoreCredits: [] }]);
    expect(await TestBed.inject(CartGuard).mayChange([sale.TransactionId])).toBe(true);
  });

  it.each([true, false])(
    'ends the work when it takes off all that was left, and tells the customer once (online: %s)',
    async (isOnline) => {
      const { sale, backend } = await openCounter();
      vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
      const run = vi.spyOn(TestBed.inject(EventActions), 'run').mockResolvedValue();
      sale.updateFrom(await backend.addOrder({ lines: [{ item: 'Shirt' }, { item: 'Trousers' }] }));
      // Only the first line gets a process, so the Trousers alone keep the order from being DONE.
      // Once they are taken off, everything that remains has been worked on, and the save itself
      // has to end the work.
      sale.TransactionDetails[0].addProcess(100, '', 1);
      TestBed.inject(ConnectionStatusProvider).IsOnline = isOnline;
      const save = async () => {
        sale.addStatus(Status.EDITED);
        await TestBed.inject(SaleCloser).submitTransaction(sale, Status.ONACCOUNT);
        return sale.hasStatus(Status.DONE);
      };
      expect(await save()).toBe(false);
      // Another till has worked on it.
      await backend.patch('Transactions', sale.TransactionId, { EditHistory: '' });
      sale.TransactionDetails.pop();
      // The second save changes nothing and still reports DONE, but it must not message the
      // customer again. The triggers of all runs are gathered below, so a repeat would show up as
      // a second entry.
      expect([await save(), await save()]).toEqual([true, true]);
      expect(run.mock.calls.flatMap(([, triggers]) => triggers)).toEqual([TriggerAction.TRANSACTION_DONE]);
    },
  );

  it('returns it too when the edit is parked', async () => {
    const { sale, service, rules, backend, contact, add, method } = await openCounter();
    sale.updateFrom({ Customer: await contact('Ben Carter') });
    add('Shirt');
    sale.addPayment(6.5, method('Store credit'), { persist: false });
    sale.updateFrom(await sale.submit());
    rules.removePayment(sale, sale.Payments[0]);
    await service.parkTransaction(false);

    // Parking has to settle the credit as a full save does: 25 - 6.50 + 6.50. The ledger keeps
    // both rows and does not erase the first, so that voiding the sale later reverses a sum of
    // zero.
    expect((await contact('Ben Carter')).InStoreCredits).toBe(25);
    expect(
      await backend.call('GET', `Transactions/GetLedgerRowsByTransactionId?transactionId=${sale.TransactionId}`),
      'what a void would undo',
    ).toMatchObject({ InStoreCredits: [{ Amount: -6.5 }, { Amount: 6.5 }] });
  });

  it.each(['saved again', 'cancelled', 'cancelled, never having arrived'])(
    'returns it once when the replies were lost and the edit is %s',
    async (ending) => {
      const { sale, rules, backend, contact, add, method } = await openCounter();
      vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
      skipResendPauses();
      const save = () => TestBed.inject(SaleCloser).submitTransaction(sale, Status.ONACCOUNT);
      sale.updateFrom({ Customer: await contact('Ben Carter') });
      add('Shirt');
      sale.addPayment(6.5, method('Store credit'), { persist: false });
      await save();

      sale.addStatus(Status.EDITED);
      rules.removePayment(sale, sale.Payments[0]);
      const hasArrived = !ending.includes('never');
      // With dropReply the edit reaches the backend and only the answer is lost; with fail it does
      // not arrive. The till sees a failure either way and has to find out afterwards which of the
      // two it was.
      await backend[hasArrived ? 'dropReply' : 'fail']({ path: 'Transactions', method: 'PUT', times: 11 });
      await save();
      // Saving again happens twice, to show that the credit is not returned with each save. Both
      // cancelled cases go through the follow-up that looks into a sale whose fate is unclear.
      if (ending === 'saved again') await save().then(save);
      else await TestBed.inject(DroppedSales).followUp(sale);
      // An edit that arrived removed the payment, so the balance returns to 25. One that did not
      // arrive leaves the payment on the saved sale, so its credit stays spent: 25 - 6.50 = 18.50.
      expect((await contact('Ben Carter')).InStoreCredits).toBe(hasArrived ? 25 : 18.5);
    },
  );

  it.each([1, 2])(
    'is told of when it is cancelled after %d rounds that failed, although all had arrived',
    async (rounds) => {
      const { service, state, backend, item, method } = await openCounter();
      const row = await backend.addOrder({ lines: [{ item: 'Shirt' }] });
      await TestBed.inject(CartOpener).edit(TestBed.inject(SavedTransactions).copyOf(row), 'Edit');
      const sale = state.currentTransaction ?? expect.unreachable();
      vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
      const warning = vi.spyOn(TestBed.inject(DialogProvider), 'showWarning');
      skipResendPauses();
      sale.addTransactionDetail(item('Trousers').makeTransactionDetail(), { persist: false });
      sale.addPayment(sale.TotalDue, method('Cash'), { persist: false });
      // Each round saves the same sale again while its replies are lost. The number of rounds must
      // make no difference to what the cashier is told, nor add to the sum paid.
      for (let round = 1; round <= rounds; round++) {
        await backend.dropReply({ path: 'Transactions', method: 'PUT', times: 11 });
        await TestBed.inject(SaleCloser).submitTransaction(sale, Status.PAID);
      }
      service.discardTransaction(false);
      // The warning names the sum that the backend holds, 6.50 + 12 = 18.50, so the cashier knows
      // that the money counts although the edit was cancelled. The check runs after
      // discardTransaction has returned, so it polls.
      await expect.poll(() => warning.mock.calls.at(-1)?.[1]).toContain('was saved after all, with $18.50 paid');
    },
  );

  it.each([
    ['edited', { Notes: 'No starch', paid: [] }],
    ['paid', { Notes: '', paid: [{ PaymentMethodId: 'cash', Amount: 2 }] }],
  ])('returns it once when that was offline, and another till has %s the sale', async (_, { Notes, paid }) => {
    const { sale, state, rules, backend, contact, add, method } = await openCounter();
    const connection = TestBed.inject(ConnectionStatusProvider);
    const storage = TestBed.inject(StorageProvider);
    // The watch injects its services, so it has to start inside an injection context. It must be
    // running before the sale made offline is sent.
    TestBed.runInInjectionContext(watchLateSales);
    await TestBed.inject(Revision).init();
    sale.updateFrom({ Customer: await contact('Ben Carter') });
    add('Shirt');
    sale.addPayment(6.5, method('Store credit'), { persist: false });
    const first = await sale.submit();
    await TestBed.inject(CartOpener).edit(filled(sale, first), 'Edit');
    const edit = state.currentTransaction ?? expect.unreachable();
    vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);

    connection.IsOnline = false;
    rules.removePayment(edit, edit.Payments[0]);
    await TestBed.inject(SaleCloser).submitTransaction(edit, Status.ONACCOUNT);
    // Offline, the list empties although the backend has heard nothing yet; the return waits in
    // storage until the sync below.
    await expect.poll(() => edit.RemovedInStoreCredits).toEqual([]);
    // The other till saves from the state before the offline edit, so its copy still carries the
    // credit payment, with a note or a $2 cash payment added.
    await backend.call('PUT', 'Transactions/1', { ...first, Notes, Payments: [...(first?.Payments ?? []), ...paid] });

    connection.IsOnline = true;
    await firstValueFrom(storage.syncAllFromClient());
    await firstValueFrom(storage.syncInStoreCreditsFromClient());
    // Both changes must survive the merge: the credit payment is gone and its 6.50 returned once,
    // while the other till's note or $2 is kept.
    expect((await contact('Ben Carter')).InStoreCredits).toBe(25);
    expect(await backend.sales()).toMatchObject([{ Notes, Payments: paid }]);
  });

  it('goes by the stored balance, even if it has moved without a new revision', async () => {
    const { ContactId } = await (await openCounter()).contact('Ben Carter');
    const balances = TestBed.inject(SpendableBalances);
    expect(await balances.now(ContactId)).toMatchObject({ InStoreCredits: 25 });

    const contacts = TestBed.inject(ContactsApiProvider);
    const stored = (await contacts.findContactsById(ContactId)) ?? expect.unreachable();
    // Only the stored contact changes here, with nothing to announce it. A balance remembered from
    // the first call would still say 25, so now has to read the contact each time.
    vi.spyOn(contacts, 'findContactsById').mockResolvedValue({ ...stored, InStoreCredits: 10 });
    expect(await balances.now(ContactId)).toMatchObject({ InStoreCredits: 10 });
  });

  it('says so when the credit that a removed payment had given is spent by now', async () => {
    const { sale, factory, contact } = await openCounter();
    const warning = vi.spyOn(TestBed.inject(DialogProvider), 'showWarning').mockReturnValue(EMPTY);
    sale.updateFrom({ Customer: await contact('Ben Carter') });
    // The removed payment of -30 had given the customer $30 of credit, so undoing it takes 30 away
    // again. From 25 the balance falls to -5, which the till allows but has to report.
    sale.RemovedInStoreCredits = [filled(factory.createPayment(), { Id: 1, Amount: -30 })];
    await TestBed.inject(CreditReturns).returnAll(sale);
    await expect.poll(() => warning.mock.lastCall?.[1]).toContain('the balance is now -$5.00');
  });

  it('takes the credit back, and says so, when it cannot be returned', async () => {
    const { backend, sale, factory, contact, toastError } = await openCounter();
    const customer = await contact('Ben Carter');
    sale.updateFrom({ Customer: customer });
    sale.RemovedInStoreCredits = [filled(factory.createPayment(), { Id: 1, Amount: 10 })];
    // The request succeeds as HTTP and carries the refusal in its body, so a check of the status
    // code alone would take the credit as returned.
    await backend.fail({ path: 'InStoreCredits', status: 200, body: { Error: 'Refused' } });
    const balances = TestBed.inject(SpendableBalances);
    // Holding back the balance read lets it straddle the failed return. It is begun before the
    // return and answered after it, which is the order in which an outdated figure could overwrite
    // the right one.
    const { promise: late, resolve: answer } = Promise.withResolvers<Spendable>();
    const asked = vi.spyOn(balances, 'now').mockReturnValue(late);
    const read = balances.refresh(sale.Customer);
    await expect.poll(() => asked).toHaveBeenCalled();

    await TestBed.inject(CreditReturns).returnAll(sale);
    expect(toastError).toHaveBeenCalledWith(expect.stringContaining('Could not return $10.00 of in-store credit.'));
    // The late answer of 35 counts the $10 that was then refused. The spy is removed before the
    // waiting code resumes, so any further read gets the real balance, and the customer must end
    // at 25.
    answer({ ...balancesOf(customer), InStoreCredits: 35 });
    asked.mockRestore();
    await read;
    await expect.poll(() => sale.Customer?.InStoreCredits).toBe(25);
    // The entry stays on the list because the customer is still owed the $10; clearing it would
    // lose the claim.
    expect(sale.RemovedInStoreCredits).toHaveLength(1);
  });
});

describe('a return that waited in the cart', () => {
  // Opens a return for a paid order of two Shirts, so $13 is to be paid out. SalePayment gets an
  // injector of its own below the root one, which gives each test a fresh instance. The original
  // is marked after the payout resolves, so expectMarked polls the backend for the RETURNED
  // status.
  async function beginReturn() {
    const counter = await openCounter();
    const { backend, factory, method } = counter;
    const row = await backend.addOrder({ lines: [{ item: 'Shirt', quantity: 2 }], state: 'paid' });
    const order = filled(factory.createTransaction(), row);
    await TestBed.inject(CartOpener).refundReturn(order);
    const injector = Injector.create({ providers: [SalePayment], parent: TestBed.inject(Injector) });
    const payment = injector.get(SalePayment);
    const payOut = (name = 'Cash') => payment.paymentMethodClicked(method(name).PaymentMethodId);
    const expectMarked = () =>
      expect
        .poll(async () => (await backend.record('Transactions', order.TransactionId))['TransactionStatuses'])
        .toContainEqual(expect.objectContaining({ Status: Status.RETURNED }));
    return { ...counter, order, payment, payOut, expectMarked };
  }

  it('is paid out, and marks its original', async () => {
    const { backend, state, payOut, expectMarked } = await beginReturn();
    await payOut();
    await expectMarked();
    await expect.poll(() => state.IsBusy).toBe(false);
    expect(await backend.sales()).toHaveLength(2);
  });

  it('goes back to each online card that has paid, with one press', async () => {
    const { backend, state, method, order, payOut, expectMarked } = await beginReturn();
    const { PaymentMethodId } = Object.assign(method('Card'), { EcommerceRegisterId: 'web' });
    const online = {
      PaymentMethodId,
      ProcessorRef: 'PSP',
      PaymentTaxes: [],
      PaymentDateTime: '2024-03-05T01:00:00.000Z',
    };
    // The two online payments of 5 and 8 make up the 13 of the order. One press has to refund each
    // against its own payment, as a single refund of 13 would exceed what either of them took.
    const Payments = [5, 8].map((Amount) => ({ ...online, Id: Amount, Amount }));
    await backend.patch('Transactions', order.TransactionId, { Payments });
    const refund = vi.spyOn(TestBed.inject(PaymentService), 'processTransactionPayment');
    refund.mockReturnValue(of(PaymentResult.create(PaymentResultStatus.Success, '', 'refund')));
    await payOut('Card');
    expect(refund.mock.calls.map(([, , amount]) => amount)).toEqual([-8, -5]);
    expect((await backend.sales()).at(1)).toMatchObject({ Payments: [{ Amount: -8 }, { Amount: -5 }] });
    await expectMarked();
    await expect.poll(() => state.IsBusy).toBe(false);
  });

  // While nothing has been paid out, a change to the original stops the return altogether: one
  // warning, and the backend still holds just the original order. Emptied lines and emptied
  // payments both count as changed.
  it.each([
    ['returned', { TransactionStatuses: [{ Status: Status.RETURNED }] }],
    ['voided', { TransactionStatuses: [{ Status: Status.VOIDED }] }],
    ['changed', { TransactionDetails: [] }],
    ['changed', { Payments: [] }],
  ])('is not paid out when its original was %s meanwhile: %o', async (fate, changes) => {
    const { backend, order, payOut } = await beginReturn();
    const warning = vi.spyOn(TestBed.inject(DialogProvider), 'showWarning');
    await backend.patch('Transactions', order.TransactionId, changes);
    await payOut();
    expect(warning.mock.calls).toEqual([[expect.anything(), expect.stringContaining(`has been ${fate}`)]]);
    expect(await backend.sales()).toHaveLength(1);
  });

  it('gives back no more than another till has left of the money, once a part is paid out', async () => {
    const { backend, state, order, payment, payOut, toast } = await beginReturn();
    payment.amountPayingNow.value = -5;
    await payOut();
    // With $5 already paid out, the return can no longer simply be abandoned. The original now has
    // no money left to give back, so the remaining 8 is refused by a toast and the cart keeps its
    // record of the 5.
    await backend.patch('Transactions', order.TransactionId, { Payments: [] });
    await payOut();
    expect(toast).toHaveBeenLastCalledWith(REFUSALS.overReturn);
    expect(state.currentTransaction?.Payments).toMatchObject([{ Amount: -5 }]);
  });

  it('is told of, and marks its original, when it is cancelled after its replies were lost', async () => {
    const { backend, state, service, payOut, expectMarked } = await beginReturn();
    const warning = vi.spyOn(TestBed.inject(DialogProvider), 'showWarning');
    skipResendPauses();
    await backend.dropReply({ path: 'Transactions', method: 'POST', times: 11 });
    await payOut();
    service.discardTransaction(false);
    // Cancelling starts a follow-up that finds the return saved after all. Waiting for the mark
    // and for IsBusy to clear makes sure that it has finished before the warning is read.
    await expectMarked();
    await expect.poll(() => state.IsBusy).toBe(false);
    expect(warning.mock.calls[0][1]).toContain('was saved after all, with $13.00 paid out');
  });

  // Parking would save a return with -13 still due. It has to be declined, leaving one sale in the
  // backend and the return untouched in the cart.
  it('is not parked, where nobody could pay it out', async () => {
    const { backend, service, state } = await beginReturn();
    await service.parkTransaction(false);
    expect(await backend.sales()).toHaveLength(1);
    expect(state.currentTransaction?.TotalDue).toBe(-13);
  });
});

describe('the settlement', () => {
  // Waits until the dialog shows an enabled button whose text starts with the label, then looks it
  // up anew. Disabled buttons are left out, so a click cannot land while the dialog is still busy.
  const button = async (label: string) => {
    const buttons = () => [...document.querySelectorAll<HTMLElement>('settle-transaction button:enabled')];
    const find = () => buttons().find(({ textContent }) => textContent.trim().startsWith(label));
    await expect.poll(find).toBeDefined();
    return find();
  };

  it('tells the customer once that their order is complete, also when the answer to its payment was lost', async () => {
    const { backend } = await openCounter();
    const run = vi.spyOn(TestBed.inject(ActionsProvider), 'processAllRegisterTransactionActionsByTrigger');
    const { TransactionId: transactionId } = await backend.addOrder<{ TransactionId: string }>({
      lines: [{ item: 'Shirt' }],
      state: 'ready',
      payOnCollection: true,
    });
    skipResendPauses();
    // The result arrives only when the dialog is finished, so it is kept as a promise and awaited
    // after the clicks. Awaiting it here would block the test.
    const result = firstValueFrom(TestBed.inject(Settlement).open({ transactionId, mode: 'collect' }));
    const cash = await button('Cash');
    // Set up only once the Cash button is there, so the dropped replies fall to the saving of the
    // payment. The repeated save by the Save button must not send the completion message again.
    await backend.dropReply({ path: 'Transactions', method: 'PUT', times: 11 });
    cash?.click();
    (await button('Save'))?.click();
    (await button('Finish'))?.click();
    await result;
    expect(run.mock.calls.filter(([trigger]) => trigger === TriggerAction.TRANSACTION_COMPLETION)).toHaveLength(1);
  });

  it.each([
    ['paid', 'pay', /^Nothing is owing on \d+\.$/],
    ['collected', 'collect', /has already been marked as collected/],
    ['voided', 'collect', /^\d+ is voided\.$/],
    ['returned', 'collect', /^\d+ is returned\.$/],
  ] as const)('does not open for an order that is %s, but shows that it is', async (state, mode, message) => {
    const { backend, toast, toastError } = await openCounter();
    const opened = vi.spyOn(TestBed.inject(DialogProvider), 'open');
    const isReturned = state === 'returned';
    const order = await backend.addOrder<{ TransactionId: string }>({
      lines: [{ item: 'Shirt' }],
      state: isReturned ? 'paid' : state,
    });
    const TransactionStatuses = [{ Status: Status.PAID }, { Status: Status.RETURNED }];
    // The returned state is made from a paid order by writing its statuses directly, with RETURNED
    // placed after PAID.
    if (isReturned) await backend.patch('Transactions', order.TransactionId, { TransactionStatuses });

    const result = TestBed.inject(Settlement).open({ transactionId: order.TransactionId, mode });
    const { TransactionId } = order;
    expect(await firstValueFrom(result)).toMatchObject({ ...EMPTY_RESULT, transaction: { TransactionId } });
    // Both kinds of toast are joined, so the check also fails if a second message appears. The
    // caller still receives the order along with the empty result.
    expect([...toast.mock.calls, ...toastError.mock.calls].map(([text]) => text)).toEqual([
      expect.stringMatching(message),
    ]);
    expect(opened).not.toHaveBeenCalled();
  });

  it.each([
    ['Mark collected', 'paid', 0],
    ['Cash', 'ready', 6.5],
  ] as const)(
    'hands over nothing by "%s" that another till has taken back, but saves what was paid here',
    async (name, state, paid) => {
      const { backend, toastError } = await openCounter();
      const lines = [{ item: 'Shirt' }];
      const order = { lines, state, payOnCollection: true };
      const { TransactionId: transactionId } = await backend.addOrder<{ TransactionId: string }>(order);
      const TransactionStatuses = [{ Status: Status.PAID }, { Status: Status.RETURNED }];
      const takeBack = () => backend.patch('Transactions', transactionId, { TransactionStatuses });
      const tender = TestBed.inject(Tender);
      // The real method is bound before the spy replaces it; calling tender.take inside the mock
      // would call the mock itself without end.
      const take = tender.take.bind(tender);
      // Through finally, the other till's withdrawal is complete before the dialog learns that the
      // payment went through. It thus falls between taking the money and saving it.
      vi.spyOn(tender, 'take').mockImplementation((request) => take(request).finally(takeBack));

      const result = firstValueFrom(TestBed.inject(Settlement).open({ transactionId, mode: 'collect' }));
      const pressed = await button(name);
      if (!paid) await takeBack();
      pressed?.click();
      if (paid) (await button('Finish'))?.click();
      expect(await result).toMatchObject({ transaction: { isWithdrawn: true }, collected: false });
      // With nothing paid here, the attempt fails with an error. With $6.50 taken, the payment has
      // to be saved despite the withdrawal, so no error is shown; in neither case is a unit
      // recorded as collected.
      expect(toastError).toHaveBeenCalledTimes(paid ? 0 : 1);
      expect(await backend.sales()).toMatchObject([
        { Payments: [{ Amount: 6.5 }], TransactionDetails: [{ Collections: [] }] },
      ]);
    },
  );

  it('collects each chosen unit once, and the order with the last of them', async () => {
    const { backend, factory } = await openCounter();
    const order = await backend.addOrder({ lines: [{ item: 'Shirt', quantity: 3 }], state: 'ready' });
    const transaction = filled(factory.createTransaction(), order);
    // Collections is taken out before the first call and read at the end, so applyCollection has
    // to add to this same array and not replace it.
    const [{ TransactionDetailId: transactionDetailId = '', Collections }] = transaction.TransactionDetails;
    const units = (...unitIds: number[]) => ({
      transaction,
      transactionId: '',
      mode: 'collect' as const,
      unitsToCollect: [{ transactionDetailId, unitIds }],
    });

    applyCollection(units(1, 3), 'By a friend', factory);
    // hasCollection asks whether any chosen unit is still to be collected: unit 3 alone is already
    // gone, whereas 2 and 3 together still include unit 2. The order stays uncollected while one
    // of its three units is left.
    expect([hasCollection(units(3)), hasCollection(units(2, 3)), transaction.IsCollectedByCustomer]).toEqual([
      false,
      true,
      false,
    ]);
    applyCollection(units(2, 3), '', factory);
    // Choosing unit 3 again neither adds a second entry nor changes its note; only unit 2 is
    // appended, and as the last of the three it completes the order.
    expect(Collections.map(({ Id, Notes }) => [Id, Notes])).toEqual([
      [1, 'By a friend'],
      [3, 'By a friend'],
      [2, undefined],
    ]);
    expect(transaction).toMatchObject({ IsCollectedByCustomer: true, IsCompleted: true });
  });
});

describe("a day's workload", () => {
  it('counts the shifts of that weekday, by production capacity', async () => {
    const users = (await openCounter()).state.Store?.StoreUsers ?? [];
    users[1].User.ProductionCapacity = 50;
    const ShiftsList = [{ FromHour: 9, FromMin: 0, ToHour: 17, ToMin: 0 }];
    const schedules = [1, 1, 2].map((DayOfWeek, index) => ({ UserId: users[index].UserId, DayOfWeek, ShiftsList }));

    // The shift lasts 480 minutes. The first user counts in full and the second at a capacity of
    // 50 for 240, which makes 720; the third works on another weekday and is left out.
    expect(staffOfDay(users, schedules, 1)).toEqual({
      working: [users[0].User.DisplayName, users[1].User.DisplayName],
      totalAvailable: 720,
    });
    users[1].User.IsActive = false;
    expect(staffOfDay(users, schedules, 1)).toMatchObject({ totalAvailable: 480 });
    // With 720 available and 150 held back, 570 is the most that still counts as normal. At 600
    // only 120 would remain, so no more should be booked, and 750 exceeds the 720 outright.
    expect([570, 600, 750].map((toDo) => workloadStatus(720, toDo, 150))).toEqual([
      'Normal',
      'Do not book',
      'Overbooked',
    ]);
  });
});
