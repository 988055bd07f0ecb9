import { z } from 'zod';
import { type Caller, type CallerKind, identify, isAccount } from './callers';
import { type Context, contextOf, type Services } from './context';
import { Refusal, Unauthorized, WrongCaller } from './errors';
import { isGuest, refuseLongTexts } from './guests';

/** A method and a path, such as `DELETE Taxes/:id`. */
type Address = `${'GET' | 'POST' | 'PUT' | 'DELETE'} ${string}`;

/** Where a call came from. The domain is the brand's, by the client's own word. */
interface Sender {
  ip?: string;
  domain?: string;
}

export interface Call {
  sender?: Sender;
  bearer: string;
  /** The values of the query string and of the path's `:names`. */
  params: Record<string, string>;
  body: unknown;
}

export interface Route {
  address: Address;
  serves: readonly CallerKind[];
  answer(services: Services, call: Call): Promise<unknown>;
}

interface Input<Params extends z.ZodRawShape, Body> {
  params?: Params;
  /** May transform asynchronously: it is read before the database transaction begins. */
  body?: z.ZodType<Body>;
  /** Of each text that a stranger or a customer sends, where more than a few paragraphs are expected. */
  longestText?: number;
}

/** Runs in one database transaction, which ends when it returns: an `async` handler writes before its first `await`. */
type Handler<Kind extends CallerKind, Params extends z.ZodRawShape, Body> = (
  context: Context & Caller<Kind> & { sender: Sender },
  input: z.output<z.ZodObject<Params>> & { body: Body },
) => unknown;

/** Makes routes that serve these kinds of caller. `context.caller` is the first that fits, so 'anyone' goes last. */
export function routeFor<Kind extends CallerKind>(...serves: Kind[]) {
  return <Params extends z.ZodRawShape = Record<never, never>, Body = unknown>(
    address: Address,
    input: Input<Params, Body>,
    handler: Handler<Kind, Params, Body>,
  ): Route => {
    const paramsSchema = z.object(input.params);
    return {
      address,
      serves,
      async answer(services, call) {
        const caller = await admit(services, serves, call.bearer);
        if (isGuest(caller.caller)) refuseLongTexts([call.params, call.body], input.longestText);
        const params = await validated(paramsSchema, call.params);
        const body = input.body ? await validated(input.body, call.body) : (call.body as Body);
        const context = { ...contextOf(services), ...caller, sender: call.sender ?? {} };
        return services.db.transaction(() => handler(context, { ...params, body }));
      },
    };
  };
}

async function validated<Value>(schema: z.ZodType<Value>, value: unknown): Promise<Value> {
  const result = await schema.safeParseAsync(value);
  if (!result.success) throw new Refusal(z.prettifyError(result.error));
  return result.data;
}

async function admit<Kind extends CallerKind>({ tokens }: Services, kinds: Kind[], bearer: string) {
  const claims = await tokens.verify(bearer);
  const caller = identify(kinds, claims);
  if (caller) return caller;
  const lacksStore = isAccount(claims) && !claims.StoreId;
  throw !claims || lacksStore ? new Unauthorized() : new WrongCaller();
}

export const route = routeFor('staff');
export const accountRoute = routeFor('account');
export const customerRoute = routeFor('customer');
export const resellerRoute = routeFor('reseller');
export const authorRoute = routeFor('author');
/** Whatever token the call carries is ignored. */
export const publicRoute = routeFor('anyone');
