import { z } from 'zod';
import { control } from '../test-controls/control';
import type { LedgerEntry } from '../testing/controls-types';
import { approvedCharges, charges, isPending, settle } from './charges';
import { terminalScript } from './terminal';

const step = z.object({
  outcome: z.enum(['approve', 'decline', 'inProgress', 'button', 'approveDespiteCancel']),
  silent: z.boolean().optional(),
});

export const cardControls = {
  scriptTerminal: control({ steps: z.array(step) }, (context, { steps }) => {
    for (const Step of steps) terminalScript.create(context, { Step });
  }),

  finishTerminal: control({ state: z.enum(['approved', 'declined']) }, (context, { state }) => {
    const waiting = charges.list(context).findLast((charge) => charge.Channel === 'terminal' && isPending(charge));
    if (!waiting) throw new Error('No terminal is waiting.');
    settle(context, waiting, state);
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
