/*
 * Checks how a subscriber rebuilds its template transaction, and how the template's dates move to
 * a later order. `planNextOrder` shifts all planned dates by one number of days, and
 * `planFirstOrder` calls it only if something planned would be over by the chosen start. In these
 * dates 5 January 2026, the day of the first order, is a Monday.
 */
import { dayjs } from '@core/utilities/dates';
import { describe, expect, it } from 'vitest';
import { filled } from '../entity';
import { CUSTOMER, line, openShop } from '../transaction/testing/shop';
import { planFirstOrder, planNextOrder } from './planned-days';

describe('a subscriber', () => {
  // A template is read only when the subscriber belongs to the signed-in store, so the one of
  // `north` stays empty with a total of 0.
  it.each([
    ['main', 30],
    ['north', 0],
  ])('of store %s has a template of %i without ledger rows', (StoreId, TotalDue) => {
    const template = {
      TransactionDetails: [line(30)],
      InStoreCredits: [{ Amount: -5 }],
      LoyaltyPoints: [{ Points: 5 }],
    };
    const source = { StoreId, Customer: CUSTOMER, StartDate: '2024-03-05', TransactionCopy: JSON.stringify(template) };
    const subscriber = filled(openShop().factory.createSubscriber(), source);
    expect(subscriber.Transaction).toMatchObject({ TotalDue, InStoreCredits: [], LoyaltyPoints: [] });
    expect(subscriber.StartDate?.date()).toBe(5);
    expect(subscriber.Customer?.getPhoneNumber()).toBe('');
  });

  // The month runs 120 days from 5 January to 5 May, rounded to 17 weeks or 119 days, so the
  // pickup stays on a Wednesday: 7 January becomes 6 May. Ten days is no whole number of weeks, so
  // there the exact 100 days count.
  it.each([
    ['of a week', { Days: 7 }, '2026-04-13T12:00', '2026-04-15T09:00', '2026-04-17T16:00'],
    ['of a month', { Months: 1 }, '2026-05-05T12:00', '2026-05-06T09:00', '2026-05-08T16:00'],
    ['of ten days', { Days: 10 }, '2026-04-15T12:00', '2026-04-17T09:00', '2026-04-19T16:00'],
  ])('%s has the dates of its next order when its template is changed months later', (_, interval, next, ...dates) => {
    const { factory } = openShop();
    const first = { TransactionDateTime: '2026-01-05T12:00', PickupDateTime: '2026-01-07T09:00' };
    const lines = [line(30, { BookingDateTime: '2026-01-09T16:00' })];
    const template = filled(factory.createTransaction(), { ...first, TransactionDetails: lines });
    planNextOrder(template, filled(factory.createSubscriber(), { ...interval, NextDueDateTime: next }), undefined);
    const shown = [
      template.TransactionDateTime,
      template.PickupDateTime,
      template.TransactionDetails[0].BookingDateTime,
    ];
    expect(shown.map((date) => dayjs(date).format('YYYY-MM-DDTHH:mm'))).toEqual([next, ...dates]);
  });

  // In the second case the work is due on the day it would come in. The start is 1.875 days later
  // than the first order, which rounds to 2, so 7 January becomes the 9th. In the third, 3 days
  // lead to Sunday the 11th, which is skipped. A pickup on the starting day may stay, as long as
  // its time is still ahead.
  it.each([
    ['as planned, while that is ahead', '2026-01-06T09:00', { DueDateTime: '2026-01-08T17:00' }, '2026-01-08T17:00'],
    ['with the same time for the work', '2026-01-07T09:00', { DueDateTime: '2026-01-07T17:00' }, '2026-01-09T17:00'],
    ['not on a closed day', '2026-01-08T09:00', { DueDateTime: '2026-01-08T17:00' }, '2026-01-12T17:00'],
    ['within the day', '2026-01-05T13:00', { DueDateTime: '2026-01-05T17:00' }, '2026-01-05T17:00'],
    ['when somebody is to come', '2026-01-08T07:00', { PickupDateTime: '2026-01-08T17:00' }, '2026-01-08T17:00'],
  ])('has its first order %s', (_, start, planned, expected) => {
    const { factory } = openShop();
    // Day 0 is Sunday, closed for due dates only.
    const register = filled(factory.createRegister(), { DueDateTimeDelay: JSON.stringify({ SkipDays: [0] }) });
    const template = filled(factory.createTransaction(), { TransactionDateTime: '2026-01-05T12:00', ...planned });
    planFirstOrder(template, { NextDueDateTime: dayjs(start), Days: 7 }, register);
    // Each case plans just one of the two dates, so the filter leaves that one.
    const [date] = [template.DueDateTime, template.PickupDateTime].filter(Boolean);
    expect(date?.format('YYYY-MM-DDTHH:mm')).toBe(expected);
  });
});
