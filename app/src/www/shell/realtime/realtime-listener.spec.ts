/*
 * Drives the realtime listener with hand-made messages against a signed-in test backend, then
 * checks the local realtime stream by itself. In the first group a plain Subject stands in for the
 * realtime service, so a sent message runs through the listener synchronously and its effect on
 * the shared state can be read on the next line. The cases cover changed items, items that are
 * still loading, a save that is still under way, contact balances and payment results. The last
 * test uses the real local stream instead, and therefore polls for what arrives.
 */
import { TestBed } from '@angular/core/testing';
import type { TestCompany } from '@backend/testing/controls-client';
import { StateProvider } from '@core/state/state-provider';
import type { Item } from '@model/catalogue/item';
import type { Contact } from '@model/contact/contact';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { LocalRealtime } from '@www/integrations/local/local-realtime';
import { Realtime } from '@www/integrations/realtime/realtime';
import { ItemWriter } from '@www/office/catalogue/item-editor/item-writer';
import { signInTestSession } from '@www/testing/test-session';
import { filter, firstValueFrom, Subject } from 'rxjs';
import { describe, expect, it, onTestFinished } from 'vitest';
import { RealtimeListener } from './realtime-listener';

describe('the listener', () => {
  // The listener subscribes before anything is sent, which matters because a Subject does not
  // replay. The payload is turned into JSON text, as the handlers parse it themselves; properties
  // that are undefined vanish on the way.
  async function listen() {
    const messages = new Subject<object>();
    const realtime = { provide: Realtime, useValue: { messages: () => messages } };
    const { backend } = await signInTestSession({ cacheContacts: false }, [realtime]);
    TestBed.inject(RealtimeListener).setupRealtimeListenner(backend.companyId);
    const send = (functionId: string, data: unknown) => messages.next({ functionId, payload: JSON.stringify(data) });
    return { backend, send, state: TestBed.inject(StateProvider) };
  }

  it("takes over changed items, but not another store's prices or unknown items", async () => {
    const { backend, send, state } = await listen();
    const [shirt, trousers] = await Promise.all(
      ['Shirt', 'Trousers'].map((name) => backend.record<Item>('Items', name)),
    );

    // One message carries three cases: an ordinary change, a row from another store, and an id
    // that this store does not hold.
    send('updateItems', [
      { ...shirt, RetailPrice: 7, Taxes: '[]', Revision: -9 },
      { ...trousers, Name: 'Slacks', RetailPrice: 99, Taxes: '[]', StoreId: 'another store' },
      { ...shirt, ItemId: 'unknown' },
    ]);

    const tiles = state.Store?.Layouts.flatMap((layout) => layout.ItemsCollection) ?? [];
    const tile = ({ ItemId }: Item) => tiles.find((item) => item.ItemId === ItemId);
    // The revision sent as -9 is kept as 9, and the text '[]' in Taxes ends up as an empty
    // ItemTaxes list.
    expect(tile(shirt)).toMatchObject({ RetailPrice: 7, ItemTaxes: [], Revision: 9 });
    // The name is shared between stores, so it changes to Slacks, while the price stays at 12
    // instead of 99 and the taxes stay as they were.
    expect(tile(trousers)).toMatchObject({ Name: 'Slacks', RetailPrice: 12, Taxes: trousers.Taxes });
    expect(state.Store?.getItem('unknown')).toBeUndefined();
  });

  it('takes over what is changed while the items are still on their way', async () => {
    const { backend, send, state } = await listen();
    const shirt = await backend.record<Item>('Items', 'Shirt');
    const items = state.Store?.Items ?? [];
    // An empty list together with the loading flag is the state in which the listener postpones
    // rows instead of applying them.
    Object.assign(state.Store ?? {}, { Items: [] });
    state.IsLoadingItemsAndImages = true;

    send('updateItems', [{ ...shirt, RetailPrice: 7 }]);
    // The items must be back in the store before itemsLoaded emits, since the postponed update
    // gives up on an empty list.
    Object.assign(state.Store ?? {}, { Items: items });
    state.itemsLoaded.next(items);

    expect(state.Store?.getItem(shirt.ItemId)?.RetailPrice).toBe(7);
  });

  it('keeps a price that it hears of while the reply to an earlier save is on its way', async () => {
    const { backend, send, state } = await listen();
    const shirt = state.Store?.Items.find(({ Name }) => Name === 'Shirt') ?? expect.unreachable();
    await backend.hold({ path: 'Items', method: 'PUT' });
    const writer = TestBed.inject(ItemWriter);
    // This save is left unawaited: its PUT is held, so that the price can change in between. The
    // poll below makes sure that the request has reached the backend first.
    const saving = writer.save(writer.copyOf(shirt), { SKU: 'S1', Stock: 12 });
    await expect.poll(async () => (await backend.calls('Items')).at(-1)).toMatchObject({ outcome: 'held' });

    await backend.patch('Items', shirt.ItemId, { RetailPrice: 7 });
    // Stock is missing from the message, so the 12 expected at the end can only come from the
    // save, and the price of 7 only from the change made meanwhile.
    send('updateItems', [{ ...(await backend.record('Items', shirt.ItemId)), Stock: undefined }]);
    await backend.release();
    await saving;
    expect(state.Store?.getItem(shirt.ItemId)).toMatchObject({ SKU: 'S1', RetailPrice: 7, Stock: 12 });
  });

  it("updates the sale's customer where no contacts are cached, and passes payment results on", async () => {
    const { backend, send, state } = await listen();
    const factory = TestBed.inject(ModelFactory);
    const ben = await backend.record<Contact>('Contacts', 'Ben Carter');
    state.putInHand({ currentTransaction: filled(factory.createTransaction(), { Customer: ben }) });
    state.putInHand({ currentContact: filled(factory.createContact(), ben) });
    // Subscribed before the message is sent, so the result is caught even if the stream does not
    // replay.
    const result = firstValueFrom(state.PaymentAuthorization);

    // With a known revision of 4, both messages carry 5. The first is newer and sets the credits
    // to 3; the second then equals the known revision, so its 25 is ignored.
    send('updateContact', { ...ben, InStoreCredits: 3, Revision: (ben.Revision ?? 0) + 1 });
    // Only their sales have changed.
    send('updateContact', { ...ben, InStoreCredits: 25, Revision: (ben.Revision ?? 0) + 1 });
    send('authorization', { requestRef: 'ours', success: true });

    expect([state.currentTransaction?.Customer?.InStoreCredits, state.currentContact?.InStoreCredits]).toEqual([3, 3]);
    expect(await result).toEqual({ requestRef: 'ours', success: true });
  });
});

it('the local stream drops the standing document, and after a break delivers only what is new', async () => {
  const { backend } = await signInTestSession({}, [LocalRealtime]);
  const realtime = TestBed.inject(LocalRealtime);
  const heard: string[] = [];
  const hear = async (company: TestCompany) => {
    await company.publish('updateQueue');
    await expect.poll(() => heard.at(-1)).toBe('updateQueue');
  };

  // Published before anyone listens, so it is the document that already stands when the
  // subscription begins. It must not show up in the list.
  await backend.publish('logout');
  const listening = realtime.messages(backend.companyId).subscribe(({ functionId }) => heard.push(functionId));
  onTestFinished(() => listening.unsubscribe());
  await firstValueFrom(realtime.connected(backend.companyId).pipe(filter(Boolean)));
  await hear(backend);

  // The message published during the break has to arrive afterwards. The exact list also proves
  // that updateQueue is not delivered a second time.
  await backend.goDown();
  await backend.publish('reload');
  await backend.comeBack();
  await expect.poll(() => heard).toEqual(['updateQueue', 'reload']);
});
