/*
 * Turns the till's terminal requests into charges, and the state of those charges into replies.
 * Payments and refunds go to sendToTerminal, while the result and cancel routes find the same
 * attempt again by its requestRef. Each route ends in answer, which waits for the charge and
 * shapes the reply for the payment method in the body.
 */
import { z } from 'zod';
import { route } from '../frame/route';
import { OWN_PAY_PROCESSOR_ID } from '../settings/payment-processors';
import { name, sentMethod, unitsAsCents } from './card-inputs';
import { type Charge, charges, settle } from './charges';
import { cancelAttempt, findAttempt, sendToTerminal } from './terminal';
import { replyFor, SIGNATURE_ACCEPTED } from './terminal-replies';

const attempt = { transactionId: name, requestRef: name };

async function answer(method: z.output<typeof sentMethod>, charge: Charge | Promise<Charge> | undefined) {
  // The charge may be a promise while a card is being tapped, or undefined, which replyFor reports
  // as not found.
  return replyFor(await charge, { asRows: !!method.Processor?.includes(OWN_PAY_PROCESSOR_ID) });
}

export const terminalRoutes = [
  route(
    'POST PaymentProcessors/ProcessPayment',
    { params: { ...attempt, amount: unitsAsCents }, body: sentMethod },
    (context, { amount, transactionId, requestRef, body }) => {
      const request = { Reference: transactionId, RequestRef: requestRef, PaymentMethodId: body.PaymentMethodId };
      return answer(body, sendToTerminal(context, { ...request, Cents: amount }));
    },
  ),

  route(
    'POST PaymentProcessors/ProcessRefund',
    { params: { ...attempt, amount: unitsAsCents, xTransactionId: name }, body: sentMethod },
    (context, { amount, transactionId, xTransactionId, requestRef, body }) => {
      const request = { Reference: transactionId, RequestRef: requestRef, PaymentMethodId: body.PaymentMethodId };
      // A refund is a charge with negative cents: an amount of 1250 cents is sent as -1250,
      // together with the transaction that it refunds.
      return answer(body, sendToTerminal(context, { ...request, Cents: -amount, RefundOf: xTransactionId }));
    },
  ),

  route(
    'POST PaymentProcessors/GetPaymentResult',
    { params: attempt, body: sentMethod },
    (context, { requestRef, body }) => answer(body, findAttempt(context, requestRef)),
  ),

  route(
    'POST PaymentProcessors/CancelPayment',
    { params: attempt, body: sentMethod },
    (context, { requestRef, body }) => {
      const charge = findAttempt(context, requestRef);
      // Without a charge nothing is cancelled and the reply says not found.
      return answer(body, charge && cancelAttempt(context, charge));
    },
  ),

  // The answer names no attempt: it belongs to the transaction's latest question.
  route(
    'POST PaymentProcessors/ButtonClick',
    { params: { transactionId: name, button: z.string() }, body: sentMethod },
    (context, { transactionId, button, body }) => {
      const charge = charges
        .list(context)
        .findLast(({ Reference, Script }) => Reference === transactionId && Script?.outcome === 'button');
      // Any button but the accepting one declines.
      return answer(body, charge && settle(context, charge, button === SIGNATURE_ACCEPTED ? 'approved' : 'declined'));
    },
  ),
];
