import type { CompanyContext } from '../frame/context';

/** Tells the company's devices, once what the call wrote is stored. */
export function publish({ db, realtime, companyId }: CompanyContext, functionId: string, payload: unknown): void {
  const text = typeof payload === 'string' ? payload : JSON.stringify(payload ?? undefined);
  db.afterCommit(() => {
    realtime.write(companyId, { functionId, payload: text ?? '' });
  });
}
