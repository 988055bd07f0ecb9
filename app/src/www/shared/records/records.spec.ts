import { TestBed } from '@angular/core/testing';
import { StateProvider } from '@core/state/state-provider';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { WIDGET_PROVIDERS } from '@www/testing/render';
import { signInTestSession } from '@www/testing/test-session';
import { describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { RecordWriter } from './record-writer';
import { RegisterOffer } from './register-offer';

const press = (name: string) => page.getByRole('button', { name }).click();

async function openStore() {
  const { backend, loaded } = await signInTestSession({}, WIDGET_PROVIDERS);
  const factory = TestBed.inject(ModelFactory);
  const state = TestBed.inject(StateProvider);
  const store = (state.Store = factory.createStore());
  store.updateFrom(loaded.Store);
  // As after a register was saved: the device's register is not the store's object.
  const current = (state.currentRegister = filled(factory.createRegister(), store.Registers[0]));
  return { backend, factory, store, current };
}

describe('RecordWriter', () => {
  it('deletes nothing when cancelled, and keeps a record that the back-end refuses to delete', async () => {
    const { backend, store } = await openStore();
    const before = [...store.Taxes];
    const options = { confirm: { title: 'Delete?', text: '', yes: 'Yes, delete' }, refused: 'In use' };
    const remove = () => TestBed.inject(RecordWriter).delete(before[0], store.Taxes, options);

    expect(await Promise.all([remove(), press('Cancel')])).toContain(false);
    expect(await backend.calls('Taxes')).toEqual([]);

    await backend.fail({ path: 'Taxes', status: 200, body: false });
    expect(await Promise.all([remove(), press('Yes, delete')])).toContain(false);
    await expect.element(page.getByText('In use')).toBeVisible();
    expect(store.Taxes).toEqual(before);
  });
});

describe('RegisterOffer', () => {
  it('adds to the stored register, the store’s and the current one, and keeps earlier additions', async () => {
    const { backend, factory, store, current } = await openStore();
    const customer = (current.DefaultCustomer = factory.createContact());
    const create = factory.createPaymentMethod;
    const saved = await TestBed.inject(RecordWriter).save(filled(create(), { Name: 'Voucher' }), {
      list: store.PaymentMethods,
      create,
    });
    const PaymentMethodId = saved?.record.PaymentMethodId ?? '';

    await Promise.all([TestBed.inject(RegisterOffer).offer('layout', 'new-layout'), press('Yes, add now')]);
    await Promise.all([TestBed.inject(RegisterOffer).offer('payment method', PaymentMethodId), press('Yes, add now')]);

    await expect.element(page.getByText('Payment method added to the register')).toBeVisible();
    const stored = filled(factory.createRegister(), await backend.record('Registers', current.RegisterId));
    for (const register of [stored, store.Registers[0], current]) {
      expect(register.RegisterLayouts.at(-1)).toBe('new-layout');
      expect(register.RegisterPaymentMethods.at(-1)).toMatchObject({ PaymentMethodId, CashFloat: 0 });
    }
    expect(current.DefaultCustomer).toBe(customer);
  });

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
