/*
 * Runs the models' own calls against a test back-end and checks what is stored or loaded
 * afterwards. Each test starts with `signIn`, which opens a session and hands out the back-end,
 * the loaded records and a store model filled from them. Calls that return an observable are
 * awaited through `firstValueFrom`, which also subscribes to them; effects that give the test
 * nothing to await are polled.
 */
import { TestBed } from '@angular/core/testing';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { StateProvider } from '@core/state/state-provider';
import { StorageProvider } from '@core/storage/storage-provider';
import { signInTestSession } from '@www/testing/test-session';
import { firstValueFrom } from 'rxjs';
import { describe, expect, it, vi } from 'vitest';
import type { Contact } from './contact/contact';
import { filled } from './entity';
import { ModelFactory } from './model-factory';

async function signIn() {
  const { backend, loaded } = await signInTestSession();
  const factory = TestBed.inject(ModelFactory);
  // Asks the storage provider again, so the test compares what a later load gives and not the
  // models it has just changed.
  const reload = () => firstValueFrom(TestBed.inject(StorageProvider).getCompanyAndStore());
  return { backend, loaded, factory, reload, store: filled(factory.createStore(), loaded.Store) };
}

describe('against the back-end', () => {
  it('a saved company and store keep their collections', async () => {
    const { loaded, factory, reload, store } = await signIn();
    // The new name goes into a copy, so `loaded.Company` still serves for the comparison below.
    const company = filled(factory.createCompany(), { ...loaded.Company, Name: 'New company' });
    store.Name = 'New store';
    expect(await company.saveCompany()).toBe(true);
    await firstValueFrom(store.submitChanges());

    // Saving the company must also update the session, without a reload.
    expect(TestBed.inject(StateProvider).Company?.Name).toBe('New company');
    expect(await reload()).toMatchObject({
      Company: { Name: 'New company', Users: loaded.Company.Users, Roles: loaded.Company.Roles },
      Store: { Name: 'New store', Taxes: loaded.Store.Taxes, Registers: loaded.Store.Registers },
    });
  });

  it('a preset is saved and deleted', async () => {
    const { factory, store } = await signIn();
    const preset = Object.assign(factory.createSelectNActionPreset(), { Name: 'Rack it' });
    // The reply is read by filling a fresh store with it, so a name can only come from the reply
    // and not from `store`.
    const namesIn = (reply: object | null) =>
      filled(factory.createStore(), reply).SelectNActionPresets.map(({ Name }) => Name);
    expect(namesIn(await firstValueFrom(store.savePreset<object>(preset)))).toContain('Rack it');
    expect(namesIn(await firstValueFrom(store.deletePreset<object>(preset)))).not.toContain('Rack it');
  });

  it('a saved contact is found by the subscriber and the invoice that name it', async () => {
    const { backend, factory } = await signIn();
    const contact = Object.assign(factory.createContact(), { DisplayName: 'Zoe Quinn' });
    await firstValueFrom(contact.saveContact());
    // The keys are read from the back-end's record; the next check shows that saving brought the
    // same ones into `contact`.
    const { ContactId, Id } = await backend.record<Contact>('Contacts', 'Zoe Quinn');
    expect(contact).toMatchObject({ ContactId, Id });

    // Both get nothing but the key, so the name has to be loaded.
    const subscriber = filled(factory.createSubscriber(), { ContactId });
    const invoice = filled(factory.createInvoice(), { ContactId });
    await subscriber.customerLoaded;
    expect(subscriber.Customer?.DisplayName).toBe('Zoe Quinn');
    // Nothing on the invoice is awaited here, so the tag is tried until the customer has arrived.
    await expect.poll(() => invoice.replaceTags('{DisplayName}')).toBe('Zoe Quinn');
  });

  it("a subscription's payment is reported, but no refund, and no silent line ends the report", async () => {
    const { backend, factory } = await signIn();
    const send = vi.spyOn(TestBed.inject(HttpServiceProvider), 'send');
    // Only the key is used; the subscriber itself is not saved in this test.
    const { SubscriberId } = factory.createSubscriber();
    const sale = Object.assign(factory.createTransaction(), { SubscriberId });
    // The refund goes first, and the match below also compares the number of records, so a
    // reported refund would spoil it.
    for (const amount of [-12.5, 12.5]) sale.processSubscription(amount);
    await expect
      .poll(() => backend.records('SubscriptionPayments'))
      .toMatchObject([{ SubscriberId, AmountPaid: 12.5 }]);
    // The flag is checked on the request, since the stored payment does not show it.
    expect(send).toHaveBeenCalledWith(expect.objectContaining({ waitsForAnswer: true }));
  });
});
