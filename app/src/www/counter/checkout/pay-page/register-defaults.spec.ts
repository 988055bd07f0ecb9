import { TestBed } from '@angular/core/testing';
import { TransactionType } from '@core/state/transaction-type';
import { dayjs } from '@core/utilities/dates';
import { openCounter } from '@www/counter/sale/testing/counter';
import { expect, it } from 'vitest';
import { RegisterDefaults } from './register-defaults';

it('offers a trip anew that has passed while the sale waited, and keeps one that was entered once it was over', async () => {
  const { sale } = await openCounter();
  const [begun, passed, earlier] = [2, 1, 3].map((days) => dayjs().subtract(days, 'days'));
  const trips = { PickupDateTime: passed, DeliveryDateTime: earlier };
  Object.assign(sale, { TransactionType: TransactionType.PickupDelivery, TransactionDateTime: begun, ...trips });
  TestBed.runInInjectionContext(() => new RegisterDefaults()).setRegisterDefaults(sale);
  expect(sale.PickupDateTime?.isSame(dayjs(), 'day')).toBe(true);
  expect(sale.DeliveryDateTime).toBe(earlier);
});
