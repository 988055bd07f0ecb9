/*
 * Gives tests their hold on the simulated processors: they can queue terminal answers, end a
 * waiting terminal charge by hand, and read what was charged. Charges are kept in cents and handed
 * out in currency units, with refunds negative.
 */
import { z } from 'zod';
import { control } from '../test-controls/control';
import type { LedgerEntry } from '../testing/controls-types';
import { selectTransactions } from '../lists/transaction-page';
import { atVendor } from '../vendor/vendor-store';
import { approvedCharges, charges, isPending, settle } from './charges';
import { terminalScript } from './terminal';

/**
 * A charge whose script is silent settles without a notice to the company's devices.
 */
const step = z.object({
  outcome: z.enum(['approve', 'decline', 'inProgress', 'button', 'approveDespiteCancel']),
  silent: z.boolean().optional(),
});

export const cardControls = {
  scriptTerminal: control({ steps: z.array(step) }, (context, { steps }) => {
    for (const Step of steps) terminalScript.create(context, { Step });
  }),

  finishTerminal: control({ state: z.enum(['approved', 'declined']) }, (context, { state }) => {
    // Takes the last pending terminal charge in the list; checkout and Stripe charges are passed
    // over.
    const waiting = charges.list(context).findLast((charge) => charge.Channel === 'terminal' && isPending(charge));
    if (!waiting) throw new Error('No terminal is waiting.');
    // Goes through settle, so the till is notified as it would be by a scripted answer.
    settle(context, waiting, state);
  }),

  purchases: control({}, (buyer) => {
    // Purchases are read from the vendor's books, where the buying company is the customer of the
    // invoices and the payer of the charges.
    const vendor = atVendor(buyer);
    const invoices = selectTransactions(vendor, { where: 't.customer_id = ?', values: [buyer.companyId] });
    const paid = approvedCharges(vendor).filter(({ PayerId }) => PayerId === buyer.companyId);
    return {
      charged: paid.map(({ Cents }) => Cents / 100),
      invoiced: invoices.map((invoice) => invoice.Calc_TotalCalculatedIncludingTax),
    };
  }),

  charges: control({}, (context): LedgerEntry[] =>
    approvedCharges(context).map((charge) => ({
      amount: charge.Cents / 100,
      channel: charge.Channel,
      reference: charge.Reference,
      processorRef: charge.ChargeId,
    })),
  ),
};
