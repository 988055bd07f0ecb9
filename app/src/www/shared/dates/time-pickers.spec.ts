/*
 * Drives the time dialog, the two date-and-time pickers and the delay editor through their
 * rendered buttons and fields. The clock is set to one Wednesday morning before each test, so that
 * the expected dates can be written out. `follow` collects what a picker emits, and where it is
 * called decides whether the opening offer is among it.
 */
import { TestBed } from '@angular/core/testing';
import { dayjs } from '@core/utilities/dates';
import { Delay } from '@model/settings/delay';
import { render, setUpWidgets } from '@www/testing/render';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { DateTimeChooser } from './date-time-chooser';
import { DelayPicker } from './delay-picker/delay-picker';
import { InlineDateTimePicker } from './inline-date-time-picker/inline-date-time-picker';
import { MDateTimePicker } from './m-date-time-picker/m-date-time-picker';
import { MTimePicker } from './m-time-picker/m-time-picker';

/**
 * Without `exact`, a name such as 2:30 would also match 12:30, and 2 April also 12 April.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * Both halves have the same twelve labels, so the group must tell them apart.
 */
const hour = (half: string, name: string) =>
  page.getByRole('group', { name: half }).getByRole('button', { name, exact: true });
const toggle = (name: string) => page.getByRole('switch', { name }).click();

/**
 * Returns the array at once and fills it as the picker emits. Emissions before the call are lost,
 * since an output does not repeat them.
 */
function follow(picker: DateTimeChooser): string[] {
  const sent: string[] = [];
  picker.dateTimeChange.subscribe((date) => sent.push(date.format('YYYY-MM-DD HH:mm')));
  return sent;
}

beforeEach(() => {
  // Months count from 0, so this is 12 March 2025 at 10:00. Only `Date` is faked: real timers keep
  // running for rendering and polling.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2025, 2, 12, 10), shouldAdvanceTime: true });
  setUpWidgets();
});
afterEach(() => void vi.useRealTimers());

describe('MTimePicker', () => {
  // Start 13 rules out the whole AM half and end 12 leaves only noon of the PM half. End 5 comes
  // before noon, so no PM hour remains.
  it.each([
    [9, 17, '9 10 11 12 1 2 3 4 5'],
    [13, 12, '12'],
    [0, 5, '12 1 2 3 4 5 6 7 8 9 10 11'],
  ])('offers from %i to %i the hours %s', async (start, end, expected) => {
    await render(MTimePicker, { start, end });
    const enabled = Array.from(document.querySelectorAll('.grid button:enabled'), (one) => one.textContent.trim());
    expect(enabled.join(' ')).toBe(expected);
  });

  it('gives 24-hour times from the grid, and takes only a typed hour of the day', async () => {
    const sent: string[] = [];
    const { componentInstance } = await render(MTimePicker, { hourOnly: true });
    componentInstance.timeChange.subscribe((time) => sent.push(time.format('HH:mm')));
    // With `hourOnly`, each of these clicks goes directly to `setTime` with minute 0. AM 12 is
    // hour 0, PM 12 is hour 12 and PM 1 is hour 13.
    for (const [half, label] of [
      ['AM', '12'],
      ['PM', '12'],
      ['PM', '1'],
    ])
      await hour(half, label).click();
    // One is no whole number, the other is just past the last hour, 23.
    for (const refused of ['7.5', '24']) {
      await page.getByLabelText('Hour').fill(refused);
      await expect.element(button('Set time')).toBeDisabled();
    }
    page.getByLabelText('Hour').element().dispatchEvent(new Event('change'));
    await expect.element(page.getByText('Enter an hour from 0 to 23')).toBeVisible();
    await page.getByLabelText('Hour').fill('7');
    await button('Set time').click();
    expect(sent).toEqual(['00:00', '12:00', '13:00', '07:00']);
  });
});

