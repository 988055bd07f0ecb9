import { type Dayjs, dayjs } from '@core/utilities/dates';
import { Entity, fillAll, filled } from '../entity';
import { isCardMethod, type PaymentMethod, spendsBalance } from '../payment-method/payment-method';
import type { PaymentCategory } from './payment-category';
import type { PaymentTax } from './payment-tax';
import { logValue, reviveDates } from './rebuild';
import type { Transaction } from './transaction';

/** Whether a processor has moved it. What is paid from a balance is no charge, though its method may once have been for cards. */
export function isCharge({ ProcessorRef, PaymentMethod: method }: Payment): boolean {
  return !!ProcessorRef || (isCardMethod(method) && !spendsBalance(method));
}

/** Money received for a transaction; negative for a refund. It is unsaved while its `Id` is 0. */
export class Payment extends Entity {
  override Id = 0;
  PaymentId?: string;
  /** Made by the till that took it, so that its own payment is known again when only the reply to a save was lost. */
  TenderId?: string;
  StoreId?: string;
  TransactionId?: string;
  RegisterId?: string | null;
  PaymentMethodId?: string;
  Amount = 0;
  PaymentDateTime: Dayjs = dayjs();
  ReceivedByUserId?: string;
  ProcessorReceipt?: string;
  ProcessorRef?: string;
  PaymentTaxes: PaymentTax[] = [];
  PaymentCategories: PaymentCategory[] = [];
  /** Present when the payment was loaded on its own. */
  Transaction?: Transaction;

  get PaymentMethod(): PaymentMethod | undefined {
    const methods = this.services.stateProvider.Store?.PaymentMethods;
    return methods?.find((method) => method.PaymentMethodId === this.PaymentMethodId);
  }

  protected override rebuild(source: object): void {
    const { logProvider, modelFactory } = this.services;
    logValue(logProvider, 'Updating from payment:', source);
    this.copyFrom(source);
    reviveDates(this, 'PaymentDateTime');
    this.Transaction &&= filled(modelFactory.createTransaction(), this.Transaction);
    this.PaymentTaxes = fillAll(modelFactory.createPaymentTax, this.PaymentTaxes);
    this.PaymentCategories = fillAll(modelFactory.createPaymentCategory, this.PaymentCategories);
  }
}
