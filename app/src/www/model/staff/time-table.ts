/*
 * Renders a staff timetable as plain text, one block under another, or as an HTML table with one
 * column for each day. Both forms share the heading, the shift text and the wording for a day
 * without a schedule, so they agree in content.
 */
import { Utilities } from '@core/utilities/utilities';
import type { Dayjs } from 'dayjs';
import { type Markup, markup } from '../tags/markup';
import type { Shift } from './user-schedule-range';

export interface TimeTableDay {
  date: Dayjs;
  /** Missing on a day without a schedule. */
  shifts?: Shift[];
  storeName?: string;
}

export const NO_SCHEDULE = 'No schedule';

const heading = (day: TimeTableDay) => day.date.format('ddd D MMM, YYYY');

export function shiftText({ FromHour, FromMin, ToHour, ToMin }: Shift): string {
  return `${Utilities.militaryToRegular(FromHour, FromMin)} - ${Utilities.militaryToRegular(ToHour, ToMin)}`;
}

export function timeTableText(days: readonly TimeTableDay[]): string {
  const dayLines = (day: TimeTableDay) => {
    // Missing shifts mean no schedule, while an empty list is a schedule without shifts and does
    // not get that wording. Without a store name an empty line takes its place.
    const schedule = day.shifts
      ? [...day.shifts.map(shiftText), day.storeName ? `Store: ${day.storeName}` : '']
      : [NO_SCHEDULE];
    // The two empty strings end the last line and add one blank line, so the blocks can be joined
    // without a separator.
    return [heading(day), '-'.repeat(16), ...schedule, '', ''];
  };
  return days.map((day) => dayLines(day).join(Utilities.NEWLINE)).join('');
}

export function timeTableHtml(days: readonly TimeTableDay[]): Markup {
  // Without days there is no table at all, not one with empty rows.
  if (days.length === 0) return markup``;
  const head = days.map((day) => markup`<th>${heading(day)}</th>`);
  const body = days.map((day) => markup`<td>${scheduleHtml(day)}</td>`);
  return markup`<table class="timetable"><thead><tr>${head}</tr></thead><tbody><tr>${body}</tr></tbody></table>`;
}

function scheduleHtml({ shifts, storeName }: TimeTableDay): Markup {
  if (!shifts) return markup`<span class="noschedule">${NO_SCHEDULE}</span>`;
  const store =
    storeName &&
    markup`<div class="store"><span class="storelable">Store: </span><span class="storename">${storeName}</span></div>`;
  return markup`${shifts.map((shift) => markup`<div class="shift">${shiftText(shift)}</div>`)}${store}`;
}
