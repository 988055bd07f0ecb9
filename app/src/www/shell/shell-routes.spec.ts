/*
 * Checks the route tables as a whole against the menu configuration and the journeys' list of
 * addresses. The nested and lazily loaded routes are first flattened into pages, each with its
 * path segments and whether the PIN guard covers it. Comparisons then run in both directions:
 * pages need a governing menu entry, and menu entries need a page. Failures are collected as lists
 * of addresses, so a failing test names the routes concerned.
 */
import { TestBed } from '@angular/core/testing';
import type { Route, Routes } from '@angular/router';
import { governingPage } from '@core/access/governing-page';
import { PageAccess } from '@core/access/page-access';
import { ConfigurationProvider } from '@core/configuration/configuration-provider';
import type { StoreUser } from '@model/access/store-user';
import { AppRoutes } from '@www/app-routes';
import { coreTestProviders } from '@www/testing/test-session';
import { firstValueFrom } from 'rxjs';
import { beforeEach, expect, it } from 'vitest';
import { INNER_ROUTES, LISTED_PAGES, OPEN_ROUTES } from '../../../../e2e/staff-routes';
import { VISITOR_ROUTES } from '../../../../e2e/visitor-routes';
import { PinGuard } from './guards/pin-guard';
import { SHELL_ROUTES } from './shell-routes';

/** These need no store user, or show nothing. The developers' dashboard asks only for a log-in. */
const OPEN_PAGES = ['login', 'start', 'stripeconnection', 'pin', 'dashboard', '**'];
/** A role is given the pages of these areas one by one, so the area's own entry covers only its menu. */
const MENU_AREAS = ['settings', 'tools', 'reports', 'account', 'customeraccess'];

interface Page {
  segments: string[];
  isGuarded: boolean;
}

/**
 * Walks down the tree and passes segments and guarding on to the children. A guarded settings area
 * with a child notes gives the segments settings and notes, guarded as well.
 */
async function pagesOf(routes: Routes, parent: Page = { segments: [], isGuarded: false }): Promise<Page[]> {
  const pagesOfRoute = async (route: Route) => {
    const page = {
      segments: [...parent.segments, ...(route.path ?? '').split('/').filter(Boolean)],
      isGuarded:
        parent.isGuarded || (!!route.canActivate?.includes(PinGuard) && route.runGuardsAndResolvers === 'always'),
    };
    // Lazy areas are really loaded here, so their own routes are part of the check.
    const children = route.children ?? ((await route.loadChildren?.()) as Routes | undefined);
    // A route with children counts only through them; one that redirects shows nothing itself and
    // is left out.
    if (children) return pagesOf(children, page);
    return route.redirectTo === undefined ? [page] : [];
  };
  return (await Promise.all(routes.map(pagesOfRoute))).flat();
}

let listed: string[];
let staffPages: Page[];

beforeEach(async () => {
  TestBed.configureTestingModule({ providers: coreTestProviders() });
  const configuration = TestBed.inject(ConfigurationProvider);
  await firstValueFrom(configuration.init());
  listed = configuration.menus.flatMap(({ ROUTE }) => ROUTE ?? []);
  // The first segment alone decides, so everything below an open page is left out with it.
  staffPages = (await pagesOf(SHELL_ROUTES)).filter(({ segments }) => !OPEN_PAGES.includes(segments[0]));
});

const routesOf = (pages: Page[]) => pages.map(({ segments }) => segments.join('/'));

it('guards every staff page, and has a MENUS entry that decides about it', () => {
  // A page such as settings/notes fails if only the entry settings governs it, since that entry
  // stands for the menu. It passes with an entry of its own, and settings/menu passes with the
  // area's entry.
  const lacksEntry = ({ segments }: Page) => {
    const page = governingPage(segments, (route) => listed.includes(route));
    return !page || (MENU_AREAS.includes(page) && segments.length > 1 && segments[1] !== 'menu');
  };
  // Proves that the lazy areas were walked; with an empty list the two checks below would pass
  // without testing anything.
  expect(routesOf(staffPages)).toContain('settings/notes');
  expect(routesOf(staffPages.filter(({ isGuarded }) => !isGuarded)), 'pages without the PIN guard').toEqual([]);
  expect(routesOf(staffPages.filter(lacksEntry)), 'pages that every role may open').toEqual([]);
});

it('has a page behind every MENUS entry', () => {
  // Compares only as many segments as the entry has, so a longer page also counts. A parameter
  // such as :id in the page matches any name in the entry.
  const leadsTo = (route: string, { segments }: Page) =>
    route.split('/').every((name, index) => segments[index] === name || segments[index]?.startsWith(':'));
  expect(listed.filter((route) => !staffPages.some((page) => leadsTo(route, page)))).toEqual([]);
});

it('lets a role with a single page begin there, and one without any nowhere', () => {
  const access = TestBed.inject(PageAccess);
  // Without a page the comparison is with /app/undefined, which no listed page equals, so this
  // user has access to nothing.
  const withOnly = (page?: string) => ({ checkAccess: (route: string) => route === `/app/${page}` }) as StoreUser;
  const ledElsewhere = listed.filter((page) => access.firstPage(withOnly(page)) !== `/app/${page}`);
  // In a new store, the caller wants it.
  expect(ledElsewhere).toEqual(['wizard']);
  // The wizard becomes a first page only when the caller names it in the second argument.
  expect(access.firstPage(withOnly('wizard'), ['wizard'])).toBe('/app/wizard');
  expect(access.firstPage(withOnly())).toBeUndefined();
});

it('has every address of the application in the walk of the journeys', async () => {
  const staffRoutes = [...LISTED_PAGES.map(({ route }) => route), ...INNER_ROUTES, ...OPEN_ROUTES];
  const walked = [...staffRoutes.map((route) => `/app/${route}`), ...Object.values(VISITOR_ROUTES).flat()];
  const isWalked = (address: string) => {
    // Each parameter becomes a pattern for one segment: app/contact/:id matches /app/contact/5 but
    // not /app/contact/5/edit.
    const pattern = new RegExp(`^/${address.replaceAll(/:\w+/g, '[^/]+')}$`);
    return walked.some((other) => pattern.test(other));
  };
  const addresses = routesOf(await pagesOf(AppRoutes)).filter((address) => !address.endsWith('**'));
  // Keeps the check below from passing merely because few routes were collected.
  expect(addresses.length).toBeGreaterThan(100);
  expect(addresses.filter((address) => !isWalked(address))).toEqual([]);
});

// The cases fix how the governing entry is found: the more specific of two entries wins, a detail
// page falls back to its list, and reportsx shows that sharing the first letters with an entry is
// not enough.
it.each([
  ['settings/emailtemplates/edit/1', 'settings/emailtemplates'],
  ['settings/itemsettings/taxes', 'settings/itemsettings/items'],
  ['settings/paymentmethod/7', 'settings/paymentmethods'],
  ['reports/menu', 'reports'],
  ['reports/items', 'reports/items'],
  ['reportsx', undefined],
])('judges %s by %s', (route, page) => {
  const pages = [
    'settings/emailtemplates',
    'settings/itemsettings/items',
    'settings/paymentmethods',
    'reports',
    'reports/items',
  ];
  expect(governingPage(route.split('/'), (candidate) => pages.includes(candidate))).toBe(page);
});
