/**
 * Turns the ordered list of areas into the import rules that dependency-cruiser checks for the
 * interface and the program around it. The helpers build path patterns from the entries; every
 * area below the top gets two rules against importing upwards, and every door gets one. Fixed
 * rules on cycles, the core, model and shared folders, test code and local integrations complete
 * the set. The folders on disk are compared with the list while this configuration loads, so a
 * missing area stops the check. The order of the list carries meaning: moving an entry changes
 * what it may import.
 */
const { readdirSync } = require('node:fs');

/**
 * The interface's areas, from the top floor down. An area imports only from those listed after it, and from the ground.
 * `door` is the one file through which the areas below may open its dialogs.
 */
const AREAS = [
  { area: 'shell' },

  { area: 'platform/reseller' },
  { area: 'platform/sign-up' },
  { area: 'platform/diagnostics' },
  { area: 'platform/help', door: 'help-dialogs' },
  { area: 'platform/entry-pages' },

  { area: 'customer/kiosk' },
  { area: 'customer/customer-app' },
  { area: 'customer/pay-links' },
  { area: 'customer/replies' },

  { area: 'office/settings' },
  { area: 'office/reports' },
  { area: 'office/staff' },
  { area: 'office/customer-access' },
  { area: 'office/setup-wizard' },
  { area: 'office/imports' },
  { area: 'office/account' },
  { area: 'office/templates' },
  { area: 'office/registers' },
  { area: 'office/catalogue' },

  { area: 'counter/service-queue' },
  { area: 'counter/history' },
  { area: 'counter/calendar', door: 'calendar-dialogs' },
  { area: 'counter/closing' },
  { area: 'counter/checkout', door: 'checkout-dialogs' },
  { area: 'counter/sale' },
  { area: 'counter/contacts', door: 'contact-dialogs' },
  { area: 'counter/transaction-list' },
  { area: 'counter/saved-transaction' },

  { area: 'payments', door: 'payment-dialogs' },
  { area: 'messaging' },
  { area: 'print' },
];

const WWW = '^app/src/www/';
const TESTS = '\\.spec\\.ts$|/testing/';
/** What any layer may use: it imports nothing from the layers itself. */
const GROUND = 'environments|assets|integrations';
/**
 * Spread into the target of a rule, this exempts imports that are only for types, so the rule
 * covers those that remain at run time.
 */
const VALUES = { dependencyTypesNot: ['type-only', 'type-import'] };

const forbid = (name, from, to) => ({ name, severity: 'error', from, to });
/**
 * Matches whatever in the interface lies in neither the given folders nor the ground. With
 * 'core|model', www/shared/a.ts matches, while www/model/a.ts and www/assets/a.svg do not.
 */
const outside = (folders) => `${WWW}(?!(${folders}|${GROUND})/)`;
const within = (entries) => `${WWW}(${entries.map(({ area }) => area).join('|')})/`;
const doorOf = ({ area, door }) => `${WWW}${area}/${door}\\.ts$`;

const WITH_DOORS = AREAS.filter(({ door }) => door);
const DOORS = WITH_DOORS.map(doorOf);
const ROUTES = '-routes\\.ts$';

/** Upwards there are two ways: a door, and a routes file that loads a page when it is asked for. */
const floorRules = AREAS.slice(1).flatMap((entry, index) => {
  const name = `${entry.area}-stays-on-its-floor`;
  // `slice(1)` shifts the index by one, so this takes exactly the entries above the current one:
  // platform/sign-up has index 1 and gets shell and platform/reseller. The first rule leaves out
  // routes files; the second lets them reach upwards, but by dynamic import only.
  const above = { path: within(AREAS.slice(0, index + 1)), pathNot: DOORS };
  return [
    forbid(name, { path: within([entry]), pathNot: [TESTS, ROUTES] }, above),
    forbid(name, { path: `${within([entry])}.*${ROUTES}` }, { ...above, dependencyTypesNot: ['dynamic-import'] }),
  ];
});

/** Whoever imports a door must not be made to load the area behind it. */
const doorRules = WITH_DOORS.map((entry) =>
  forbid(
    'a-door-loads-its-area-on-demand',
    { path: doorOf(entry) },
    { path: within(AREAS), dependencyTypesNot: ['type-only', 'type-import', 'dynamic-import'] },
  ),
);

function refuseUnlistedAreas() {
  const folders = (path) =>
    readdirSync(`${__dirname}/app/src/www/${path}`, { withFileTypes: true })
      .filter((entry) => entry.isDirectory())
      .map(({ name }) => path + name);
  // A floor is a folder that only groups areas. 'office' is one because of 'office/settings', so
  // its subfolders are checked; 'payments' is not, and is looked up itself.
  const isFloor = (folder) => AREAS.some(({ area }) => area.startsWith(`${folder}/`));
  const known = [...AREAS.map(({ area }) => area), ...`core|model|shared|${GROUND}|public|styles|testing`.split('|')];
  const unlisted = folders('')
    .flatMap((folder) => (isFloor(folder) ? folders(`${folder}/`) : folder))
    .filter((folder) => !known.includes(folder));
  // A folder without a place in the list would appear in no floor rule, and imports to and from it
  // would pass those rules unnoticed.
  if (unlisted.length) throw new Error(`Give these areas their place in AREAS: ${unlisted.join(', ')}`);
}

refuseUnlistedAreas();

// `tsPreCompilationDeps` keeps imports that are only for types in the graph. Rules without VALUES,
// such as those on floors, therefore catch these as well.
module.exports = {
  forbidden: [
    ...floorRules,
    ...doorRules,
    forbid(
      'no-cycles',
      {},
      { circular: true, viaOnly: { dependencyTypesNot: ['type-only', 'type-import', 'dynamic-import'] } },
    ),
    forbid(
      'core-knows-model-types-only',
      { path: `${WWW}core/(?!session/)`, pathNot: TESTS },
      { path: `${WWW}model/`, ...VALUES },
    ),
    forbid('core-stays-below', { path: `${WWW}core/`, pathNot: TESTS }, { path: outside('core|model'), ...VALUES }),
    forbid('model-stays-below', { path: `${WWW}model/`, pathNot: TESTS }, { path: outside('core|model') }),
    forbid('shared-knows-no-area', { path: `${WWW}shared/`, pathNot: TESTS }, { path: outside('core|model|shared') }),
    forbid(
      'no-test-code-in-the-product',
      { path: '^app/', pathNot: TESTS },
      { path: `${TESTS}|^backend/|^e2e/`, ...VALUES },
    ),
    forbid(
      'stand-ins-only-through-the-build',
      { path: WWW, pathNot: `${TESTS}|${WWW}integrations/(local/|integration-providers)` },
      { path: `${WWW}integrations/local/` },
    ),
  ],
  options: {
    doNotFollow: { path: 'node_modules' },
    exclude: { path: '/dist/' },
    tsConfig: { fileName: 'tsconfig.json' },
    tsPreCompilationDeps: true,
  },
};
