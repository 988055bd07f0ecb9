/*
 * Checks that the lines of an appointment keep following one another in time as lines are added,
 * dropped, moved, given to somebody else or confirmed as add-ons. Each case is a small story in
 * words, such as "add dress, drop dress", whose steps run one after another on a booking that
 * starts at 10:00. The outcome is read from the sale as one string of names and hours, so the
 * order of the lines is checked too.
 */
import { TestBed } from '@angular/core/testing';
import { TransactionType } from '@core/state/transaction-type';
import { dayjs } from '@core/utilities/dates';
import { filled } from '@model/entity';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { expect, it, vi } from 'vitest';
import { confirmAddOns } from '../item-grid/confirm-add-ons';
import { openCounter } from '../testing/counter';
import { LineDialogs } from './line-dialogs';
import { LineEditing } from './line-editing';

/** Marco has time from 10:00 on. The dress takes 35 minutes, the trousers 20, each unit of care 30, and the polish none. */
async function openDiary() {
  const { add, factory, item, sale } = await openCounter();
  Object.assign(sale, { TransactionType: TransactionType.Booking, BookingWith: 'Marco' });
  sale.BookingDateTime = dayjs('2026-03-02T10:00');
  // The short names have no spaces, because the steps of a story are split at spaces.
  const names = { dress: 'Hem dress', trousers: 'Hem trousers', waist: 'Take in waist', polish: 'Wool wash' };
  for (const [name, full] of Object.entries(names)) item(full).Name = name;
  const care = Object.assign(item('Same day'), { Name: 'care', ProgressTracking: true, TurnaroundTimeMinutes: 30 });

  const editing = TestBed.inject(LineEditing);
  // Finds the first line of that name, so a story should not hold two lines of the same item.
  const lineOf = (name: string) => sale.TransactionDetails.filter(({ Item }) => Item.Name === name)[0];
  const edit = async (name: string, fields: Partial<TransactionDetail>) => {
    const edited = Object.assign(filled(factory.createTransactionDetail(), lineOf(name)), fields);
    // Stands in for the dialog only: it returns the changed copy, and the real showDetail writes
    // it back and moves the lines that follow.
    vi.spyOn(TestBed.inject(LineDialogs), 'edit').mockResolvedValue(edited);
    await editing.showDetail(lineOf(name));
  };
  const steps: Record<string, (name: string, value: string) => unknown> = {
    add: (name) => add(name),
    drop: (name) => editing.removeItem(lineOf(name)),
    move: (name, time) => edit(name, { BookingDateTime: dayjs(`2026-03-02T${time}`) }),
    give: (name, BookingWith) => edit(name, { BookingWith }),
    // The count comes in the place of the name: "confirm 2" has no third word.
    confirm: (count) => {
      care.addOnQuantity = Number(count);
      confirmAddOns(sale, 0, [care]);
    },
  };
  return { sale, steps };
}

// With two units of care, the dress runs from 10:00 to 10:35 and the care for 60 minutes to 11:35,
// when the trousers begin. With one unit they begin at 11:05, and with none at 10:35. A line moved
// to 11:00 leaves a pause, and keeps its hour when the dress before it is dropped.
it.each([
  ['the right service after a wrong one', 'add dress, add trousers, drop dress', 'trousers 10:00'],
  [
    'the others, when the first is called off',
    'add waist, add dress, add trousers, drop waist',
    'dress 10:00, trousers 10:35',
  ],
  ['one in place of two', 'add dress, add trousers, drop dress, drop trousers, add waist', 'waist 10:00'],
  [
    'one in place of two, the last first',
    'add dress, add trousers, drop trousers, drop dress, add waist',
    'waist 10:00',
  ],
  ['another one after it was moved', 'add dress, move dress 14:00, drop dress, add waist', 'waist 14:00'],
  ['what comes after a pause', 'add dress, add trousers, move trousers 11:00, drop dress', 'trousers 11:00'],
  ['what somebody else does', 'add dress, add trousers, give trousers Ana, drop dress', 'trousers 10:35'],
  ['what comes after goods', 'add dress, add polish, add trousers', 'dress 10:00, polish -, trousers 10:35'],
  [
    'what begins together with goods, as after a booking online',
    'add dress, add polish, move polish 10:35, give polish Marco, add trousers, drop dress',
    'polish 10:00, trousers 10:00',
  ],
  ['confirmed add-ons', 'add dress, confirm 2, add trousers', 'dress 10:00, care 10:35, trousers 11:35'],
  [
    'what comes after fewer add-ons',
    'add dress, confirm 2, add trousers, confirm 1',
    'dress 10:00, care 10:35, trousers 11:05',
  ],
  ['what comes after no add-on', 'add dress, confirm 2, add trousers, confirm 0', 'dress 10:00, trousers 10:35'],
])('keeps the hour of %s', async (_, told, expected) => {
  const { sale, steps } = await openDiary();
  for (const step of told.split(', ')) {
    const [verb, name, value] = step.split(' ');
    // Each step is awaited, as the next one builds on the hours it leaves.
    await steps[verb](name, value);
  }
  const booked = sale.TransactionDetails.map(
    ({ BookingDateTime, Item }) => `${Item.Name} ${BookingDateTime?.format('HH:mm') ?? '-'}`,
  );
  expect(booked.join(', ')).toBe(expected);
});
