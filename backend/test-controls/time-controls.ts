import dayjs from 'dayjs';
import { z } from 'zod';
import { doDueWork } from '../clock';
import { holdLedgers, releaseLedgers } from '../ledgers/ledger';
import { control } from './control';

export const timeControls = {
  advance: control({ days: z.number() }, (context, { days }) =>
    doDueWork({ ...context, now: dayjs(context.now).add(days, 'days').toISOString() }),
  ),
  holdLedgers: control({}, holdLedgers),
  releaseLedgers: control({}, releaseLedgers),
};
