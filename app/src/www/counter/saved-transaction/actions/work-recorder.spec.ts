/*
 * Runs the recording of work and collections against the workroom's back-end, mostly by comparing
 * three things: the copy on screen, the version stored and the triggers fired. Several tests read
 * extra copies early, so that these are stale by the time they are used, as on a second device.
 * Triggers and stored marks may arrive after a call has ended, which is why some expectations
 * poll.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { ModelFactory } from '@model/model-factory';
import { ActionType } from '@model/templates/action';
import { TriggerAction } from '@model/templates/trigger-action';
import type { Transaction } from '@model/transaction/transaction';
import { ActionsProvider } from '@www/messaging/actions/actions-provider';
import { of } from 'rxjs';
import { describe, expect, it, vi } from 'vitest';
import { UnitCollector } from '../lines/unit-collector';
import { openWorkroom, outcome, statusesOf, units } from '../testing/workroom';
import { WorkDialogs } from '../work-dialogs/work-dialogs';
import { USED_UP } from './work-recorder';

/**
 * A number is a percentage of the work; a string is the id of a process label.
 */
const by = (percentOrLabel: number | string) => ({ percentOrLabel, notes: '', doneByUser: undefined });
/**
 * The first line's work in the order it was recorded, as unit and percentage: `2:50` is half of
 * unit 2.
 */
const shares = (sale: Transaction) =>
  sale.TransactionDetails[0].Processes.map(({ Id, PercentageProcessed }) => `${Id}:${PercentageProcessed}`);

describe('reloading', () => {
  // Four loads end in one toast: reading asks nothing, the first change is agreed to, the second
  // is declined without a message, and the last is refused by role.
  it('locks a bulk-invoice transaction only for a change, asking or refusing by role', async () => {
    const { service, backend, order, questions, setRole, toasts } = await openWorkroom();
    const { TransactionId, CustomerId } = await order({ customer: 'Ben Carter' });
    const invoice = {
      InvoiceId: crypto.randomUUID(),
      ContactId: CustomerId,
      TransactionIds: JSON.stringify([TransactionId]),
    };
    const { Id } = await backend.call<{ Id: number }>('POST', 'Invoices', invoice);
    const load = (forEdit: boolean) => outcome(service.getByTransactionId(TransactionId, forEdit));

    expect(await load(false)).toMatchObject({ TransactionId });
    expect(questions).not.toHaveBeenCalled();
    expect(await load(true)).toMatchObject({ TransactionId });
    expect(questions.mock.calls[0][1]).toContain(`linked to invoice # ${Id}.`);
    questions.mockReturnValue(of(false));
    expect(await load(true)).toBeNull();
    // The role is looked at before the question, so this load is refused although the dialog would
    // still answer false.
    setRole({ canEditBulkInvoiceTrnsactions: false });
    expect(await load(true)).toBeNull();
    expect(toasts).toEqual([expect.stringContaining(`used in bulk invoice #${Id} . Please`)]);
  });

  it('tells a missing transaction from a failed call', async () => {
    const { service, backend, toasts, state } = await openWorkroom();
    expect(await outcome(service.getByTransactionId(crypto.randomUUID()))).toBeNull();
    // A reply with status 200 and an `Error` in its body counts as a failed call, so the user is
    // told to check the connection and not that the transaction is gone.
    await backend.fail({ status: 200, body: { Error: 'Broken' } });
    expect(await outcome(service.getByTransactionId(crypto.randomUUID()))).toBeNull();
    expect(toasts).toEqual([expect.stringMatching(/^Transaction not found/), expect.stringMatching(/^Unable to load/)]);
    expect(state.IsBusy).toBe(false);
  });
});

