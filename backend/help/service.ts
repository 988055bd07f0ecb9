import type { CompanyContext, Context } from '../frame/context';

/** Where the records are kept that belong to the service itself. No token can name this company. */
export function ofService(context: Context): CompanyContext {
  return { ...context, companyId: 'service' };
}
