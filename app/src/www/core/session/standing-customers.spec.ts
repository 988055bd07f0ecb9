/*
 * Runs StandingCustomers against a test company, once with the company's contact cache on and once
 * with it off. Both tests start from openTill, which names a default customer on the current
 * register and hands back closures over the live state. One test reads twice and then cuts the
 * line; the other renames a group on the back-end and lets the cache's catch-up set off a new
 * read.
 */
import { TestBed } from '@angular/core/testing';
import type { TestCompany } from '@backend/testing/controls-client';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { signInTestSession } from '@www/testing/test-session';
import { describe, expect, it } from 'vitest';
import { ConnectionStatusProvider } from '../http/connection-status-provider';
import { StateProvider } from '../state/state-provider';
import { ContactCache } from '../storage/contact-cache';
import { StandingCustomers } from './standing-customers';

const HOTEL = 'Seaview Hotel';
const GUEST = 'Daniel Okafor';

async function openTill(cacheContacts: boolean) {
  const { backend } = await signInTestSession({ cacheContacts });
  const state = TestBed.inject(StateProvider);
  const register = state.currentRegister ?? expect.unreachable();
  register.DefaultCustomerId = (await backend.record<{ ContactId: string }>('Contacts', GUEST)).ContactId;
  const announced: string[] = [];
  const customers = TestBed.inject(StandingCustomers);
  // A Subject replays nothing, so this subscription has to stand before the first read().
  customers.usualKnown.subscribe(({ DisplayName }) => announced.push(DisplayName ?? ''));
  // Looks the state up afresh on each call, the usual customer first and then the groups, so it
  // can be polled.
  const known = () => [register.DefaultCustomer?.DisplayName, ...state.contactGroups.map((group) => group.DisplayName)];
  return { backend, state, customers, announced, known };
}

const loseLine = async (backend: TestCompany) => {
  await backend.goDown();
  // With this flag down, a contact that the device does not hold is not asked of the back-end
  // either.
  TestBed.inject(ConnectionStatusProvider).IsOnline = false;
};

describe.each([true, false])('where the company caches its customers: %s', (cacheContacts) => {
  it('they are known before the customers are loaded, once, and stay so without a line', async () => {
    const { backend, state, customers, announced, known } = await openTill(cacheContacts);
    await customers.read();
    // By now the usual customer is known before the read begins, so the name is announced once and
    // not twice.
    await customers.read();
    expect(known()).toEqual([GUEST, HOTEL]);
    expect(announced).toEqual([GUEST]);

    await loseLine(backend);
    await customers.read();
    expect(known()).toEqual([GUEST, HOTEL]);
    const guest = filled(TestBed.inject(ModelFactory).createContact(), state.currentRegister?.DefaultCustomer);
    expect(guest.GroupDisplayName).toBe(HOTEL);
  });

  it('they are read again once missed changes have come', async () => {
    const { backend, customers, known } = await openTill(cacheContacts);
    const cache = TestBed.inject(ContactCache);
    await cache.refresh();
    await customers.read();
    await backend.patch('Contacts', HOTEL, { DisplayName: 'Bayview' });
    cache.caughtUp.subscribe(() => void customers.read());
    await cache.catchUp();
    // The read set off by caughtUp is not awaited, hence the polling.
    await expect.poll(known).toEqual([GUEST, 'Bayview']);
  });
});
