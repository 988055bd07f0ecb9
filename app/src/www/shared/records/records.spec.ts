/*
 * Runs RecordWriter and RegisterOffer in a real browser page against a test back-end that can fail
 * a call, drop replies, or change records as another device would. A test signs in through
 * `openStore`, edits a copy from `writer.open`, saves it, then compares what the back-end holds
 * with what the state holds. The cases turn on order: a back-end change placed after a copy was
 * opened stands for another device, and one placed before it is what the copy starts from.
 */
import { TestBed } from '@angular/core/testing';
import { ToastProvider } from '@core/dialogs/toast-provider';
import type { BackendCall } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { StateProvider } from '@core/state/state-provider';
import { filled } from '@model/entity';
import { parseList } from '@model/json-twins';
import type { Item } from '@model/catalogue/item';
import { ModelFactory } from '@model/model-factory';
import { WIDGET_PROVIDERS } from '@www/testing/render';
import { signInTestSession, skipResendPauses } from '@www/testing/test-session';
import { delay } from 'rxjs';
import { describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { RecordWriter } from './record-writer';
import { RegisterOffer } from './register-offer';

const press = (name: string) => page.getByRole('button', { name }).click();

/**
 * Builds the store from the sign-in reply and puts it into the state, where the injected services
 * find it. The current register is filled from the store's first one as a separate object, so a
 * test can tell whether a save reached both.
 */
async function openStore() {
  const { backend, loaded } = await signInTestSession({}, WIDGET_PROVIDERS);
  const factory = TestBed.inject(ModelFactory);
  const state = TestBed.inject(StateProvider);
  const store = (state.Store = factory.createStore());
  store.updateFrom(loaded.Store);
  // As after a register was saved: the device's register is not the store's object.
  const current = (state.currentRegister = filled(factory.createRegister(), store.Registers[0]));
  return { backend, loaded, factory, store, current };
}

describe('RecordWriter', () => {
  // The delete waits for an answer to its dialog, so the click has to run beside it in
  // `Promise.all`; awaiting the delete first would hang. The click resolves to undefined, so the
  // `false` in the results comes from the delete.
  it('deletes nothing when cancelled, and keeps a record that the back-end refuses to delete', async () => {
    const { backend, store } = await openStore();
    // A copy of the array, since comparing the store's list with itself would hide a removal.
    const before = [...store.Taxes];
    const options = { confirm: { title: 'Delete?', text: '', yes: 'Yes, delete' }, refused: 'In use' };
    const remove = () => TestBed.inject(RecordWriter).delete(before[0], options);

    expect(await Promise.all([remove(), press('Cancel')])).toContain(false);
    expect(await backend.calls('Taxes')).toEqual([]);

    // A refusal arrives as a successful reply whose body is `false`, so the status alone does not
    // tell that the record was deleted.
    await backend.fail({ path: 'Taxes', status: 200, body: false });
    expect(await Promise.all([remove(), press('Yes, delete')])).toContain(false);
    await expect.element(page.getByText('In use')).toBeVisible();
    expect(store.Taxes).toEqual(before);
  });
});

it('reads a stored record once before a save, a new one never, and sends nothing for one that is gone', async () => {
  const { backend, factory, store } = await openStore();
  const writer = TestBed.inject(RecordWriter);
  const refusal = vi.spyOn(TestBed.inject(ToastProvider), 'toastError');
  const calls = async () => (await backend.calls()).map(({ method, path }) => `${method} ${path}`);
  // Calls made by the sign-in are counted first, so that the slices below show only those of this
  // test.
  const started = (await calls()).length;
  const added = await writer.save(Object.assign(factory.createTax(), { Name: 'Levy', Rate: 1 }));
  const edited = writer.open(added?.record ?? store.Taxes[0]);
  await writer.save(edited, { changes: { Rate: 2 } });
  // The new tax goes out with a single POST. The edit of a stored one costs one read, `GET
  // Stores`, and then its PUT.
  expect((await calls()).slice(started)).toEqual(['POST Taxes', 'GET Stores', `PUT Taxes/${edited.Id}`]);

  // Removes the tax behind this device's back, while `edited` is still open.
  await backend.remove('Taxes', 'Levy');
  expect(await writer.save(Object.assign(edited, { Rate: 3 }))).toBeUndefined();
  expect(refusal).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('deleted on another device'));
  // Three calls were accounted for above, so the fourth is the read that finds no such tax. No PUT
  // follows it, which would otherwise write to a deleted record.
  expect((await calls()).slice(started + 3)).toEqual(['GET Stores']);
  expect(store.Taxes.map(({ Name }) => Name)).not.toContain('Levy');
});

