/*
 * Runs the subscriber dialog in a browser against a test counter and checks what it leaves behind
 * in the subscriber and in the cart. Each test opens the dialog on a stored weekly schedule, works
 * it by its labels and buttons, and waits for it to close before it looks at the result.
 */
import { TestBed } from '@angular/core/testing';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { dayjs } from '@core/utilities/dates';
import { Utilities } from '@core/utilities/utilities';
import { filled } from '@model/entity';
import { openCounter } from '@www/counter/sale/testing/counter';
import { firstValueFrom } from 'rxjs';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { NewEditSubscriber } from './new-edit-subscriber';

const NEXT_DUE = '2026-06-01T00:00:00.000Z';

/**
 * `fields` comes last in the record, so a test can replace any default. The nonzero `Id` makes
 * this a stored schedule, whose due dates the dialog must not reset.
 */
async function editStored(fields: object = {}) {
  const counter = await openCounter();
  counter.add('Shirt');
  const subscriber = filled(counter.factory.createSubscriber(), {
    Id: 1,
    Name: 'Weekly',
    Days: 7,
    IsRecurringTransaction: true,
    StoreId: counter.state.Store?.StoreId,
    StartDate: '2026-01-01T00:00:00Z',
    DueDateTime: NEXT_DUE,
    NextDueDateTime: NEXT_DUE,
    TransactionCopy: Utilities.stringify(counter.sale),
    ...fields,
  });
  const dialog = TestBed.inject(DialogProvider).openFullScreenNarrow(NewEditSubscriber);
  dialog.componentInstance.currentSubscriber.set(subscriber);
  // The wait for closing starts here, before any click, so that the one result cannot be missed.
  return { ...counter, subscriber, closed: firstValueFrom(dialog.afterClosed()) };
}

it('asks for an interval, and leaves the due dates of a stored schedule alone', async () => {
  const { subscriber, closed, toast } = await editStored();
  await page.getByLabelText('Interval days').fill('0');
  await page.getByRole('button', { name: 'Done' }).click();
  expect(toast).toHaveBeenCalledWith('Interval days, months or years must have a value.');

  await page.getByLabelText('Interval years').fill('1');
  await page.getByRole('button', { name: 'Done' }).click();
  // The dialog hands back the very object it was given, not a copy.
  expect(await closed).toBe(subscriber);
  expect(subscriber.NextDueDateTime?.toISOString()).toBe(NEXT_DUE);
});

it('bills nothing for a pause once it ends', async () => {
  // Five intervals of 7 days make 35, so a due date 33 days back next falls due 2 days from now.
  // The four periods in between and the first one are skipped.
  const { subscriber, closed } = await editStored({ IsActive: false, NextDueDateTime: dayjs().subtract(33, 'days') });
  await page.getByRole('checkbox', { name: 'Active' }).click();
  await page.getByRole('button', { name: 'Done' }).click();
  await closed;
  expect(subscriber.NextDueDateTime?.diff(dayjs().add(2, 'days'), 'minutes')).toBe(0);
});

it('carries extra data that was just typed into the cart', async () => {
  const { state, sale, closed } = await editStored();
  await page.getByRole('button', { name: 'Add extra data' }).click();
  await page.getByLabelText('Key').fill('Gate');
  await page.getByLabelText('Value').fill('4711');
  await page.getByRole('button', { name: 'Edit', exact: true }).click();
  await closed;

  expect(state.currentSubscriber?.ExtraDataArray).toEqual([{ Key: 'Gate', Value: '4711' }]);
  // The cart works on a transaction of its own, though the amount shows that the shirt came along
  // from the template.
  expect(state.currentTransaction).not.toBe(sale);
  expect(state.currentTransaction?.TotalDue).toBe(6.5);
});
