/*
 * Turns a charge into the reply that a payment terminal would give, receipt included. The state
 * decides the status, and the caller chooses between two receipt formats, both of which are built
 * from the same lines of name and value.
 */
import { leftAlignRightAlign } from '@core/utilities/fixed-width';
import { PaymentResultStatus, type ProcessorPaymentReply } from '@www/payments/charging/payment-result';
import type { Charge } from './charges';

const WIDTH = 32;
export const SIGNATURE_ACCEPTED = 'Yes';

/**
 * The type asks for each state, so a new one does not compile until it has a status here.
 */
const STATUS: Record<Charge['State'], PaymentResultStatus> = {
  open: PaymentResultStatus.InProgress,
  asking: PaymentResultStatus.Button,
  approved: PaymentResultStatus.Success,
  declined: PaymentResultStatus.Fail,
  cancelled: PaymentResultStatus.Cancel,
};

/** The own pay service sends its receipts as rows, other terminals as plain text. */
export function replyFor(charge: Charge | undefined, { asRows }: { asRows: boolean }): ProcessorPaymentReply {
  if (!charge) return { Status: PaymentResultStatus.NotFound };
  const Status = STATUS[charge.State];
  if (charge.State === 'open' || charge.State === 'cancelled') return { Status, Receipt: '[]' };
  return {
    Status,
    Receipt: (asRows ? receiptRows : plainReceipt)(receiptLines(charge)),
    ReceiptWidth: WIDTH,
    ProcessorRef: charge.State === 'approved' ? charge.ChargeId : '',
    ...(charge.State === 'asking' && {
      Messages: ['Does the signature', 'match?'],
      Buttons: ['No', SIGNATURE_ACCEPTED],
    }),
  };
}

function receiptLines({ Cents, ChargeId, State }: Charge): string[][] {
  // For a refund of -1250 cents the third line reads REFUND and 12.50; the name carries the sign.
  return [
    ['Card', 'VISA ****4242'],
    ['Reference', ChargeId],
    [Cents < 0 ? 'REFUND' : 'PURCHASE', (Math.abs(Cents) / 100).toFixed(2)],
    [State === 'asking' ? 'PLEASE SIGN' : State.toUpperCase(), ''],
  ];
}

function receiptRows(lines: string[][]): string {
  const rows = [
    { key: 'cardholderHeader', name: 'CARDHOLDER COPY' },
    ...lines.map(([name = '', value = '']) => ({ key: name.toLowerCase(), name, value })),
    { key: 'thanks', name: 'Thank you' },
  ];
  // Each row becomes a query string, such as key=purchase&name=PURCHASE&value=12.50.
  return JSON.stringify(rows.map((row) => ({ Text: new URLSearchParams(row).toString() })));
}

/** The client drops the first two lines, which are the terminal's heading. */
function plainReceipt(lines: string[][]): string {
  // The lines are joined without breaks, so a reader needs ReceiptWidth to cut the text at every
  // 32 characters.
  return [['SIMULATED TERMINAL'], ['CUSTOMER COPY'], ...lines]
    .map(([name = '', value = '']) => leftAlignRightAlign(name, value, WIDTH))
    .join('');
}
