import settings from '../../app/settings.json' with { type: 'json' };
import { openShowroom } from '../demo/demo-businesses';
import type { Context } from '../frame/context';
import { atReseller, createReseller, demoBusinesses, findReseller } from './resellers';

const BRANDS = Object.entries(settings.brands);

/** Serves the companies that name no reseller. */
export const HOUSE_RESELLER_ID = BRANDS[0][1].resellerId;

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

export function demoBusinessesOf(context: Context, resellerId?: string | null) {
  openBrandResellers(context);
  return demoBusinesses.list(atReseller(context, resellerId || HOUSE_RESELLER_ID));
}
