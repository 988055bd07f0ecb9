import { hash } from 'node:crypto';
import type { CompanyContext } from '../frame/context';

/** Whether this very body was accepted before: a client whose reply was lost sends it again. */
export function isRepeat({ db, companyId }: CompanyContext, body: object): boolean {
  return db.exists(
    'SELECT 1 FROM accepted_writes WHERE company_id = ? AND fingerprint = ?',
    companyId,
    fingerprint(body),
  );
}

export function rememberWrite({ db, companyId }: CompanyContext, body: object): void {
  db.put('accepted_writes', { company_id: companyId, fingerprint: fingerprint(body) });
}

function fingerprint(body: object): string {
  return hash('sha256', JSON.stringify(body), 'base64url');
}