it('takes back a change that was stored although its reply was lost, and no other device’s', async () => {
  const { backend, store } = await openStore();
  // A native alert would halt the page until somebody closes it.
  vi.spyOn(window, 'alert').mockReturnValue();
  skipResendPauses();
  const [tax] = store.Taxes;
  const edited = TestBed.inject(RecordWriter).open(tax);
  const save = (Name: string) => TestBed.inject(RecordWriter).save(Object.assign(edited, { Name }));
  const { Name } = tax;
  // Comes after the copy was opened, so `edited` still has the old rate when it is saved.
  await backend.patch('Taxes', tax.TaxId, { Rate: 12 });
  await backend.dropReply({ path: 'Taxes', times: 11 });
  // The save counts as failed here, although the next line shows that the back-end has stored the
  // new name.
  expect(await save('Renamed')).toBeUndefined();
  expect(await backend.record('Taxes', tax.TaxId)).toMatchObject({ Name: 'Renamed' });
  // The name is now the same as when the copy was opened. A save that compared only with that
  // state would see no change and leave 'Renamed' stored. The rate of 12 has to survive both
  // saves.
  await save(Name);
  expect(await backend.record('Taxes', tax.TaxId)).toMatchObject({ Name, Rate: 12 });
});

// Stock is saved as a difference on top of what the back-end holds, because sales go on while the
// dialog is open. Each block below gives one delivery a chance to be booked twice or to overwrite
// a sale.
it('books a delivery once: while the till sells, after a lost reply, and with another copy', async () => {
  const { backend, store } = await openStore();
  vi.spyOn(window, 'alert').mockReturnValue();
  skipResendPauses();
  const writer = TestBed.inject(RecordWriter);
  const setStock = (Stock: number) => backend.patch('Items', 'Lint roller', { Stock });
  const stock = async () => (await backend.record('Items', 'Lint roller'))['Stock'];
  // Gives a new object on each call, filled from the stored row, so it shares nothing with the
  // copies that are being edited.
  const held = async () =>
    filled(TestBed.inject(ModelFactory).createItem(), await backend.record('Items', 'Lint roller'));
  const record = await held();
  store.Items = [record];
  const open = async () => {
    const copy = writer.open(record);
    await writer.catchUp(copy, 'Stock');
    return copy;
  };
  // The filter names PUT because reading a stored item is itself a POST to `Items/ByItemIds`, and
  // that reply has to arrive for the save to get as far as its PUT.
  const saveWithoutReply = async (copy: Item) => {
    await backend.dropReply({ path: 'Items/', method: 'PUT', times: 11 });
    expect(await writer.save(copy)).toBeUndefined();
  };

  // Opened at 41.1 and raised to 51.3, the copy carries a delivery of 10.2. One piece is sold
  // meanwhile, leaving 40.1, so catching up gives 50.3. `toBe` compares exactly, so a rounding
  // remainder of the decimals would fail too.
  await setStock(41.1);
  const edited = Object.assign(await open(), { Stock: 51.3 });
  await setStock(40.1);
  await writer.catchUp(edited, 'Stock');
  await saveWithoutReply(edited);
  expect(await stock()).toBe(50.3);
  // The first save was stored without a reply. Repeating it must find the 10.2 already booked;
  // adding it again would give 60.5.
  await writer.save(edited);
  expect(await stock()).toBe(50.3);

  // This delivery of 1.7, from 50.3 to 52, is stored but its reply is lost. The stock then falls
  // to 50, and a copy opened afresh is raised by 10 to 60. Carrying over the lost 1.7 would end at
  // 61.7.
  await saveWithoutReply(Object.assign(await open(), { Stock: 52 }));
  await setStock(50);
  const reopened = Object.assign(await open(), { Stock: 60 });
  await writer.save(reopened);
  expect(await stock()).toBe(60);

  // Raises 60 by 10. Two saves then start from the values of `shown`, each with a freshly filled
  // record, and 80 would mean that both had booked the delivery.
  const shown = Object.assign(await open(), { Stock: 70 });
  // As after a price that the dialog has stored by itself.
  await writer.save(writer.open(await held(), writer.edit(shown, {})));
  await writer.save(writer.open(await held(), shown));
  expect(await stock()).toBe(70);

  // Opened at 69 and raised to 80, a delivery of 11. Three are sold before the save, so 66 and 11
  // make 77; storing the typed 80 would bring the sold ones back.
  await setStock(69);
  const typed = Object.assign(await open(), { Stock: 80 });
  await setStock(66);
  // As after a dialog that was left again.
  await writer.save(writer.open(record, typed));
  expect(await stock()).toBe(77);
});

