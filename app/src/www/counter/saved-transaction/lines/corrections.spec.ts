/*
 * Runs Corrections against the workroom helper and compares what is on screen, what is stored and
 * which toasts were raised. The cases cover the statuses taken back, the rights of the role and a
 * save that does not go through. Several cases change only the copy on screen, so that it differs
 * from the stored one and shows which of the two a check reads.
 */
import { TestBed } from '@angular/core/testing';
import { Overtaken } from '@core/http/call-outcome';
import { describe, expect, it } from 'vitest';
import { openWorkroom, statusesOf } from '../testing/workroom';
import { Corrections } from './corrections';

describe('Corrections', () => {
  it('takes back done and completed with the first process, and progressed with the last', async () => {
    const { order, stored } = await openWorkroom();
    const sale = await order({ lines: [{ item: 'Shirt', quantity: 2 }], state: 'collected' });
    const [first, second] = sale.TransactionDetails[0].Processes;
    await TestBed.inject(Corrections).deleteProcess(sale, first);
    // One of the two processes is left, so PROGRESSED still holds. The collections were not
    // touched, so COLLECTEDBYCUSTOMER stays as well.
    expect(statusesOf(sale)).toEqual(['PAID', 'PROGRESSED', 'COLLECTEDBYCUSTOMER']);
    await TestBed.inject(Corrections).deleteProcess(sale, second);
    expect([statusesOf(await stored(sale)), sale.AveragePercentProcessed]).toEqual([
      ['PAID', 'COLLECTEDBYCUSTOMER'],
      0,
    ]);
  });

  it("lets a role delete only its own user's processes", async () => {
    const { order, setRole, toasts } = await openWorkroom();
    const sale = await order({ state: 'ready' });
    const [own, others] = sale.TransactionDetails[0].Processes;
    // This changes only the process on screen, which is enough: the owner is read from the process
    // passed in, before the stored copy is loaded.
    others.ProcessedByUserId = 'someone else';
    setRole({ canDeleteOtherProgress: false });
    for (const process of [others, own]) await TestBed.inject(Corrections).deleteProcess(sale, process);
    expect(toasts).toEqual(['Only the user who recorded this process can delete it.', 'The process was deleted.']);
  });

  it('checks the rights again on the reloaded transaction', async () => {
    const { order, stored, setRole, toasts } = await openWorkroom();
    const earlier = await order({ state: 'collected' });
    // Without statuses the copy on screen no longer looks completed, so the first check lets it
    // pass and only the check on the reloaded copy can refuse.
    earlier.TransactionStatuses = [];
    setRole({ canEditCompleted: false });
    await TestBed.inject(Corrections).deleteCollection(earlier, earlier.TransactionDetails[0].Collections[0]);
    expect(toasts).toEqual([expect.stringContaining('completed or voided')]);
    expect((await stored(earlier)).TotalItemCollected).toBe(3);
  });

  it('changes one date, and reports success only when it is saved', async () => {
    const { order, stored, backend, toasts, state } = await openWorkroom();
    const sale = await order({ state: 'collected' });
    const times = (copy = sale) => copy.TransactionDetails[0].Collections.map((row) => row.DateTimeCollected);
    const before = times();
    const edited = (await stored(sale)).TransactionDetails[0].Collections[1];
    edited.DateTimeCollected = '2020-01-02T03:04:00.000Z';

    // The first PUT is answered with status 200 but with Revision 0, which must count as overtaken
    // and not as saved. The second attempt goes through.
    await backend.fail({ method: 'PUT', status: 200, body: { Revision: 0 }, times: 1 });
    await TestBed.inject(Corrections).editCollection(sale, edited);
    expect([times(), toasts, state.IsBusy]).toEqual([before, [new Overtaken().message], false]);
    await TestBed.inject(Corrections).editCollection(sale, edited);
    // Only the row at index 1 may differ; the other dates have to survive the edit.
    expect(times(await stored(sale))).toEqual(before.with(1, edited.DateTimeCollected));
  });
});