describe('date-and-time pickers', () => {
  it('starts at the delay, then asks for a day and a time', async () => {
    // One day on from 12 March, at the fixed hour, is 13 March 09:00, which the button shows
    // below.
    const delay = new Delay().copyFrom({ Days: 1, FixedHour: 9 });
    const fixture = await render(MDateTimePicker, { dateTime: dayjs(), delay, showDateTimePickerButton: true });
    // Subscribed after rendering, so the opening offer is missing from `sent` and only the user's
    // choice is expected.
    const sent = follow(fixture.componentInstance);
    await button('03/13/2025 09:00 AM').click();
    await expect.element(button('11 March 2025')).toHaveAttribute('aria-disabled', 'true');
    await button('20 March 2025').click();
    await hour('PM', '3').click();
    await button('3:05').click();
    await expect.poll(() => sent).toEqual(['2025-03-20 15:05']);
  });

  // The next Monday after the 12th is the 17th. Nine o'clock has passed at ten, so it moves to the
  // 13th. Skipping Wednesday, day 3, also gives the 13th, while skipping Sunday changes nothing
  // and so emits nothing.
  it.each([
    [{ FixedDay: 1 }, ['2025-03-17 10:00']],
    [{ FixedHour: 9 }, ['2025-03-13 09:00']],
    [{ SkipDays: [3] }, ['2025-03-13 10:00']],
    [{ SkipDays: [0] }, []],
  ])('offers on a Wednesday at ten, by the offset %j, %j', async (offset, expected) => {
    for (const Picker of [InlineDateTimePicker, MDateTimePicker]) {
      const fixture = TestBed.createComponent<DateTimeChooser>(Picker);
      // Must come before the inputs are set and the component settles, because the offer is
      // emitted during that first render.
      const sent = follow(fixture.componentInstance);
      fixture.componentRef.setInput('dateTime', dayjs());
      fixture.componentRef.setInput('delay', new Delay().copyFrom(offset));
      await fixture.whenStable();
      expect(sent).toEqual(expected);
    }
  });

  // In the first case pickup falls on Monday the 17th and delivery on the Thursday after, the
  // 20th. In the second, two days after the 17th is the 19th. In the third, delivery is four days
  // after the 12th, not five: the two spans are not added up.
  it.each([
    [{ FixedDay: 1 }, { FixedDay: 4 }, '2025-03-20 10:00'],
    [{ FixedDay: 1, FixedHour: 9 }, { Days: 2, FixedHour: 16 }, '2025-03-19 16:00'],
    [{ Days: 1 }, { Days: 4 }, '2025-03-16 10:00'],
  ])('offers a pickup on a Wednesday by %j, and its delivery by %j on %s', async (delayBefore, delay, expected) => {
    const fixture = TestBed.createComponent(MDateTimePicker);
    const sent = follow(fixture.componentInstance);
    for (const [name, value] of Object.entries({ dateTime: dayjs(), delay, delayBefore }))
      fixture.componentRef.setInput(name, value);
    await fixture.whenStable();
    // A single entry also shows that the pickup itself is not emitted.
    expect(sent).toEqual([expected]);
  });

  it('keeps the time on a new day, reports a time once, and stops going back at this month', async () => {
    const picker = (await render(InlineDateTimePicker, { dateTime: dayjs('2025-04-02T09:30') })).componentInstance;
    const sent = follow(picker);
    picker.dateClick.subscribe(() => sent.push('click'));
    await button('2 April 2025').click();
    await button('Previous month').click();
    await expect.element(button('Previous month')).toBeDisabled();
    await button('14 March 2025').click();
    await button('09:30 AM').click();
    await hour('PM', '2').click();
    await button('2:30').click();
    // The first click is on the day already chosen, so no date follows it. For 14 March the date
    // comes before the click and keeps 09:30. The dialog then adds 14:30 without a click on a day.
    await expect.poll(() => sent).toEqual(['click', '2025-03-14 09:30', 'click', '2025-03-14 14:30']);
  });
});

describe('DelayPicker', () => {
  it('edits the record in place, and replaces it when switched off', async () => {
    const delay = new Delay().copyFrom({ Days: 3, Hours: 2 });
    const replaced = vi.fn();
    // Subscribed from the start, so the single call expected at the end proves that the edits
    // before it replaced nothing.
    (await render(DelayPicker, { delay })).componentInstance.delayChange.subscribe(replaced);
    const days = page.getByLabelText('days', { exact: true });
    await days.fill('366');
    // Leaving the field comes first, then the message about 366, one above the limit.
    await userEvent.tab();
    await expect.element(page.getByText('0 to 365')).toBeVisible();
    await days.fill('4');
    await toggle('Fixed time');
    await button('Add skip day').click();
    await page.getByRole('combobox').click();
    await page.getByRole('option', { name: 'Saturday' }).click();
    await toggle('Fixed day');
    // Checks the very object passed in. Switching to a fixed time has set the two hours back to 0,
    // and Saturday is day 6.
    expect(delay).toMatchObject({ Days: 4, Hours: 0, FixedDay: 0, SkipDays: [6] });

    await page.getByRole('switch').first().click();
    expect(replaced.mock.calls).toEqual([[new Delay()]]);
  });

  it.each([
    [false, '0 to 365'],
    [true, 'up to 365'],
  ])('takes the day before, if it counts from a time to come: %s', async (mayBeAhead, limits) => {
    const delay = new Delay().copyFrom({ Days: 3 });
    await render(DelayPicker, { delay, mayBeAhead });
    const days = page.getByLabelText('days', { exact: true });
    for (const typed of ['-1', '-366']) {
      await days.fill(typed);
      await userEvent.tab();
      // Minus one is refused only without `mayBeAhead`; minus 366 is beyond the limit either way.
      const isRefused = !mayBeAhead || typed === '-366';
      await expect.element(days).toHaveAttribute('aria-invalid', String(isRefused));
      if (isRefused) await expect.element(page.getByText(limits, { exact: true })).toBeVisible();
    }
  });
});