// The second save starts while the first still waits for its delayed read. Neither may take the
// older rate from that read for another device's change and put it back over the 15.
it('keeps a change that is saved twice over a slow line', async () => {
  const { backend, store } = await openStore();
  const http = TestBed.inject(HttpServiceProvider);
  // Bound before the spy replaces the method, or the mock would call itself without end.
  const send = http.send.bind(http);
  vi.spyOn(http, 'send').mockImplementation(<T>(call: BackendCall) =>
    call.path === 'Stores' ? send<T>(call).pipe(delay(300)) : send<T>(call),
  );
  const [tax] = store.Taxes;
  const edited = Object.assign(TestBed.inject(RecordWriter).open(tax), { Rate: 15 });
  const save = () => TestBed.inject(RecordWriter).save(edited);
  const first = save();
  // Well below the delay of 300, so the two saves overlap.
  await new Promise((resolve) => setTimeout(resolve, 100));
  await Promise.all([first, save()]);
  expect(await backend.record('Taxes', tax.TaxId)).toMatchObject({ Rate: 15 });
});

describe('a save from a till that was started earlier', () => {
  it('keeps what another device has changed since, also in the same list', async () => {
    const { backend, store } = await openStore();
    const [register, book] = [store.Registers[0], store.PriceBooks[0]];
    const [first, second, third, ...others] = book.PriceBookItems;
    const [kept] = register.RegisterLayouts;
    // Added after `openStore`, so the store on this device does not have this payment method.
    const voucher = await backend.add('PaymentMethods', { Name: 'Voucher' });
    const PaymentMethods = JSON.stringify([{ PaymentMethodId: voucher['PaymentMethodId'], CashFloat: 0 }]);
    const repriced = { ...first, Price: 77 };
    const added = { ItemId: 'added-elsewhere', Price: 5 };
    // Seen from here, another device has renamed the book, repriced the first entry, dropped the
    // third and added one.
    await backend.patch('PriceBooks', book.PriceBookId, {
      Name: 'Renamed elsewhere',
      Items: JSON.stringify([repriced, second, ...others, added]),
    });
    await backend.patch('Registers', register.RegisterId, {
      EndHour: 21,
      PaymentMethods,
      Layouts: JSON.stringify([kept, 'added-elsewhere']),
    });

    const ours = { ...second, Price: 88 };
    // Sends the whole list as this device knows it: the old first price, the third entry that is
    // gone elsewhere, and only the second edited.
    const Items = JSON.stringify([first, ours, third, ...others]);
    const writer = TestBed.inject(RecordWriter);
    await writer.save(writer.open(book), { changes: { Items } });
    expect(book.Name).toBe('Renamed elsewhere');
    // Entries are merged by id. The first was untouched here and takes the price of 77, the edited
    // second stays at 88, the untouched third stays deleted, and the new one goes to the end.
    expect(book.PriceBookItems).toEqual([repriced, ours, ...others, added]);

    const roles = TestBed.inject(StateProvider).Company?.Roles ?? [];
    const cashier = roles.find(({ Name }) => Name === 'Cashier') ?? roles[0];
    // Permissions are one JSON text in the role, told apart by `type`. The other device flips the
    // first and this one flips the second; replacing the text as a whole would lose one of them.
    const [one, two, ...rest] = parseList<{ type: number; value: boolean }>(cashier.BooleanPermissions);
    const flipped = ({ type, value }: typeof one) => ({ type, value: !value });
    await backend.patch('Roles', 'Cashier', { BooleanPermissions: JSON.stringify([flipped(one), two, ...rest]) });
    const edited = writer.open(cashier);
    Object.assign(edited.getPermission(two.type) ?? {}, flipped(two));
    await writer.save(edited);
    const permissions = parseList(String((await backend.record('Roles', 'Cashier'))['BooleanPermissions']));
    expect(permissions).toMatchObject([flipped(one), flipped(two), ...rest]);

    // The second one starts from what the first has brought, with a payment method that is not held here.
    for (const id of ['first', 'second'])
      await Promise.all([TestBed.inject(RegisterOffer).offer('layout', id), press('Yes, add now')]);
    // The first offer sends the kept layout and 'first', and the merge puts 'added-elsewhere'
    // after them. The second offer appends to that merged list, hence this order.
    const Layouts = JSON.stringify([kept, 'first', 'added-elsewhere', 'second']);
    expect(await backend.record('Registers', register.RegisterId)).toMatchObject({
      EndHour: 21,
      PaymentMethods,
      Layouts,
    });
  });
});

