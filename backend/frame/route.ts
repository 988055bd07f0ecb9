import { z } from 'zod';
import type { Claims } from '../accounts/tokens';
import { type Context, contextOf, type Services, type StoreContext } from './context';
import { Refusal, Unauthorized } from './errors';

/** A method and a path, such as `DELETE Taxes/:id`. */
type Address = `${'GET' | 'POST' | 'PUT' | 'DELETE'} ${string}`;

export interface Call {
  bearer: string;
  /** The values of the query string and of the path's `:names`. */
  params: Record<string, string>;
  body: unknown;
}

export interface Route {
  address: Address;
  answer(services: Services, call: Call): Promise<unknown>;
}

interface Input<Params extends z.ZodRawShape, Body> {
  params?: Params;
  /** May transform asynchronously: it is read before the database transaction begins. */
  body?: z.ZodType<Body>;
}

/** Runs in one database transaction, which ends when it returns: an `async` handler writes before its first `await`. */
type Handler<Caller, Params extends z.ZodRawShape, Body> = (
  context: Context & Caller,
  input: z.output<z.ZodObject<Params>> & { body: Body },
) => unknown;

function routeFor<Caller>(identify: (services: Services, bearer: string) => Promise<Caller>) {
  return <Params extends z.ZodRawShape = Record<never, never>, Body = unknown>(
    address: Address,
    input: Input<Params, Body>,
    handler: Handler<Caller, Params, Body>,
  ): Route => {
    const paramsSchema = z.object(input.params);
    return {
      address,
      async answer(services, call) {
        const caller = await identify(services, call.bearer);
        const params = await validated(paramsSchema, call.params);
        const body = input.body ? await validated(input.body, call.body) : (call.body as Body);
        return services.db.transaction(() => handler({ ...contextOf(services), ...caller }, { ...params, body }));
      },
    };
  };
}

async function validated<Value>(schema: z.ZodType<Value>, value: unknown): Promise<Value> {
  const result = await schema.safeParseAsync(value);
  if (!result.success) throw new Refusal(z.prettifyError(result.error));
  return result.data;
}

async function signedIn({ tokens }: Services, bearer: string): Promise<{ claims: Claims }> {
  const claims = await tokens.verify(bearer);
  if (!claims) throw new Unauthorized();
  return { claims };
}

/** A call of a user at work in a store. Company, store and user come from the token, never from the request. */
export const route = routeFor<Omit<StoreContext, keyof Context>>(async (services, bearer) => {
  const { claims } = await signedIn(services, bearer);
  if (!claims.CompanyId || !claims.StoreId) throw new Unauthorized();
  return { companyId: claims.CompanyId, storeId: claims.StoreId, userId: claims.UserId };
});

/** A call of a signed-in account that may not have chosen a store yet. */
export const accountRoute = routeFor(signedIn);

/** A call that anyone may make; whatever token it carries is ignored. */
export const publicRoute = routeFor(() => Promise.resolve({}));
