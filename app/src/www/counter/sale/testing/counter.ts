/*
 * Builds the fixture that the counter's tests share: a signed-in test session, an empty sale in
 * hand, spies on toasts and questions, and lookups by name in the demo store. The session has to
 * be signed in first, because the state and the store's records are read from it. The helpers work
 * on the same `sale` object that is put in hand, so a test can change it and watch the services
 * react.
 */
import { TestBed } from '@angular/core/testing';
import type { CompanyOptions } from '@backend/testing/controls-types';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { WIDGET_PROVIDERS } from '@www/testing/render';
import { signInTestSession } from '@www/testing/test-session';
import { of } from 'rxjs';
import { vi } from 'vitest';
import { PaymentRules } from '../payments/payment-rules';
import { TransactService } from '../transact-service';

/**
 * Throws for an unknown name, so that a misspelt record fails at the lookup and not later as an
 * undefined value. Of several records with one name the first is taken.
 */
function named<T extends { Name: string }>(records: readonly T[] | undefined, name: string): T {
  const record = records?.find(({ Name }) => Name === name);
  if (!record) throw new Error(`The demo store has no "${name}"`);
  return record;
}

/** The demo store's counter with an empty sale. Questions are answered with yes unless `question` says otherwise. */
export async function openCounter(options: CompanyOptions = {}) {
  const { backend } = await signInTestSession(options, WIDGET_PROVIDERS);
  const state = TestBed.inject(StateProvider);
  const factory = TestBed.inject(ModelFactory);
  const sale = factory.createTransaction();
  state.putInHand({ currentTransaction: sale });
  const toasts = TestBed.inject(ToastProvider);
  const toast = vi.spyOn(toasts, 'toast');
  const toastError = vi.spyOn(toasts, 'toastError');
  // `of(true)` answers at once, during the subscription, so no dialog has to be clicked. The toast
  // spies above still call the real methods.
  const question = vi.spyOn(TestBed.inject(DialogProvider), 'showYesNo').mockReturnValue(of(true));
  const item = (name: string) => named(state.Store?.Items, name);

  return {
    backend,
    state,
    factory,
    sale,
    toast,
    toastError,
    question,
    item,
    service: TestBed.inject(TransactService),
    rules: TestBed.inject(PaymentRules),
    method: (name: string) => named(state.Store?.PaymentMethods, name),
    label: (name: string) => named(state.Store?.SurchargeDiscountLabels, name),
    priceBook: (name: string) => named(state.Store?.PriceBooks, name),
    contact: async (name: string) => filled(factory.createContact(), await backend.record('Contacts', name)),
    // The given fields overwrite those of the new line before it joins the sale, and the line is
    // returned so that a test can follow its price.
    add: (name: string, fields: Partial<TransactionDetail> = {}) => {
      const line = Object.assign(item(name).makeTransactionDetail(), fields);
      sale.addTransactionDetail(line, { persist: false });
      return line;
    },
  };
}