describe('RegisterOffer', () => {
  it('adds to the stored register, the store’s and the current one, and keeps earlier additions', async () => {
    const { backend, factory, store, current } = await openStore();
    // Set on the current register only. A saved register is copied onto the current one, and this
    // object has to come through that copy, as the identity check at the end shows.
    const customer = (current.DefaultCustomer = factory.createContact());
    const voucher = Object.assign(factory.createPaymentMethod(), { Name: 'Voucher' });
    // Saved before it is offered, because the register's list refers to it by the id that the
    // reply brings.
    const saved = await TestBed.inject(RecordWriter).save(voucher);
    const PaymentMethodId = saved?.record.PaymentMethodId ?? '';

    // One after the other, since the second offer has to build on the list that the first has
    // changed.
    await Promise.all([TestBed.inject(RegisterOffer).offer('layout', 'new-layout'), press('Yes, add now')]);
    await Promise.all([TestBed.inject(RegisterOffer).offer('payment method', PaymentMethodId), press('Yes, add now')]);

    await expect.element(page.getByText('Payment method added to the register')).toBeVisible();
    const stored = filled(factory.createRegister(), await backend.record('Registers', current.RegisterId));
    // Three separate objects, so an addition that reached only one or two of them fails here.
    for (const register of [stored, store.Registers[0], current]) {
      expect(register.RegisterLayouts.at(-1)).toBe('new-layout');
      expect(register.RegisterPaymentMethods.at(-1)).toMatchObject({ PaymentMethodId, CashFloat: 0 });
    }
    expect(current.DefaultCustomer).toBe(customer);
  });

  // Both answers end in `false` by different ways: "No" returns before any save, while "Yes" saves
  // and gets an empty reply. The texts are the button names, so they have to match the dialog's
  // labels letter for letter.
  it.each(["No,I'l add later", 'Yes, add now'])(
    'changes nothing after "%s" when the save gets no reply',
    async (answer) => {
      const { backend, current } = await openStore();
      await backend.fail({ path: 'Registers', status: 200, body: null });
      const [added] = await Promise.all([TestBed.inject(RegisterOffer).offer('action', 'new-action'), press(answer)]);
      expect(added).toBe(false);
      expect(current.RegisterActions).not.toContain('new-action');
    },
  );
});
