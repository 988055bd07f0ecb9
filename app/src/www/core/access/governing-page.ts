/** Addresses that belong to a page without lying below its route. */
const OWNERS: Partial<Record<string, string>> = {
  'account/role': 'account/roles',
  'account/store': 'account/stores',
  'account/user': 'account/users',
  'settings/itemsettings': 'settings/itemsettings/items',
  'settings/imports': 'settings/imports/store',
  'settings/imports/customersfromvendaro': 'settings/imports/customers',
  'settings/paymentmethod': 'settings/paymentmethods',
};

/** The page whose permission decides about a route below the application root: itself, or the nearest above it. */
export function governingPage(segments: readonly string[], isListed: (route: string) => boolean): string | undefined {
  return segments
    .map((_, index) => segments.slice(0, index + 1).join('/'))
    .map((route) => OWNERS[route] ?? route)
    .findLast(isListed);
}
