import { randomUUID } from 'node:crypto';
import settings from '../../app/settings.json' with { type: 'json' };
import { openShowroom } from '../demo/demo-businesses';
import type { Context } from '../frame/context';
import type { Fields } from '../storage/fields';
import { atReseller, createReseller, demoBusinesses, findReseller } from './resellers';

const BRANDS = Object.entries(settings.brands);

/** Serves the companies that name no reseller. */
export const HOUSE_RESELLER_ID = BRANDS[0][1].resellerId;

/** The reseller if it is a brand's, and otherwise the house's. */
export function brandResellerOf(resellerId?: string | null): string {
  return BRANDS.map(([, brand]) => brand.resellerId).find((id) => id === resellerId) ?? HOUSE_RESELLER_ID;
}

/** Makes, once, the resellers that the brands sign their companies up with. */
export function openBrandResellers(context: Context): void {
  if (findReseller(context, HOUSE_RESELLER_ID)) return;
  const businesses = openShowroom(context);
  for (const [Name, { resellerId, domain }] of BRANDS) {
    if (findReseller(context, resellerId)) continue;
    createReseller(context, { ResellerId: resellerId, Name, Email: `hello@${domain}` });
    for (const business of businesses) demoBusinesses.create(atReseller(context, resellerId), business);
  }
}

/** A new partner, whose clients set their stores up from the house's businesses. */
export function openReseller(context: Context, fields: Fields) {
  const reseller = createReseller(context, { ...fields, ResellerId: randomUUID() });
  for (const business of demoBusinessesOf(context))
    demoBusinesses.create(atReseller(context, reseller.ResellerId), { ...business, [demoBusinesses.key]: null });
  return reseller;
}

export function demoBusinessesOf(context: Context, resellerId?: string | null) {
  openBrandResellers(context);
  return demoBusinesses.list(atReseller(context, resellerId || HOUSE_RESELLER_ID));
}
