const PORTALS: Partial<Record<string, string>> = { Customer: 'customerapp', Reseller: 'resellerapp' };

/** The area in which customers and resellers work; none for a store's staff. */
export function portalOf(role: string | null | undefined): string | undefined {
  return PORTALS[role ?? ''];
}
