/*
 * Checks the settings menu inside the real settings routes: which groups and cards it shows, and
 * whether it returns to its old scroll position. The links that normally depend on the user are
 * put into the state before each test.
 */
import { provideRouter } from '@angular/router';
import { RouterTestingHarness } from '@angular/router/testing';
import type { StateProvider } from '@core/state/state-provider';
import { setUpWidgets } from '@www/testing/render';
import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { SETTINGS_ROUTES } from '../settings-routes';

/**
 * The route doubles as the title, so the expected texts show directly which link became which
 * card.
 */
const links = (...routes: string[]) =>
  routes.map((route) => ({
    Url: `/app/${route}`,
    Title: route,
    Label: '',
    SubTitle: 'about',
    Icon: '',
    IsOpened: false,
  }));
const texts = (selector: string) =>
  [...document.querySelectorAll(selector)].map((element) => element.textContent.trim());

describe('SettingsMenu', () => {
  let state: StateProvider;

  beforeEach(() => {
    state = setUpWidgets(
      provideRouter([
        { path: 'app/settings', children: SETTINGS_ROUTES },
        { path: 'app/cart', children: [] },
      ]),
    );
    // Deliberately not in the order of the menu. 'settings/future' is named in no group, so it
    // must come last among the general settings.
    state.settingLinks = links(
      'settings/future',
      'settings/printtemplates',
      'settings/notes',
      'settings/itemsettings/items',
    );
    state.accountSettingsLinks = links('account/users');
  });

  it('opens at the root of the area, with the groups that have pages, in order', async () => {
    // With progress tracking off, the items card has its own subtitle while the others keep
    // 'about'.
    state.enableProgressTracking = false;
    await RouterTestingHarness.create('/app/settings');
    expect(texts('h2, .name')).toEqual([
      'General settings',
      'settings/itemsettings/items',
      'settings/notes',
      'settings/future',
      'Templates',
      'settings/printtemplates',
      'Account / Global settings',
      'account/users',
    ]);
    expect(texts('.purpose').slice(0, 2)).toEqual(['set up products', 'about']);
  });

  // Returning from a settings page restores the offset of 120; returning from the cart starts at
  // the top.
  it.each([
    ['settings/notes', 120],
    ['cart', 0],
  ])('after a visit to %s is scrolled to %i', async (route, offset) => {
    const router = await RouterTestingHarness.create('/app/settings/menu');
    // The low height makes the menu overflow, without which it could not scroll.
    Object.assign((router.fixture.nativeElement as HTMLElement).style, { height: '300px' });
    const scroller = () => page.getByRole('navigation').element();
    // The listener is added before the offset is set, and the test waits for the event because the
    // menu notes its position while scrolling.
    const scrolled = new Promise((resolve) => scroller().addEventListener('scroll', resolve));
    scroller().scrollTop = 120;
    await scrolled;

    await router.navigateByUrl(`/app/${route}`);
    await router.navigateByUrl('/app/settings/menu');
    await router.fixture.whenStable();
    expect(scroller().scrollTop).toBe(offset);
  });
});
