import { z } from 'zod';
import { publicRoute } from '../frame/route';
import { Collection } from '../storage/records';

/** Owns what exists before a company does: the links and mails of a sign-up. */
export const NO_COMPANY = 'none';

interface ShortLink {
  UrlId: string;
  Enabled: boolean;
  ExpiryDate?: string;
  UrlAddress?: string;
  Payload?: string;
  /** Kept on the link of a pending sign-up, and never given out. */
  Verification?: { email: string; code: string; attempts: number };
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
    if (!link?.UrlAddress) return null;
    const { UrlId, Enabled, ExpiryDate, UrlAddress, Payload } = link;
    return { UrlId, Enabled, ExpiryDate, UrlAddress, Payload };
  }),
];