describe('processing', () => {
  it('caps each unit at 100 on the latest copy, and completes what needs no collection', async () => {
    const { service, order, stored, triggers, toasts } = await openWorkroom();
    const sale = await order({ state: 'paid' });
    // Read before any work is recorded, so it knows nothing of the 50 that unit 2 gets next.
    const stale = await stored(sale);
    await outcome(service.processTransactionDetail(sale, by(50), units(sale, 2)));
    await outcome(service.processTransaction(stale, by(60)));
    // Unit 2 already had 50 on the newest version, so of the 60 asked for it takes only the
    // remaining 50. Units 1 and 3 take the full 60.
    expect(shares(stale)).toEqual(['2:50', '1:60', '2:50', '3:60']);

    // Emptied in place, because the workroom goes on adding to this same array.
    triggers.length = 0;
    await outcome(service.processTransaction(sale, by(100)));
    expect(statusesOf(await stored(sale))).toEqual(['PAID', 'PROGRESSED', 'PROGRESSED', 'DONE']);
    expect(triggers).toEqual(['TRANSACTION_DONE', 'TRANSACTION_PROCESSED']);
    expect(await outcome(service.processTransaction(sale, by(100)))).toBe('nothing');
    expect(toasts).toEqual(['This transaction is already completed']);
  });

  it('tells nobody again of an order that another device has finished or handed over', async () => {
    const { service, order, stored, triggers, toasts } = await openWorkroom();
    const sale = await order({ state: 'paid' });
    // All three are read while the work is still open; each later stands for a device that has not
    // heard of the change.
    const [first, second, third] = await Promise.all([stored(sale), stored(sale), stored(sale)]);
    await outcome(service.processTransaction(sale, by(100)));
    triggers.length = 0;
    expect(await outcome(service.processTransaction(first, by(100)))).toBe('nothing');
    expect(toasts).toEqual(['This transaction is already completed']);
    // The refused call has still brought the stale copy up to date, so it now shows the finished
    // work.
    expect([first.IsDone, triggers]).toEqual([true, []]);
    await outcome(service.processTransactionDetail(second, by(100), units(second, 1)));
    await expect
      .poll(() => triggers, { message: 'a step on finished work is recorded' })
      .toEqual(['TRANSACTION_PROCESSED']);
    // Chosen units are recorded even on finished work. Unit 1 had 100 already, so its new row
    // holds what was left, 0, and the order is not announced as done a second time.
    expect(shares(second)).toEqual(['1:100', '2:100', '3:100', '1:0']);

    await outcome(service.markCollected(sale, 'N/A'));
    // Waits for the last trigger of this collection before the array is emptied; a late one would
    // otherwise be counted against the third copy.
    await expect.poll(() => triggers).toContain('TRANSACTION_COMPLETION');
    triggers.length = 0;
    expect(await outcome(service.markCollected(third, 'N/A'))).toBe('nothing');
    expect([third.FullyCollected, triggers]).toEqual([true, []]);
  });

  it('skips a used once-only step by unit for chosen units, and by line for the whole', async () => {
    const { service, order, state, toasts, triggers, stored } = await openWorkroom();
    // Changes the store's own label in place, so that the service finds it under the new id.
    const step = Object.assign(state.Store?.ProcessLabels[0] ?? {}, { PreventMultiUse: true, ProcessLabelId: 'once' });
    const sale = await order();
    const entry = await stored(sale);
    await outcome(service.processTransactionDetail(sale, by(step.ProcessLabelId), units(sale, 1)));
    // Unit 1 has used the step and is passed over without a message, because unit 2 can still take
    // it. The list entry must show the result as well.
    await outcome(service.processTransactionDetail(sale, by(step.ProcessLabelId), units(sale, 1, 2), [entry]));
    expect(toasts).toEqual([]);
    await outcome(service.processTransactionDetail(sale, by(step.ProcessLabelId), units(sale, 1)));
    // For a whole transaction one use on the line is enough to refuse the step, although unit 3
    // has never had it.
    await outcome(service.processTransaction(sale, by(step.ProcessLabelId)));
    expect(toasts).toEqual(Array(2).fill(USED_UP));
    expect([shares(sale), shares(entry)]).toEqual([
      ['1:50', '2:50'],
      ['1:50', '2:50'],
    ]);

    triggers.length = 0;
    // Units 1 and 2 need another 50 each and unit 3 the full 100, after which no work is left and
    // the order counts as done.
    await outcome(service.processTransactionDetail(sale, by(100), units(sale, 1, 2, 3)));
    expect(triggers).toEqual(['TRANSACTION_PROCESSED', 'TRANSACTION_DONE']);
  });

  it('shows no work that could not be saved', async () => {
    const { service, backend, order, triggers, state } = await openWorkroom();
    const sale = await order();
    // Only the PUT fails, so the newest version can still be read and the work is lost at the
    // save. Neither the screen nor the triggers may tell of it.
    await backend.fail({ method: 'PUT', status: 200, body: { Error: 'Locked' } });
    await outcome(service.processTransactionDetail(sale, by(100), units(sale, 1)));
    expect([shares(sale), triggers, state.IsBusy]).toEqual([[], [], false]);
  });
});

