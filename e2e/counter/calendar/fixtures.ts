import type { TestCompany } from '@backend/testing/controls-client';
import type { OrderRequest } from '@backend/testing/controls-types';
import type { Page } from '@playwright/test';
import dayjs from 'dayjs';
import { test as base } from '../../fixtures';
import { Calendar } from '../../pages/calendar';

export { expect } from '../../fixtures';

/** In the browser it is eight in the morning on a Wednesday. It is one gone by, so that the session's token still holds. */
const today = () => dayjs().subtract(1, 'week').day(3).startOf('day');

/** Only the date is moved. Playwright's clock fakes the timers too, and under load fires some that were cancelled. */
export async function setToday(page: Page): Promise<void> {
  const moveDate = (offset: number) => {
    const realNow = Date.now.bind(Date);
    Date.now = () => realNow() + offset;
    window.Date = new Proxy(Date, {
      construct: (real, given, made) => Reflect.construct(real, given.length ? given : [Date.now()], made) as Date,
    });
  };
  await page.addInitScript(moveDate, today().hour(8).diff(dayjs()));
}

/** An ISO time, some days after that Wednesday. */
export function at(hour: number, days = 0): string {
  return today()
    .add(days, 'day')
    .hour(Math.floor(hour))
    .minute(Math.round((hour % 1) * 60))
    .toISOString();
}

export interface Sale extends Record<string, unknown> {
  TransactionId: string;
  TransactionDetails: Record<string, unknown>[];
}

export function addOrder(backend: TestCompany, order: Partial<OrderRequest>): Promise<Sale> {
  return backend.addOrder({ customer: 'Alice Morgan', lines: [{ item: 'Hem trousers' }], ...order });
}

/** A booking with Marco today. */
export function addBooking(backend: TestCompany, hour: number, order: Partial<OrderRequest> = {}): Promise<Sale> {
  const lines = [{ item: 'Shorten sleeves', bookedAt: at(hour), bookedWith: backend.users.manager.userId }];
  return addOrder(backend, { type: 2, lines, ...order });
}

export const test = base.extend<{ calendar: Calendar; alerts: string[] }>({
  calendar: async ({ page }, use) => {
    await setToday(page);
    await use(new Calendar(page));
  },

  alerts: async ({ page }, use) => {
    const alerts: string[] = [];
    page.on('dialog', (alert) => {
      alerts.push(alert.message());
      void alert.dismiss();
    });
    await use(alerts);
  },
});
