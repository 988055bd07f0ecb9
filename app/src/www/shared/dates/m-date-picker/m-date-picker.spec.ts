import { Component, signal } from '@angular/core';
import { dayjs, type Dayjs } from '@core/utilities/dates';
import type { StoreUser } from '@model/access/store-user';
import type { Store } from '@model/store/store';
import { KIT } from '@shared/kit';
import { render, setUpWidgets } from '@www/testing/render';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { MDatePicker } from './m-date-picker';

@Component({
  imports: [KIT],
  template: `
    <form #form="ngForm">
      <button [disabled]="form.invalid">Save</button>
      @if (isAsked()) {
        <m-date-picker datePickerPlaceHolder="Birthday" [initialize]="false" [fromDate]="null" [filter]="isPast" />
      }
    </form>
  `,
})
class Birthday {
  readonly isAsked = signal(true);
  protected readonly isPast = (day: Dayjs) => day.isBefore(dayjs());
}

@Component({
  imports: [KIT],
  template: '<m-date-picker mode="range" [(fromDate)]="from" [(toDate)]="to" />',
})
class Month {
  readonly from = signal(dayjs().startOf('day'));
  readonly to = signal(dayjs().startOf('day'));
}

const button = (name: string) => page.getByRole('button', { name, exact: true });
const type = async (name: string, text: string) => {
  await page.getByRole('textbox', { name }).fill(text);
  await userEvent.keyboard('{Tab}');
};

async function show(
  inputs: Partial<Record<keyof MDatePicker, unknown>>,
  { Culture = 'en-AU', FirstDayOfWeek = 1, days = -1 } = {},
) {
  const state = setUpWidgets();
  state.Store = { Culture, FirstDayOfWeek } as Store;
  state.currentStoreUser = { getDaysAccess: () => days } as unknown as StoreUser;
  const picker = (await render(MDatePicker, inputs)).componentInstance;
  const sent: string[] = [];
  picker.fromDateChange.subscribe((date) => sent.push(`from ${date.format('YYYY-MM-DD HH:mm')}`));
  picker.toDateChange.subscribe((date) => sent.push(`to ${date.format('YYYY-MM-DD HH:mm')}`));
  picker.dateChange.subscribe(() => sent.push('change'));
  return sent;
}

