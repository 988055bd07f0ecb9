import english from '@www/assets/i18n/en.json' with { type: 'json' };

const entries: { KEY: number; ROUTE?: string }[] = Object.values(english.MENUS);

/** The pages that a role can be refused. A page that joins the menu table joins the journeys with it. */
export const LISTED_PAGES = entries.flatMap(({ KEY, ROUTE }) => (ROUTE ? [{ key: KEY, route: ROUTE }] : []));

const below = (parent: string, pages: string[]) => pages.map((page) => `${parent}/${page}`);

/** Addresses that the table does not list, because they belong to a page that it does. */
export const INNER_ROUTES = [
  'transactionhistory/search/1',
  'tools/menu',
  'reports/menu',
  ...below('tools/kiosk', ['menu', 'transactionsearch', 'customersearch', 'transaction', 'customerinfo', 'page/1']),
  ...below('account', ['store/1', 'user/1', 'role/1']),
  ...below('contact', ['transactions', 'subscriptions', 'referredtransactions', 'grouptransactions']),
  ...below('settings/itemsettings', ['item/1', 'images', 'categories', 'attributes', 'taxes', 'tax/1']),
  ...below('settings/itemsettings', ['layouts', 'layout/1', 'pricebooks', 'pricebook/1']),
  ...below('settings', ['paymentmethod/1', 'printtemplates/edit/1', 'printtemplates/edit/1/template']),
  ...below('settings/imports', ['fromstore', 'customersfromvendaro', 'customersfromcsv', 'itemsfromcsv']),
  ...['email', 'textmessage', 'page', 'api'].map((kind) => `settings/${kind}templates/edit/1`),
];

/** Every store user may open these. */
export const OPEN_ROUTES = ['transact/cart', 'transact/pay', 'transact/summary', 'pin', 'dashboard'];
