/*
 * Lists, creates, renames and revokes a company's API keys. Replies go through `shown`, which
 * takes the hash out, and only creation adds the key's text.
 */
import { API_SCOPES } from '@model/access/api-scopes';
import { z } from 'zod';
import type { CompanyContext } from '../frame/context';
import { Refusal } from '../frame/errors';
import { route } from '../frame/route';
import { type Fields, optionalDateTime, withoutClientFields } from '../storage/fields';
import { stores } from '../stores/store-records';
import { apiKeys, issueApiKey } from './api-keys';

/**
 * An update takes just these two fields, so scopes sent with it are dropped and stay as created.
 */
const changes = z.object({ name: z.string().trim().min(1), expiresAt: optionalDateTime });
const creation = changes.extend({
  platform: z.enum(['QL', 'KM', 'VD']),
  storeId: z.string(),
  companyId: z.string(),
  scopes: z.array(z.enum(API_SCOPES.map(({ key }) => key))),
});
const params = { key: z.string() };

const shown = (key: Fields) => withoutClientFields(key, ['KeyHash']);

function keyNamed(context: CompanyContext, apiKeyId: string) {
  const key = apiKeys.find(context, apiKeyId);
  if (!key) throw new Refusal('The API key no longer exists.');
  return key;
}

export const apiKeyRoutes = [
  route('GET ApiKeysAdmin', { params: { storeId: z.string() } }, (context, { storeId }) =>
    apiKeys.childrenOf(context, storeId).map(shown),
  ),

  route('POST ApiKeysAdmin', { body: creation }, (context, { body }) => {
    // The company named in the body must be the caller's own, and the store must be found in the
    // caller's context.
    if (body.companyId !== context.companyId || !stores.find(context, body.storeId))
      throw new Refusal('The store no longer exists.');
    const { text, record } = issueApiKey(context, body.platform, {
      StoreId: body.storeId,
      Name: body.name,
      Scopes: [...new Set(body.scopes)],
      ExpiresAt: body.expiresAt ?? null,
    });
    // The text is not stored, so it cannot be shown again after this reply.
    return { ...shown(record), ApiKey: text };
  }),

  route('POST ApiKeysAdmin/:key/update', { params, body: changes }, (context, { key, body }) => {
    const stored = keyNamed(context, key);
    if (stored.RevokedAtUtc) throw new Refusal('The API key has been revoked.');
    // Leaving out the expiry clears it, so a client that only renames a key must send the old date
    // along.
    return shown(apiKeys.update(context, stored, { Name: body.name, ExpiresAt: body.expiresAt ?? null }));
  }),

  route('POST ApiKeysAdmin/:key/revoke', { params }, (context, { key }) => {
    const stored = keyNamed(context, key);
    // Revoking again keeps the first time.
    return shown(apiKeys.update(context, stored, { RevokedAtUtc: stored.RevokedAtUtc ?? context.now }));
  }),
];
