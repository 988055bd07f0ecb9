/*
 * Checks how the adapter reads typed dates and times and how its output follows the store. The
 * date cases load the culture and set the store before injecting the adapter, which takes its
 * locale on construction. Only `Date` is faked, so other timers keep running.
 */
import { TestBed } from '@angular/core/testing';
import { useCulture } from '@core/utilities/dates';
import type { Store } from '@model/store/store';
import { setUpWidgets } from '@www/testing/render';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { StoreDateAdapter } from './store-date-adapter';

describe('StoreDateAdapter', () => {
  // Two figures mean up to twenty years ahead.
  beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: new Date(2025, 2, 12, 10) }));
  afterEach(() => void vi.useRealTimers());

  // With the year faked as 2025, '62' would be 2062, beyond the limit of 2045, and so becomes
  // 1962. 31 April and a year of three digits fail the strict parse.
  it.each([
    [undefined, '5/4/2025', '2025-04-05'],
    ['en-US', '5/4/25', '2025-05-04'],
    ['en-US', '2025-04-05', '2025-04-05'],
    ['de-DE', '05.04.2025', '2025-04-05'],
    ['sv-SE', '2025-04-05', '2025-04-05'],
    ['Cy-az-AZ', '05.04.2025', '2025-04-05'],
    ['en-AU', '5/4/62', '1962-04-05'],
    ['en-AU', '31/4/2025', 'Invalid Date'],
    ['en-AU', '5/4/202', 'Invalid Date'],
    ['en-AU', 'soon', 'Invalid Date'],
  ])('in %s reads %s as %s', async (Culture, typed, expected) => {
    await useCulture(Culture);
    setUpWidgets().Store = Culture ? ({ Culture } as Store) : undefined;
    expect(TestBed.inject(StoreDateAdapter).parse(typed)?.format('YYYY-MM-DD')).toBe(expected);
  });

  // '12am' is hour 0, as 12 % 12 is 0, and an hour above 12 is refused beside a half of the day.
  it.each([
    ['2:05 PM', '14:05'],
    ['12am', '00:00'],
    ['14:05', '14:05'],
    ['13 pm', 'Invalid Date'],
  ])('reads the time %s as %s', (typed, expected) => {
    setUpWidgets();
    expect(TestBed.inject(StoreDateAdapter).parseTime(typed)?.format('HH:mm')).toBe(expected);
  });

  it('starts Australian, on Monday, and follows the store that is loaded later', () => {
    const state = setUpWidgets();
    const adapter = TestBed.inject(StoreDateAdapter);
    const shown = () => [adapter.format(adapter.createDate(2025, 3, 5), 'L'), adapter.getFirstDayOfWeek()];
    expect(shown()).toEqual(['05/04/2025', 1]);

    state.Store = { Culture: 'en-US', FirstDayOfWeek: 0 } as Store;
    // The locale is set by an effect, which needs this tick; the first weekday is read from the
    // store at each call.
    TestBed.tick();
    expect(shown()).toEqual(['04/05/2025', 0]);
    expect(adapter.getDayOfWeekNames('short')[0]).toBe('Sun');
  });
});
