/*
 * Keeps links by id and serves those with an address on a public route, while the records of a
 * sign-up are filed under the fixed id `none`.
 */
import { z } from 'zod';
import type { CompanyContext, Context } from '../frame/context';
import { publicRoute } from '../frame/route';
import { Collection } from '../storage/records';

/** Owns what exists before a company does: the links and mails of a sign-up. */
export const NO_COMPANY = 'none';

export function outsideCompanies(context: Context): CompanyContext {
  return { ...context, companyId: NO_COMPANY };
}

interface ShortLink {
  UrlId: string;
  Enabled: boolean;
  ExpiryDate?: string;
  UrlAddress?: string;
  Payload?: string;
}

export const shortLinks = new Collection<ShortLink>({
  controller: 'Urls',
  key: 'UrlId',
  owner: 'company',
  defaults: { Enabled: true },
});

export const shortLinkRoutes = [
  publicRoute('GET Urls', { params: { urlId: z.string() } }, (context, { urlId }) => {
    const link = shortLinks.findPublic(context, urlId.toLowerCase());
    // The record of a mailed code has no address, so it gets the same answer as an unknown id.
    if (!link?.UrlAddress) return null;
    // Picked by name, because a record can hold more, such as a `Verification`.
    const { UrlId, Enabled, ExpiryDate, UrlAddress, Payload } = link;
    return { UrlId, Enabled, ExpiryDate, UrlAddress, Payload };
  }),
];
