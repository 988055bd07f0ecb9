import { TransactionType } from '@core/state/transaction-type';
import dayjs from 'dayjs';
import type { StoreContext } from '../frame/context';
import { STREETS, SUBURBS } from '../maps/gazetteer';
import { registers } from '../settings/settings-records';
import { companies, companyOf } from '../stores/store-records';
import type { OrderRequest } from '../testing/controls-types';
import { openCounter } from './counter';
import { placeOrder } from './place-order';

const ROUTE_CREDIT = 20;
const DAYS_AROUND_TODAY = [-1, 0, 1, 2, 3];
const SUNDAY = 0;

/** A day's fittings: hour, item and who takes it. The second overlaps the first. */
const FITTINGS = [
  [9.5, 'Shorten sleeves', 1],
  [10, 'Hem dress', 1],
  [11, 'Take in waist', 0],
  [13.5, 'Hem trousers', 2],
  [15, 'Shorten sleeves', 0],
] as const;

/** A day's round: hour, item, and whether it is ready to go back. */
const ROUND = [
  [9, 'Doona Queen', false],
  [10, 'Coat', false],
  [11.5, 'Dinner suit', true],
  [14, 'Evening gown', true],
  [15.5, 'Blanket', false],
] as const;

/** Fills the first store's calendars around today, and lets its registers plan on them. */
export function addDiary([context, ...others]: StoreContext[], people: { customerIds: string[]; userIds: string[] }) {
  const counter = openCounter(context);
  const today = dayjs(context.now).startOf('day');
  const at = (day: number, hour: number) =>
    today
      .add(day, 'days')
      .add(hour * 60, 'minutes')
      .toISOString();
  const staff = (index: number) => people.userIds[index % people.userIds.length];
  let taken = 0;
  const place = (order: OrderRequest) =>
    placeOrder(context, counter, { ...order, customerId: people.customerIds[taken++ % people.customerIds.length] });

  const openDays = DAYS_AROUND_TODAY.filter((day) => today.add(day, 'days').day() !== SUNDAY);
  for (const day of openDays) {
    FITTINGS.forEach(([hour, item, tailor], index) => {
      const lines = [{ item, bookedAt: at(day, hour), bookedWith: staff(tailor) }];
      place({ type: TransactionType.Booking, lines, confirmed: index < FITTINGS.length - 1 });
    });
    // What is paid for was ordered days ago, or today's takings would stand out.
    const ordered = { at: at(day - 4, 12) };
    if (day >= 0)
      place({ ...ordered, lines: [{ item: 'Take in waist', quantity: 2 }], state: 'paid', dueAt: at(day, 15) });
    for (const [hour, item, isReady] of ROUND) {
      const address = `${10 + taken} ${STREETS[taken % STREETS.length]} ${SUBURBS[taken % SUBURBS.length].name}`;
      const trip = (days: number) => ({ at: at(day + days, hour), by: staff(2), address });
      place({
        lines: [{ item }],
        pickup: trip(isReady ? -3 : 0),
        delivery: trip(isReady ? 0 : 3),
        ...(isReady ? { ...ordered, state: 'ready', dueAt: at(day, hour) } : { type: TransactionType.PickupDelivery }),
      });
    }
  }

  // A school's uniforms, brought in over the last week and all wanted on one day.
  const rushDay = openDays.at(-1) ?? 0;
  for (const [index, quantity] of [14, 18, 12, 20, 16].entries()) {
    const lines = [{ item: 'Hem trousers', quantity }];
    place({ lines, state: 'paid', paidBy: 'Card', at: at(-2 - index, 11 + index / 2), dueAt: at(rushDay, 8 + index) });
  }

  for (const register of registers.list(context)) {
    registers.update(context, register, {
      AllocationOnPayPage: true,
      ShowSetDueOnCalendar: true,
      OutsourcingSettingsJson: JSON.stringify({ StoreIds: others.map(({ storeId }) => storeId) }),
    });
  }
  companies.update(context, companyOf(context), { PrePaidRouteCalculationBalance: ROUTE_CREDIT });
}
