/*
 * Checks the board's choice of day through its methods alone, without rendering it.
 */
import { TestBed } from '@angular/core/testing';
import { MAT_DIALOG_DATA } from '@angular/material/dialog';
import { dayjs } from '@core/utilities/dates';
import { signInTestSession } from '@www/testing/test-session';
import { expect, it } from 'vitest';
import { CalendarBoard } from './calendar-board';

it('goes with a card to its new day, unless another day has been chosen while it was saved', async () => {
  const [monday, tuesday, friday] = ['2027-03-01', '2027-03-02', '2027-03-05'].map((day) => dayjs(day));
  const request = { provide: MAT_DIALOG_DATA, useValue: { eventType: 'pickup', selectedDate: monday } };
  await signInTestSession({}, [CalendarBoard, request]);
  const board = TestBed.inject(CalendarBoard);

  board.dateChanged(tuesday);
  // The second argument is the day that was selected when saving began. Tuesday has been chosen
  // since Monday, so the board stays there; in the next call the days agree and it moves to
  // Friday.
  board.follow(friday, monday);
  expect(board.selectedDate()).toBe(tuesday);
  board.follow(friday, tuesday);
  expect(board.selectedDate()).toBe(friday);
});
