/*
 * Runs setRegisterDefaults on a sale that has waited and checks which dates it replaces, which it
 * keeps, and what address a trip gets. RegisterDefaults is not provided in root, so the tests
 * construct it inside the test injector's context, where its inject calls can resolve.
 */
import { TestBed } from '@angular/core/testing';
import { TransactionType } from '@core/state/transaction-type';
import { dayjs } from '@core/utilities/dates';
import { storedAddressText } from '@model/contact/address';
import { GoogleMapService } from '@shared/address/google-map-service';
import { openCounter } from '@www/counter/sale/testing/counter';
import { NEVER, of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { RegisterDefaults } from './register-defaults';

it('offers a trip anew that has passed while the sale waited, and keeps one that was entered once it was over', async () => {
  const { sale } = await openCounter();
  // Begun two days ago, the sale has outlived a pickup set for yesterday, but a delivery of three
  // days ago was already past when the sale began.
  const [begun, passed, earlier] = [2, 1, 3].map((days) => dayjs().subtract(days, 'days'));
  const trips = { PickupDateTime: passed, DeliveryDateTime: earlier };
  Object.assign(sale, { TransactionType: TransactionType.PickupDelivery, TransactionDateTime: begun, ...trips });
  TestBed.runInInjectionContext(() => new RegisterDefaults()).setRegisterDefaults(sale);
  expect(sale.PickupDateTime?.isSame(dayjs(), 'day')).toBe(true);
  // Compares by identity, so even an equal date put in its place would fail.
  expect(sale.DeliveryDateTime).toBe(earlier);
});

it('gives a quote another day once it has expired while it waited', async () => {
  const { sale } = await openCounter();
  // One minute is enough, because expiry is compared to the moment, not to the day as DueDateTime
  // is.
  Object.assign(sale, { TransactionType: TransactionType.Quote, ExpirationDateTime: dayjs().subtract(1, 'minute') });
  TestBed.runInInjectionContext(() => new RegisterDefaults()).setRegisterDefaults(sale);
  expect(sale.ExpirationDateTime?.isAfter()).toBe(true);
});

it.each(['that no map knows', 'without a map'])(
  'offers a trip the address of a customer who was chosen before it, also one %s',
  async (map) => {
    const { sale, contact } = await openCounter();
    // NEVER emits nothing and null makes the subscriber return early, so the address has to come
    // from the assignment made before the lookup.
    const position = map === 'without a map' ? NEVER : of(null);
    vi.spyOn(TestBed.inject(GoogleMapService), 'getLatLongByAddress').mockReturnValue(position);
    sale.Customer = await contact('Alice Morgan');
    sale.TransactionType = TransactionType.PickupDelivery;
    TestBed.runInInjectionContext(() => new RegisterDefaults()).setRegisterDefaults(sale);
    expect([sale.PickupAddress, sale.DeliveryAddress].map(storedAddressText)).toEqual(
      Array(2).fill('12 Wattle Street, Pyrmont, NSW 2009, Australia '),
    );
  },
);