describe('collecting a whole transaction', () => {
  it('completes one that is paid and done', async () => {
    const { service, order, stored, triggers } = await openWorkroom();
    const sale = await order({ state: 'ready' });
    await outcome(service.markCollected(sale, 'At the kiosk'));
    expect(statusesOf(await stored(sale)).slice(-2)).toEqual(['COLLECTEDBYCUSTOMER', 'COMPLETED']);
    // The one note is put on the collection of each of the three units.
    expect(sale.TransactionDetails[0].Collections.map(({ Notes }) => Notes)).toEqual(Array(3).fill('At the kiosk'));
    expect(triggers).toEqual(['ALL_ITEMS_COLLECTION', 'ITEM_COLLECTION', 'TRANSACTION_COMPLETION']);
  });

  it('does nothing at all for the kiosk while money is owing', async () => {
    const { service, order, stored, state, triggers } = await openWorkroom();
    const sale = await order();
    // With `onlyIfPaid` an unpaid sale ends here: no pay page opens, nothing is put in the cart
    // and nothing is stored.
    expect(await outcome(service.markCollected(sale, 'N/A', { onlyIfPaid: true }))).toBe('nothing');
    expect([TestBed.inject(Router).url, state.currentTransaction, triggers]).toEqual(['/', undefined, []]);
    expect((await stored(sale)).TotalItemCollected).toBe(0);
  });

  it('opens the pay page, and saves nothing, while money is owing', async () => {
    const { service, order, stored, state, backend, toasts, triggers } = await openWorkroom();
    const sale = await order();
    await backend.hold({ path: 'Transactions/GetByTransactionId' });
    const late = outcome(service.markCollected(sale, 'N/A'));
    // The read must be under way before the cart is filled, so that the cart becomes occupied
    // between the start of the collection and the opening of the pay page.
    await expect.poll(() => backend.calls('Transactions/GetByTransactionId')).toHaveLength(1);
    const begun = await order();
    state.putInHand({ currentTransaction: begun });
    await backend.release();
    await late;
    expect([state.currentTransaction, triggers]).toEqual([begun, []]);
    expect(toasts).toEqual([expect.stringContaining('the cart is in use by now')]);
    expect(TestBed.inject(Router).url).toBe('/');

    // `begun` is still in hand, but this time it was there before the collection started, and the
    // pay page opens. The answer is `nothing` because no collection has been saved.
    expect(await outcome(service.markCollected(sale, 'N/A'))).toBe('nothing');
    expect(TestBed.inject(Router).url).toBe('/app/transact/pay');
    expect(state.currentTransaction).toMatchObject({
      FullyCollected: true,
      TransactionDetails: [{ isEditable: false }],
    });
    // The units are marked as collected on the transaction in the cart only; the stored version
    // still counts none.
    expect((await stored(sale)).TotalItemCollected).toBe(0);
  });
});

describe('register actions that mark all units themselves', () => {
  /** The register's only action: it marks all units, unasked, when `trigger` happens. */
  async function openWithAction(Type: ActionType, trigger: TriggerAction) {
    // Binds the provider to its real class, so that the register's actions run and change the
    // transaction.
    const workroom = await openWorkroom({ provide: ActionsProvider, useClass: ActionsProvider });
    const { Store, currentRegister } = workroom.state;
    const action = Object.assign(TestBed.inject(ModelFactory).createAction(), { Type, TriggerAction: trigger });
    // Replaces the store's actions within the same array. The register then refers to the single
    // one left by its id.
    Store?.Actions.splice(0, Infinity, action);
    if (currentRegister) currentRegister.RegisterActions = [action.ActionId];
    return workroom;
  }

  it('have their marks stored and shown after units were processed', async () => {
    const workroom = await openWithAction(ActionType.MARKALLCOLLECTED, TriggerAction.TRANSACTION_DONE);
    const sale = await workroom.order({ state: 'paid' });
    await outcome(workroom.service.processTransactionDetail(sale, by(100), units(sale, 1, 2, 3)));
    // The action runs on after the processing call has ended. Paid, done and now marked as
    // collected, the sale becomes completed, first in the store and then on the screen.
    await expect.poll(async () => (await workroom.stored(sale)).IsCompleted).toBe(true);
    await expect.poll(() => sale.IsCompleted).toBe(true);
  });

  it('have their marks stored after a collection', async () => {
    const workroom = await openWithAction(ActionType.MARKALLDONE, TriggerAction.ITEM_COLLECTION);
    const sale = await workroom.order({ state: 'paid' });
    // Answers the dialog for notes at once, as the collection would otherwise wait for a user.
    vi.spyOn(TestBed.inject(WorkDialogs), 'askCollectionNotes').mockReturnValue(of('N/A'));
    await TestBed.inject(UnitCollector).collect(sale, units(sale, 1, 2, 3));
    // The collection comes first here and the work is marked as done by the action it sets off, so
    // completion depends on that second change being stored too.
    await expect.poll(async () => (await workroom.stored(sale)).IsCompleted).toBe(true);
  });
});
