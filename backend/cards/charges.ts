import { randomBytes } from 'node:crypto';
import { sumOf } from '@model/transaction/line-amounts';
import type { CompanyContext } from '../frame/context';
import { publish } from '../realtime/publish';
import { Collection, type StoredRecord } from '../storage/records';
import type { TerminalStep } from '../testing/controls-types';

export const DECLINED = 'Your card was declined.';

export interface CardDetails {
  Brand: string;
  Last4: string;
  Month: number;
  Year: number;
}

interface ChargeFields {
  /** Also the processor's reference of the payment. */
  ChargeId: string;
  CompanyId: string;
  Channel: 'terminal' | 'checkout' | 'stripe';
  /** `open`: waits for a card. `asking`: waits for the cashier's answer. Money has moved only when `approved`. */
  State: 'open' | 'asking' | 'approved' | 'declined' | 'cancelled';
  /** Negative for a refund. */
  Cents: number;
  Reference: string;
  /** The client's name for the attempt. */
  RequestRef: string;
  PaymentMethodId: string;
  /** Of a refund: the transaction (terminals) or the charge (online) that it pays back. */
  RefundOf?: string;
  /** The contact who pays through Stripe, or for a booking of their own. */
  PayerId?: string;
  /** The customer whose card is to be kept. */
  KeepCardFor?: string;
  /** The card of a till's session, until `claimCards` knows that it is that customer's. */
  UnclaimedCard?: CardDetails;
  Script?: TerminalStep;
}

export type Charge = StoredRecord & ChargeFields;
export type PaymentTerms = Pick<Charge, 'Cents' | 'Reference' | 'PaymentMethodId'>;

/** Every attempt at the simulated processors. It stands for their books, not for the store's payments. */
export const charges = new Collection<ChargeFields>({
  controller: 'Charges',
  key: 'ChargeId',
  owner: 'company',
  parent: 'RequestRef',
});

export function openCharge(
  context: CompanyContext,
  fields: Omit<ChargeFields, 'ChargeId' | 'CompanyId' | 'State'>,
): Charge {
  return charges.create(context, { ...fields, ChargeId: newReference(), State: 'open' });
}

/** A till takes any notice with its request reference as the answer, and anyone can open a session under one. */
export function isAnotherPayments(
  context: CompanyContext,
  requestRef: string,
  { Cents, Reference, PaymentMethodId }: PaymentTerms,
): boolean {
  return charges
    .childrenOf(context, requestRef)
    .some(
      (other) => other.Cents !== Cents || other.Reference !== Reference || other.PaymentMethodId !== PaymentMethodId,
    );
}

export function newReference(): string {
  return randomBytes(8).toString('hex').toUpperCase();
}

/** No till saves a payment with such a reference: it is checked and booked here. */
export function isLinkPayment({ Reference }: Pick<Charge, 'Reference'>): boolean {
  return /^(T|Inv)-O: /.test(Reference);
}

export function isPending({ State }: Charge): boolean {
  return State === 'open' || State === 'asking';
}

/** Ends a pending charge. One that has ended stays as it is, so nothing is ever charged twice. */
export function settle(context: CompanyContext, charge: Charge, State: 'approved' | 'declined' | 'cancelled'): Charge {
  if (!isPending(charge)) return charge;
  const settled = charges.update(context, charge, { State });
  if (State !== 'cancelled') announce(context, settled, State === 'declined' ? DECLINED : undefined);
  return settled;
}

/** Stripe answers the browser itself; the other processors report to the company's devices. */
export function announce(context: CompanyContext, charge: Charge, refusal: string | undefined): void {
  if (charge.Channel === 'stripe' || charge.Cents < 0 || charge.Script?.silent) return;
  publish(context, 'authorization', {
    paymentRef: charge.Reference.replace(/^(T|Inv)-S: /, ''),
    requestRef: charge.RequestRef,
    success: !refusal,
    pspReference: charge.ChargeId,
    reason: refusal ?? '',
    dateTime: context.now,
  });
}

export function approvedCharges(context: CompanyContext): Charge[] {
  return charges.list(context).filter((charge) => charge.State === 'approved');
}

/** What has been, or is being, paid back of a transaction or a charge. */
export function refundedCents(context: CompanyContext, refundOf: string, methodId: string): number {
  const refunds = charges
    .list(context)
    .filter((charge) => charge.RefundOf === refundOf && charge.PaymentMethodId === methodId)
    .filter((charge) => charge.State === 'approved' || isPending(charge));
  return sumOf(refunds, (refund) => -refund.Cents);
}
