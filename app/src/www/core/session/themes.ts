import { OverlayContainer } from '@angular/cdk/overlay';
import { inject, Injectable } from '@angular/core';
import { Meta } from '@angular/platform-browser';
import { firstValueFrom } from 'rxjs';
import { IndexedDbProvider } from '../databases/indexed-db-provider';
import { LogProvider } from '../log/log-provider';
import { StateProvider } from '../state/state-provider';
import type { ThemeType } from '../state/state-records';
import { Utilities } from '../utilities/utilities';

/** The classes that give a container its theme: "dark-green" and "dark". */
export function themeClasses(theme: string | undefined, type: ThemeType | undefined): string[] {
  if (!theme || !type) return [];
  const tone = type.toLowerCase();
  return [`${tone}-${theme}`, tone];
}

/** `first-paint.js` reads it too, before the application is there. */
const LAST_THEME = 'last-theme';

// A browser that keeps nothing for the page throws.
function readLast(): string | null {
  try {
    return localStorage.getItem(LAST_THEME);
  } catch {
    return null;
  }
}

function keepLast(theme: string): void {
  try {
    localStorage.setItem(LAST_THEME, theme);
  } catch {
    // The next page begins in the brand's colours.
  }
}

@Injectable({ providedIn: 'root' })
export class Themes {
  readonly #indexedDbProvider = inject(IndexedDbProvider);
  readonly #logProvider = inject(LogProvider);
  readonly #meta = inject(Meta);
  readonly #overlayContainer = inject(OverlayContainer);
  readonly #stateProvider = inject(StateProvider);

  /** Until a store is loaded: as this browser was last seen, or else in the brand's colours. */
  start(): void {
    const { defaultTheme, defaultThemeType } = this.#stateProvider;
    const [theme = defaultTheme, type] = (readLast() ?? '').split(' ').filter(Boolean);
    this.setTheme(theme, type ? (type === 'Dark' ? 'Dark' : 'Light') : defaultThemeType);
  }

  /** Applies the theme that this device remembers for the store, else the brand's. */
  async initializeTheme(): Promise<void> {
    const { Store, defaultTheme, defaultThemeType } = this.#stateProvider;
    const stored =
      Store && (await firstValueFrom(this.#indexedDbProvider.getCurrentTheme(Store.StoreId)).catch(() => null));
    if (stored) this.setTheme(stored.Theme, stored.ThemeType === 'Dark' ? 'Dark' : 'Light');
    else this.setTheme(defaultTheme, defaultThemeType);
  }

  setTheme(theme: string, type: ThemeType, persist = false): void {
    const state = this.#stateProvider;
    // Dialogs and menus are drawn outside the root container, so their layer needs the classes too.
    const overlayClasses = this.#overlayContainer.getContainerElement().classList;
    overlayClasses.remove(...themeClasses(state.selectedTheme, state.selectedThemeType));
    overlayClasses.add(...themeClasses(theme, type));
    state.selectedTheme = theme;
    state.selectedThemeType = type;

    document.documentElement.classList.toggle('starts-dark', type === 'Dark');
    if (state.Store) keepLast(`${theme} ${type}`);

    const color = Utilities.getThemeColor(theme);
    if (color) this.#meta.updateTag({ name: 'theme-color', content: color });

    if (!persist || !state.Store) return;
    this.#indexedDbProvider
      .insertIntoOrUpdateDB('Themes', { StoreId: state.Store.StoreId, Theme: theme, ThemeType: type })
      .catch((error: unknown) => this.#logProvider.handleError(error));
  }
}
