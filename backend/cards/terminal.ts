import { setTimeout as pause } from 'node:timers/promises';
import { sumOf } from '@model/transaction/line-amounts';
import type { CompanyContext } from '../frame/context';
import { Collection } from '../storage/records';
import type { TerminalStep } from '../testing/controls-types';
import { findTransaction } from '../transactions/transactions';
import { approvedCharges, type Charge, charges, openCharge, refundedCents, settle } from './charges';

/** How long the customer takes to tap a card, when no script says otherwise. */
const TAP_MS = 1500;

/** What the company's terminals will do with their next requests, oldest first. */
export const terminalScript = new Collection<{ StepId: string; Step: TerminalStep }>({
  controller: 'TerminalScript',
  key: 'StepId',
  owner: 'company',
});

type TerminalRequest = Pick<Charge, 'Cents' | 'Reference' | 'RequestRef' | 'PaymentMethodId' | 'RefundOf'>;

export function findAttempt(context: CompanyContext, requestRef: string): Charge | undefined {
  return charges.childrenOf(context, requestRef).find((charge) => charge.Channel === 'terminal');
}

/** A request that comes again gets the attempt that it began the first time. */
export function sendToTerminal(context: CompanyContext, request: TerminalRequest): Charge | Promise<Charge> {
  const known = findAttempt(context, request.RequestRef);
  if (known) return known;

  const isCovered =
    !request.RefundOf || -request.Cents <= refundableCents(context, request.RefundOf, request.PaymentMethodId);
  const Script = takeStep(context);
  const charge = openCharge(context, { ...request, Channel: 'terminal', Script });
  if (!isCovered) return settle(context, charge, 'declined');

  switch (Script?.outcome) {
    case undefined:
      return approveAfterTap(context, charge);
    case 'approve':
      return settle(context, charge, 'approved');
    case 'decline':
      return settle(context, charge, 'declined');
    case 'button':
      return charges.update(context, charge, { State: 'asking' });
    case 'inProgress':
    case 'approveDespiteCancel':
      return charge;
  }
}

export function cancelAttempt(context: CompanyContext, charge: Charge): Charge {
  return settle(context, charge, charge.Script?.outcome === 'approveDespiteCancel' ? 'approved' : 'cancelled');
}

async function approveAfterTap(context: CompanyContext, charge: Charge): Promise<Charge> {
  await pause(TAP_MS);
  // Read again: it may have been cancelled meanwhile.
  return context.db.transaction(() => settle(context, charges.find(context, charge.ChargeId) ?? charge, 'approved'));
}

function takeStep(context: CompanyContext): TerminalStep | undefined {
  const next = terminalScript.list(context).at(0);
  if (next) terminalScript.remove(context, next.StepId);
  return next?.Step;
}

/** A sale that is not saved yet has only its charges; one that was paid in a batch has only its payments. */
function refundableCents(context: CompanyContext, transactionId: string, methodId: string): number {
  const byMethod = (row: { PaymentMethodId: string }) => row.PaymentMethodId === methodId;
  const charged = approvedCharges(context).filter((charge) => byMethod(charge) && charge.Reference === transactionId);
  const saved = findTransaction(context, transactionId)?.Payments.filter(byMethod) ?? [];
  const paid = Math.max(
    sumOf(charged, (charge) => Math.max(charge.Cents, 0)),
    sumOf(saved, (payment) => Math.max(Math.round(payment.Amount * 100), 0)),
  );
  return paid - refundedCents(context, transactionId, methodId);
}
