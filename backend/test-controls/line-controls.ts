/*
 * Controls that issue and expire tokens, publish realtime documents, and set or clear the faults
 * of a company's line. Each joins a zod shape for its input to a short function, which takes what
 * it needs from the context and hands the work on.
 */
import { z } from 'zod';
import { staffClaims } from '../accounts/accounts';
import { claimsSchema } from '../accounts/tokens';
import { publish } from '../realtime/publish';
import { control } from './control';

/**
 * These are optional so that a fault can be given by its kind alone.
 */
const text = z.string().optional();
const number = z.number().optional();
const anything = z.unknown().optional();

/**
 * For a token, the claims of the input are spread last: a test that sends one claim overrides that
 * one and keeps the other staff claims.
 */
export const lineControls = {
  token: control(claimsSchema.partial().shape, ({ tokens, companyId, userId, storeId }, claims) =>
    tokens.issue({ ...staffClaims(companyId, userId, storeId), ...claims }),
  ),
  expireTokens: control({}, ({ tokens, companyId }) => tokens.expireAll(companyId)),
  publish: control({ functionId: z.string(), payload: anything }, (context, { functionId, payload }) =>
    publish(context, functionId, payload),
  ),
  fault: control(
    {
      kind: z.enum(['fail', 'cut', 'swallow', 'foreignPage', 'hold', 'drop', 'half']),
      path: text,
      method: text,
      times: number,
      forMs: number,
      status: number,
      body: anything,
    },
    ({ line }, fault) => line.addFault(fault),
  ),
  release: control({}, ({ line }) => line.release()),
  goDown: control({}, ({ line }) => line.goDown()),
  goSilent: control({}, ({ line }) => line.goSilent()),
  comeBack: control({}, ({ line }) => line.comeBack()),
  calls: control({ path: z.string() }, ({ line }, { path }) => line.calls(path)),
};
