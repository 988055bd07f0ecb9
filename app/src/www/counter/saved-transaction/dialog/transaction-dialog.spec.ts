/*
 * Drives the transaction dialogs and the processing dialog through the browser page, as a user
 * would, on a workroom that supplies orders, roles, toasts and stored data. Most cases start a
 * dialog without awaiting it, act on its buttons, and then compare the screen, the toasts or the
 * stored transaction. Roles are changed partway through a test to show that permissions count at
 * the moment of the click. The processing cases instead keep the pending answer and await it at
 * the end.
 */
import { TestBed } from '@angular/core/testing';
import { dayjs } from '@core/utilities/dates';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { environment } from '@www/environments/environment';
import { describe, expect, it, onTestFinished } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { TransactionCalendar } from '../actions/transaction-calendar';
import { openWorkroom, outcome } from '../testing/workroom';
import { TransactionDialogs } from '../transaction-dialogs';
import { WorkDialogs } from '../work-dialogs/work-dialogs';

const button = (name: string | RegExp) => page.getByRole('button', { name });
/**
 * Takes the last match, so with several dialogs open the one added to the page last is read. Runs
 * of whitespace become one space, and without a match the result is undefined, which lets a poll
 * try again.
 */
const textOf = (selector: string) => [...document.querySelectorAll(selector)].at(-1)?.textContent.replace(/\s+/g, ' ');

describe('the transaction dialog', () => {
  it('shows a group as one block, and hides staff data and menus from a customer', async () => {
    const { order } = await openWorkroom();
    const lines = [
      { item: 'Jacket', addOns: ['Stain removal', 'Hand finish'] },
      { item: 'Wash and fold', amount: 2.5 },
    ];
    const sale = await order({ lines, customer: 'Ben Carter', state: 'inProgress', discount: 'Seniors 10%' });
    await TestBed.inject(TransactionDialogs).view(sale, { customerApp: true });

    await expect
      .poll(() => textOf('[aria-label=Jacket]'))
      .toMatch(/\$25\.00.*\+ 1 x Stain removal.*\+ 1 x Hand finish/);
    // An add-on belongs to the block of its item and must not form a group of its own.
    expect(page.getByRole('group', { name: 'Stain removal' }).query()).toBeNull();
    // The discount of 10% takes 3.70 from 37.00, which leaves 33.30; both the head and the totals
    // have to show the lowered amount.
    expect(textOf('transaction-view')).toMatch(/Total:\$33\.30.*2\.5kg.*Total: \$37\.00 \$33\.30/);
    expect(textOf('transaction-view')).not.toMatch(/Ben Carter|Olivia|Last Status|Process |Collect /);
  });

  it('closes at once for a role that may not see it', async () => {
    const { order, setRole, toasts } = await openWorkroom();
    setRole({ canViewTransactionDetail: false });
    expect(await TestBed.inject(TransactionDialogs).open(await order())).toBeNull();
    expect(toasts).toEqual([expect.stringContaining('permission')]);
  });

  it('books a line in the calendar, and keeps the removed booking in the edit history', async () => {
    // Stands in for the calendar: it writes a fixed time onto the line it is given and returns
    // that line, as if the user had picked a slot.
    const book = (_: unknown, line: TransactionDetail) =>
      Promise.resolve(Object.assign(line, { BookingDateTime: dayjs('2031-02-03T10:00') }));
    const { order, stored, setRole, toasts } = await openWorkroom({ provide: TransactionCalendar, useValue: { book } });
    environment.production = true;
    // The environment object is shared by the module, so the flag is put back even if the test
    // fails; otherwise it would leak into later tests.
    onTestFinished(() => void (environment.production = false));
    const sale = await order({ lines: [{ item: 'Take in waist', quantity: 3 }] });
    // Not awaited, since the promise settles when the dialog closes and the test has to click
    // inside it meanwhile. A rejection is swallowed so that it can't fail the run afterwards.
    void TestBed.inject(TransactionDialogs)
      .open(sale)
      .catch(() => undefined);

    await expect.poll(() => textOf('transaction-detail')).toContain('(1h 30min)');
    // Taken away after the dialog has opened: the first click must be refused with one toast and
    // the second, with the right restored, must book.
    setRole({ canEditTransaction: false });
    await button('Book / Allocate').click();
    expect(toasts).toEqual([expect.stringContaining('permission')]);
    setRole({ canEditTransaction: true });
    await button('Book / Allocate').click();
    // The booked time now serves as the button's label, which proves that the saved booking has
    // reached the screen.
    await button(/2031 10:00/).click();
    await page.getByRole('menuitem', { name: 'Delete booking' }).click();
    await button('Edit history').click();
    await page.getByRole('menuitem', { name: /Olivia Hart/ }).click();
    await expect.poll(() => textOf('transaction-view')).toContain('by: Olivia Hart');
    const { TransactionDetails, EditHistoryArray } = await stored(sale);
    expect(TransactionDetails[0].BookingDateTime).toBeFalsy();
    // One entry, although two saves took place: adding the booking writes no history, and the
    // removal stores the sale as it was before, still booked in 2031.
    expect(EditHistoryArray.map((entry) => entry.Object.TransactionDetails[0].BookingDateTime?.year())).toEqual([2031]);
  });

  it('shows an add-on that stands alone once, since it is charged', async () => {
    const { order } = await openWorkroom();
    const sale = await order({ lines: [{ item: 'Waterproofing' }] });
    void TestBed.inject(TransactionDialogs)
      .open(sale)
      .catch(() => undefined);
    // The match is undefined until the dialog is drawn, and toHaveLength fails on that, so the
    // poll waits. A second mention of the item would fail too.
    await expect.poll(() => textOf('transaction-detail')?.match(/Waterproofing/g)).toHaveLength(1);
  });

  it('leaves the line alone when a correction is refused', async () => {
    const { order, setRole, toasts } = await openWorkroom();
    setRole({ canEditCompleted: false });
    const sale = await order({ state: 'collected' });
    void TestBed.inject(TransactionDialogs)
      .open(sale)
      .catch(() => undefined);
    await button('(3 collected)').click();
    await button('Delete collection of #2').click();
    // One toast for the refusal, and all three collections still on the line: the permission has
    // to be checked before the sale in hand is touched.
    expect([toasts.length, sale.TransactionDetails[0].Collections.length]).toEqual([1, 3]);
  });
});

