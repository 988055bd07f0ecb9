import type { CompanyContext } from '../frame/context';

/** The last number given under this name; 0 before the first. */
export function lastNumber({ db, companyId }: CompanyContext, name: string): number {
  return db.number('SELECT value FROM counters WHERE company_id = ? AND name = ?', companyId, name);
}

export function nextNumber(context: CompanyContext, name: string): number {
  const value = lastNumber(context, name) + 1;
  setNumber(context, name, value);
  return value;
}

/** Makes sure that a number given elsewhere is not given again. */
export function raiseNumber(context: CompanyContext, name: string, value: number): void {
  if (value > lastNumber(context, name)) setNumber(context, name, value);
}

export function setNumber({ db, companyId }: CompanyContext, name: string, value: number): void {
  db.put('counters', { company_id: companyId, name, value });
}
