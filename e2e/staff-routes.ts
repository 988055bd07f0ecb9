import english from '@www/assets/i18n/en.json' with { type: 'json' };

const entries: { KEY: number; ROUTE?: string }[] = Object.values(english.MENUS);

/** The pages that a role can be refused. A page that joins the menu table joins the journeys with it. */
export const LISTED_PAGES = entries.flatMap(({ KEY, ROUTE }) => (ROUTE ? [{ key: KEY, route: ROUTE }] : []));

/** Addresses that the table does not list, because they belong to a page that it does. */
export const INNER_ROUTES = [
  'transactionhistory/search/1',
  'contact/transactions',
  ...['item/1', 'images', 'categories', 'attributes', 'taxes', 'tax/1', 'layouts', 'pricebooks', 'pricebook/1'].map(
    (page) => `settings/itemsettings/${page}`,
  ),
];