describe('MDatePicker', () => {
  beforeEach(
    () => void vi.useFakeTimers({ toFake: ['Date'], now: new Date(2025, 2, 12, 10), shouldAdvanceTime: true }),
  );
  afterEach(() => void vi.useRealTimers());

  it.each([
    ['en-AU', '2025-04-03'],
    ['en-US', '2025-03-04'],
  ])('reads a typed date in the order of %s, and sends to, from, change', async (Culture, day) => {
    const sent = await show({}, { Culture });
    await type('Select a date', '3/4/2025');
    expect(sent).toEqual([`to ${day} 23:59`, `from ${day} 00:00`, 'change']);
  });

  it('has a typed date replace the one that stands there', async () => {
    const sent = await show({});
    await expect.element(page.getByRole('textbox')).toHaveValue('12/03/2025');
    await page.getByRole('textbox').click();
    await userEvent.keyboard('3/4/2025{Tab}');
    expect(sent).toContain('from 2025-04-03 00:00');
  });

  it('shows its date again when it was emptied, and its host goes on with it', async () => {
    const sent = await show({});
    await type('Select a date', '');
    await expect.element(page.getByRole('textbox')).toHaveValue('12/03/2025');
    expect(sent).toEqual([]);

    await type('Select a date', '3/4/2025');
    await type('Select a date', '');
    await expect.element(page.getByRole('textbox')).toHaveValue('03/04/2025');
  });

  it('says why it does not take a typed date', async () => {
    const sent = await show({ filter: () => false });
    await type('Select a date', '3/4/2025');
    await expect.element(page.getByText('This date cannot be chosen')).toBeVisible();
    await type('Select a date', '5/3');
    await expect.element(page.getByText('Enter the date like', { exact: false }).first()).toBeVisible();
    expect(sent).toEqual([]);
  });

  it('holds up the form around it while its date cannot be read, or is refused', async () => {
    setUpWidgets();
    const { isAsked } = (await render(Birthday, {})).componentInstance;
    const save = button('Save');
    await type('Birthday', '5/3');
    await expect.element(save).toBeDisabled();
    await type('Birthday', '5/3/62');
    await expect.element(save).toBeEnabled();
    await expect.element(page.getByRole('textbox')).toHaveValue('05/03/1962');
    await type('Birthday', '5/3/2062');
    await expect.element(save).toBeDisabled();
    await type('Birthday', '5/3/1962');
    await expect.element(save).toBeEnabled();
    await type('Birthday', '5/3/2062');
    await expect.element(save).toBeDisabled();
    isAsked.set(false);
    await expect.element(save).toBeEnabled();
  });

  it("locks typing and earlier days under the role's day limit", async () => {
    await show({}, { days: 3, FirstDayOfWeek: 3 });
    await expect.element(page.getByRole('textbox')).toHaveAttribute('readonly');
    await button('Open calendar').click();
    await expect.element(button('9 March 2025')).toHaveAttribute('aria-disabled', 'true');
    await expect.element(button('10 March 2025')).not.toHaveAttribute('aria-disabled');
    expect(document.querySelector('mat-calendar th')?.textContent).toContain('Wednesday');
  });

  it.each([
    ['a day', 'range', 12, 12, ['from 2025-03-13 00:00', 'to 2025-03-13 00:00', 'change']],
    ['days until today', 'range', 5, 12, ['to 2025-03-13 00:00', 'change']],
    ['days that are over', 'range', 5, 11, []],
    ['a date that somebody has entered', 'single', 12, 12, []],
  ])('goes on with the new day after midnight where it shows %s', async (_, mode, from, to, expected) => {
    vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'], now: new Date(2025, 2, 12, 23, 59) });
    const on = (day: number) => dayjs().date(day);
    const sent = await show({ mode, fromDate: on(from).startOf('day'), toDate: on(to).endOf('day') });
    vi.advanceTimersByTime(120_000);
    expect(sent).toEqual(expected);
  });

  it('keeps a range that was typed on its last day, while its host goes on with today otherwise', async () => {
    vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'], now: new Date(2025, 2, 31, 23, 59) });
    setUpWidgets().Store = { Culture: 'en-AU' } as Store;
    const { from, to } = (await render(Month, {})).componentInstance;
    const days = () => [from(), to()].map((day) => day.format('D/M'));
    await type('Start date', '1/3/2025');
    await expect.poll(days).toEqual(['1/3', '31/3']);
    vi.advanceTimersByTime(120_000);
    expect(days()).toEqual(['1/3', '31/3']);
  });

  it('takes both dates of a range whose second one is typed at once, and slowly', async () => {
    setUpWidgets().Store = { Culture: 'en-AU' } as Store;
    const { from, to } = (await render(Month, {})).componentInstance;
    await page.getByRole('textbox', { name: 'Start date' }).click();
    await userEvent.keyboard('10/3/2025{Tab}2');
    await new Promise((resolve) => setTimeout(resolve, 400));
    await userEvent.keyboard('0/3/2025{Tab}');
    await expect.poll(() => [from(), to()].map((day) => day.format('D/M'))).toEqual(['10/3', '20/3']);
    await expect.element(page.getByText('Enter each date', { exact: false })).not.toBeInTheDocument();
  });

  it('steps by days, but not past the day limit', async () => {
    const sent = await show({ mode: 'singleextra' }, { days: 2 });
    await button('Previous day').click();
    await button('Previous day').click();
    await button('Today').click();
    expect(sent).toEqual(['from 2025-03-11 00:00', 'change', 'from 2025-03-12 00:00', 'change']);
  });

  it("labels a week from the store's first day and sends the stepped date itself", async () => {
    const sent = await show({ mode: 'week', fromDate: new Date(2025, 2, 7) }, { FirstDayOfWeek: 5 });
    await button('Previous week').click();
    await expect.element(button('28 - 6 Mar, 2025')).toBeVisible();
    expect(sent).toEqual(['from 2025-02-28 00:00', 'change']);
  });

  it('reports a picked range once, and another that follows at once', async () => {
    const sent = await show({ mode: 'range' });
    for (const [first, last] of [
      [3, 5],
      [6, 7],
    ]) {
      await button('Open calendar').click();
      await button(`${first} March 2025`).click();
      await button(`${last} March 2025`).click();
      await expect
        .poll(() => sent.splice(0))
        .toEqual([`from 2025-03-0${first} 00:00`, `to 2025-03-0${last} 00:00`, 'change']);
    }
  });

  it('goes on with the date before where one of a range was emptied', async () => {
    const sent = await show({ mode: 'range', fromDate: new Date(2025, 2, 3), toDate: new Date(2025, 2, 5) });
    await type('Start date', '');
    await expect.element(page.getByRole('textbox', { name: 'Start date' })).toHaveValue('03/03/2025');
    await type('End date', '6/3/2025');
    await expect.poll(() => sent.slice(-3)).toEqual(['from 2025-03-03 00:00', 'to 2025-03-06 00:00', 'change']);
  });

  it('says what is wrong with a range, and takes it once the other date has put it right', async () => {
    const sent = await show({ mode: 'range', fromDate: new Date(2025, 2, 3), toDate: new Date(2025, 2, 5) });
    await type('Start date', '10/3/2025');
    await expect.element(page.getByText('The end is before the start')).toBeVisible();
    await type('End date', '11/3/2025');
    await expect.poll(() => sent).toEqual(['from 2025-03-10 00:00', 'to 2025-03-11 00:00', 'change']);
    await expect.element(page.getByText('The end is before the start')).not.toBeInTheDocument();
  });

  it('refuses a range of more whole months than allowed', async () => {
    const sent = await show({ mode: 'range', limitByMonths: 3, fromDate: new Date(2025, 0, 1) });
    await type('End date', '1/5/2025');
    await expect.element(page.getByText("'Start date' must be within 3 months of 'End date.'")).toBeVisible();
    await expect.element(page.getByText('At most 3 months')).toBeVisible();
    await type('End date', '30/4/2025');
    await expect.poll(() => sent).toEqual(['from 2025-01-01 00:00', 'to 2025-04-30 00:00', 'change']);
    await expect.element(page.getByText('At most 3 months')).not.toBeInTheDocument();
    await type('Start date', '31/12/2023');
    await expect.element(page.getByText('At most 3 months')).toBeVisible();
  });
});
