/*
 * Renders the figures for one order, once as a booked line's card and once as a due order's card,
 * and expects the same total from both. The role is set first because the total is hidden without
 * that right.
 */
import { dayjs } from '@core/utilities/dates';
import { line, openShop, STATE_TAX } from '@model/transaction/testing/shop';
import { render } from '@www/testing/render';
import { expect, it } from 'vitest';
import { CalendarBooking } from '../grid/calendar-booking';
import { ColumnFigures } from './column-figures';

it.each(['a booked line', 'an order that is due'])('counts %s at what its customer pays', async (card) => {
  const { factory, sale, state } = openShop();
  Object.assign(state.currentStoreUser ?? {}, {
    Role: Object.assign(factory.createRole(), { canViewTransactionsTotalOnCalendar: true }),
  });
  // Tracking is needed for the due order's card, which would otherwise count no lines.
  const hem = line(100, { TransactionDetailTaxes: [STATE_TAX] }, { DueDateTimeTracking: true });
  const order = sale([hem], { SurchargeDiscountPercentage: -20 });
  const booked = card === 'a booked line' ? order.TransactionDetails[0] : undefined;
  const bookings = [new CalendarBooking(order, booked, dayjs(), 30, 15)];
  const screen = await render(ColumnFigures, { bookings });
  // 100 less 20 percent is 80, and the state tax brings it to 88.
  expect((screen.nativeElement as HTMLElement).textContent).toContain('Total: $88.00');
});