describe('the processing dialog', () => {
  it('takes whole percentages up to 100', async () => {
    await openWorkroom();
    const answer = outcome(TestBed.inject(WorkDialogs).askProcess());
    // Too high, not whole, and empty: each has to keep the button disabled.
    for (const text of ['101', '12.5', '']) {
      await page.getByLabelText('% Processed').fill(text);
      await expect.element(button('Mark done')).toBeDisabled();
    }
    // The limit holds upwards; a negative whole number is accepted and returned as it is.
    await page.getByLabelText('% Processed').fill('-20');
    await button('Mark done').click();
    expect(await answer).toMatchObject({ percentOrLabel: -20 });
  });

  it.each([true, false])(
    'for a role limited to steps, Enter and "Mark done" finish the work only without steps (%s)',
    async (hasSteps) => {
      const { state, setRole } = await openWorkroom();
      setRole({ canManuallyEnterProcessPercentage: false });
      // The register then refers to one label id that no step answers to, so the dialog has no
      // steps to offer.
      if (!hasSteps) Object.assign(state.currentRegister ?? {}, { RegisterProcessLabels: ['deleted'] });
      const answer = outcome(TestBed.inject(WorkDialogs).askProcess());
      await page.getByLabelText('Notes').fill('Steamed');
      // With steps the button is missing, since this role may finish only by choosing one. Without
      // steps it has to be there, or the work could not be finished.
      expect(button('Mark done').query() === null).toBe(hasSteps);
      // With steps Enter must leave the dialog open, so that the click on a step still decides the
      // answer. Without them Enter alone answers with 100.
      await userEvent.keyboard('{Enter}');
      if (hasSteps) await button('50% - Cleaned').click();
      const percentOrLabel = hasSteps ? state.Store?.ProcessLabels[0].ProcessLabelId : 100;
      expect(await answer).toMatchObject({ percentOrLabel, notes: 'Steamed' });
    },
  );
});
