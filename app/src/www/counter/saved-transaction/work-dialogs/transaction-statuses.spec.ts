/*
 * Checks what deleting a status does to a saved transaction, by clicking the delete buttons of the
 * rendered history and reading the stored result. One test follows a return, whose deletion must
 * reopen finished work; the other a void, whose deletion must be confirmed first. The mocked
 * questions stand for the user's answers.
 */
import { MatDialogRef } from '@angular/material/dialog';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { noteReturn } from '@model/transaction/what-is-left';
import { render } from '@www/testing/render';
import { of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openWorkroom, statusesOf } from '../testing/workroom';
import { TransactionStatuses } from './transaction-statuses';

it('puts what had come back on the work lists again when the return is deleted', async () => {
  const { backend, order, questions, stored } = await openWorkroom({ provide: MatDialogRef, useValue: {} });
  const sale = await order({ lines: [{ item: 'Shirt' }, { item: 'Trousers' }], state: 'paid' });
  const inBackend = () => backend.record('Transactions', sale.TransactionId);
  sale.addStatus(Status.RETURNED);
  // All but the first line have come back, so only the shirt is left to be done and collected.
  noteReturn(sale, sale.getRefundReturn(Status.RETURNED).TransactionDetails.slice(1));
  sale.markProcessed(100);
  sale.markCollected();
  await sale.saveWithOutcome();
  // The returned trousers do not hold the average down: the work counts as complete before the
  // deletion.
  expect(await inBackend()).toMatchObject({ Calc_AveragePercentProcessed: 100 });

  const shown = await stored(sale);
  expect(statusesOf(shown)).toEqual(expect.arrayContaining(['DONE', 'COLLECTEDBYCUSTOMER', 'COMPLETED']));
  await render(TransactionStatuses, { currentTransaction: shown });
  // Only the next question is answered with no; the second click gets the mock's usual answer.
  questions.mockReturnValueOnce(of(false));
  await page.getByRole('button', { name: 'Delete Returned' }).click();
  expect(statusesOf(await stored(sale)), 'kept when the question is answered with no').toContain('RETURNED');
  await page.getByRole('button', { name: 'Delete Returned' }).click();
  // The click does not wait for the save, so the stored version is read until the status has gone.
  await vi.waitFor(async () => expect(statusesOf(await stored(sale))).not.toContain('RETURNED'));
  const after = statusesOf(await stored(sale));
  // With the trousers back in the sale, none of the three statuses that declared it finished may
  // survive, and the average must drop below 100.
  expect(after.filter((name) => ['DONE', 'COLLECTEDBYCUSTOMER', 'COMPLETED'].includes(name))).toEqual([]);
  expect((await inBackend())['Calc_AveragePercentProcessed']).toBeLessThan(100);
});

it('asks before the status of a void goes, whose money stays given back', async () => {
  const { order, questions, stored } = await openWorkroom({ provide: MatDialogRef, useValue: {} });
  const sale = await order({ state: 'voided' });
  await render(TransactionStatuses, { currentTransaction: sale });
  questions.mockReturnValueOnce(of(false));
  await page.getByRole('button', { name: 'Delete Voided' }).click();
  // Exactly one question is expected, and it must name the void rather than the return.
  expect(questions.mock.calls).toEqual([expect.arrayContaining(['Is the void itself deleted?'])]);
  expect(statusesOf(await stored(sale))).toContain('VOIDED');
});
