import { hash, randomBytes } from 'node:crypto';
import type { CompanyContext } from '../frame/context';
import { Collection } from '../storage/records';

interface KeyDetails {
  StoreId: string;
  Name: string;
  Scopes: readonly string[];
  ExpiresAt: string | null;
}

export const apiKeys = new Collection<KeyDetails & { KeyHash: string; RevokedAtUtc: string | null }>({
  controller: 'ApiKeys',
  key: 'ApiKeyId',
  owner: 'company',
  parent: 'StoreId',
  defaults: { LastUsedAtUtc: null, RevokedAtUtc: null },
});

/** Only the hash is kept, so this is the one time that the key's text exists. */
export function issueApiKey(context: CompanyContext, platform: string, details: KeyDetails) {
  const text = `${platform}_${randomBytes(32).toString('base64url')}`;
  return { text, record: apiKeys.create(context, { ...details, KeyHash: hash('sha256', text) }) };
}
