/*
 * Runs deleting, confirming, outsourcing and setting an extra field against a test back-end, and
 * checks the stored records, the caller's objects and the messages. Most cases make a change
 * behind the back of the copy under test, before the call or while a question is open, to prove
 * that nobody's work is overwritten. Toasts, questions and triggers are collected by the workroom,
 * which every test opens anew.
 */
import { TestBed } from '@angular/core/testing';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ExtraFieldTarget } from '@core/utilities/field-lists';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import { defer, EMPTY } from 'rxjs';
import { describe, expect, it, vi } from 'vitest';
import { openWorkroom, outcome, statusesOf } from '../testing/workroom';
import { InPlaceActions } from './in-place-actions';
import { TransactionCalendar } from './transaction-calendar';

describe('actions in place', () => {
  it('confirms what another till has changed, and tells the customer once', async () => {
    const { service, backend, order, stored, triggers } = await openWorkroom();
    const sale = await order({}, { Confirmed: false });
    // A second copy of the same order, which knows nothing of the confirmation made through the
    // first.
    const other = await stored(sale);
    await backend.patch('Transactions', sale.TransactionId, { Notes: 'Changed elsewhere' });
    for (const copy of [sale, other]) {
      await outcome(service.confirm(copy));
      expect([copy.Confirmed, copy.Notes, statusesOf(copy).at(-1)]).toEqual([true, 'Changed elsewhere', 'CONFIRMED']);
    }
    // One trigger for two calls: the second call finds the order confirmed already and ends before
    // any action runs.
    expect(triggers).toEqual(['TRANSACTION_CONFIRMATION']);
  });

  it('neither changes the transaction nor runs actions when the confirmation is not saved', async () => {
    const { service, backend, order, triggers, state } = await openWorkroom();
    const sale = await order({}, { Confirmed: false });
    // The back-end answers with status 200 here, yet Revision 0 has to count as not saved.
    await backend.fail({ path: 'Transactions', method: 'PUT', status: 200, body: { Revision: 0 } });
    expect(await outcome(service.confirm(sale))).toBeNull();
    // The busy state must have ended after the failure too, or the till would stay blocked.
    expect([sale.Confirmed, triggers, state.IsBusy]).toEqual([false, [], false]);
  });

  it('deletes for good and gives the stock back, unless the back-end refuses', async () => {
    const { service, backend, order, toasts } = await openWorkroom();
    const own = await order({ lines: [{ item: 'Lint roller', quantity: 2 }] });
    const foreign = await order({ storeId: backend.storeIds[1] });
    const list = [own, foreign];
    // The refused order stays in the list and in the back-end, which is why one row and one sale
    // are left below.
    expect(await outcome(service.delete(foreign, list))).toBe('nothing');
    expect(await outcome(service.delete(own, list))).toBe(own);

    expect(list).toEqual([foreign]);
    expect(toasts).toEqual([
      'Only the store that owns a transaction can delete it.',
      'Transaction permanently deleted',
    ]);
    expect(await backend.sales()).toHaveLength(1);
    // The order had taken two, and they must be back in the count.
    expect(await backend.record('Items', 'Lint roller')).toMatchObject({ Stock: 40 });
  });

  it('says before it deletes that money is not given back, also when an unlinked terminal took it', async () => {
    const { service, order, questions } = await openWorkroom();
    for (const paidBy of ['Cash', 'Card']) {
      await outcome(service.delete(await order({ state: 'paid', paidBy })));
      expect(questions.mock.lastCall?.[1]).toContain(`paid by ${paidBy} is not given back`);
    }
    // An order returned in part is still an original with a payment of its own, so it gets both
    // warnings, the payment first.
    const inPart = [{ Status: Status.PAID }, { Status: Status.RETURNED, Notes: 'Returned in part' }];
    await outcome(service.delete(await order({ state: 'paid' }, { TransactionStatuses: inPart })));
    expect(questions.mock.lastCall?.[1]).toMatch(/paid by Cash is not given back.*This does not delete its return/);
    await outcome(service.delete(await order()));
    // Without a payment or a return there is no warning, so the text ends with the question
    // itself.
    expect(questions.mock.lastCall?.[1]).toMatch(/permanently\?$/);
  });

  it.each([
    ['Returned', Status.RETURNED],
    ['Voided', Status.VOIDED],
  ])(
    'says how an order gets rid of "%s", that its credit goes with it, and when that was spent',
    async (name, code) => {
      const { service, backend, order, stored, questions } = await openWorkroom();
      const warning = vi.spyOn(TestBed.inject(DialogProvider), 'showWarning').mockReturnValue(EMPTY);
      const original = await order({ customer: 'Alice Morgan', state: 'paid' });
      const back = original.getRefundReturn(code);
      const { ContactId = '' } = back.Customer ?? {};
      const credit = (Amount: number) =>
        Object.assign(TestBed.inject(ModelFactory).createInStoreCredit(), { ContactId, Amount });
      back.InStoreCredits = [credit(19.5)];
      const [{ PaymentMethodId }] = original.Payments;
      // The reference alone brings the warning about refunds to a card; the payment method is the
      // one that the order was paid with.
      const refund = { PaymentMethodId, Amount: -19.5, ProcessorRef: 'refund' };
      back.Payments = [Object.assign(TestBed.inject(ModelFactory).createPayment(), refund)];
      await back.saveWithOutcome();
      // Spends part of the credit: 19.5 given less 9.5 leaves 10. Deleting the return takes the
      // whole 19.5 back, and 10 - 19.5 is the -9.50 expected in the warning.
      await backend.call('POST', 'InStoreCredits', { ContactId, Amount: -9.5 });

      await outcome(service.delete(await stored(back)));
      expect(questions.mock.lastCall?.[1]).toMatch(/are taken from the customer again.*refunded to a card stays/);
      expect(questions.mock.lastCall?.[1]).toContain(`delete its status "${name}", too`);
      // Polled, because the deletion does not wait for the check of the balance.
      await expect.poll(() => warning.mock.lastCall?.[1]).toContain('the balance is now -$9.50');
    },
  );

  // The two cases meet the two checks in `delete`: a payment made earlier is found before the
  // question, one made during it only by the check after the answer.
  it.each(['since it was opened', 'while the question stands'])(
    'deletes no order that another till has been paid for %s',
    async (when) => {
      const { service, backend, order, toasts, questions } = await openWorkroom();
      const sale = await order();
      const { PaymentMethodId } = await backend.record('PaymentMethods', 'Cash');
      const pay = () =>
        backend.call('PUT', 'Transactions/1', { ...sale, Payments: [{ PaymentMethodId, Amount: 19.5 }] });
      // In the other case `defer` holds the payment back until the question is subscribed to, and
      // the answer is yes only after the payment is stored.
      if (when === 'since it was opened') await pay();
      else questions.mockReturnValue(defer(() => pay().then(() => true)));
      expect(await outcome(service.delete(sale))).toBeNull();
      // The shown sale has taken over the payment, although the deletion was refused.
      expect([sale.TotalPaid, toasts]).toEqual([19.5, [expect.stringContaining('was paid on another device')]]);
      expect(await backend.sales()).toHaveLength(1);
    },
  );

  it('outsources to the store chosen in the calendar, and takes the work back', async () => {
    const pickOutsourcingSlot = vi
      .fn<(sale: Transaction, storeId: string) => Promise<boolean>>()
      .mockResolvedValue(true);
    const { backend, order, stored, toasts } = await openWorkroom({
      provide: TransactionCalendar,
      useValue: { pickOutsourcingSlot },
    });
    const [own, other] = backend.storeIds;
    const actions = TestBed.inject(InPlaceActions);
    const sale = await order();
    // The calendar says yes here but has set no store on the copy, and that counts as cancelled.
    await actions.outsource(sale, other);

    // Now the mock does what `outsource` relies on: it writes the chosen store into the copy that
    // it is given. The assignment also yields the id, which `!!` turns into true.
    pickOutsourcingSlot.mockImplementation((copy, storeId) => Promise.resolve(!!(copy.OutsourcedStoreId = storeId)));
    await actions.outsource(sale, other);
    expect((await stored(sale)).OutsourcedStoreId).toBe(other);
    // Choosing the order's own store is the way to take the work back, and it leaves null rather
    // than the store's own id.
    await actions.outsource(sale, own);
    expect((await stored(sale)).OutsourcedStoreId).toBeNull();
    expect(toasts).toEqual([
      'Outsourcing cancelled. Current store selected.',
      `${sale.TransactionIds} outsourced to Northside`,
      `${sale.TransactionIds} returned to Quay Street`,
    ]);
  });

  it.each([ExtraFieldTarget.Transaction, ExtraFieldTarget.Customer])(
    'saves an extra field of target %i without its quotes and with its colons, and empties it, on what others have changed',
    async (Target) => {
      const { service, backend, order, stored, state } = await openWorkroom();
      const field = filled(TestBed.inject(ModelFactory).createExtraField(), {
        ExtraFieldId: 'x',
        Name: 'Slot',
        Target,
      });
      // Added before the order is made, since the setter gives up on a sale that has no entry of
      // this name.
      state.Company?.ExtraFields.push(field);
      const answer = vi.spyOn(TestBed.inject(EntryFormDialogProvider), 'showExtraFieldDialog');
      const sale = await order({ customer: 'Ben Carter' });
      for (const [typed, kept] of [
        [`O'Neil "9:30"`, 'ONeil 9:30'],
        ['', ''],
      ]) {
        // The notes differ in each round, so a change lost in the second round cannot be hidden by
        // the first.
        const Notes = `Before ${typed}`;
        const change = () => backend.patch('Transactions', sale.TransactionId, { Notes });
        // The patch is made while the dialog is open, after the setter has read its first copy.
        // Saving that copy would bring the old notes back.
        answer.mockReturnValue(defer(() => change().then(() => typed)));
        expect(await outcome(service.setExtraField(field, sale))).toBe(sale);
        expect((await stored(sale)).Notes).toBe(Notes);
        // Both the object on screen and a fresh read must hold the value, on the customer or on
        // the sale, depending on the target.
        for (const copy of [sale, await stored(sale)]) {
          const holder = Target === ExtraFieldTarget.Customer ? copy.Customer : copy;
          expect(holder?.ExtraDataArray?.find(({ Name }) => Name === 'Slot')?.Value).toBe(kept);
        }
      }
    },
  );
});
