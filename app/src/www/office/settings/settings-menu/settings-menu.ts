import { afterNextRender, Component, computed, type ElementRef, inject, viewChild } from '@angular/core';
import { Router } from '@angular/router';
import { joinRoute } from '@core/routing/join-route';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { KIT } from '@shared/kit';
import { settingsSections } from './settings-sections';

const SETTINGS_AREAS = ['settings', 'customeraccess', 'account'];

/** Outlives the menu, so that coming back from a settings page finds the menu where it was left. */
let lastScrollTop = 0;

@Component({
  selector: 'settings-menu',
  imports: [KIT],
  templateUrl: './settings-menu.html',
  styleUrl: './settings-menu.scss',
  host: { class: 'page' },
})
export class SettingsMenu {
  readonly #state = inject(StateProvider);
  readonly #router = inject(Router);
  private readonly scroller = viewChild.required<ElementRef<HTMLElement>>('scroller');

  protected readonly sections = computed(() => settingsSections(this.#state));
  protected readonly asList = computed(() => this.#state.currentViewSize === ViewSize.XS);

  constructor() {
    if (!this.#comesFromSettingsPage()) lastScrollTop = 0;
    afterNextRender(() => (this.scroller().nativeElement.scrollTop = lastScrollTop));
  }

  /** Noted while scrolling: by the time the menu is destroyed it has left the page and reads 0. */
  protected rememberOffset(): void {
    lastScrollTop = this.scroller().nativeElement.scrollTop;
  }

  #comesFromSettingsPage(): boolean {
    const arrival = this.#router.currentNavigation() ?? this.#router.lastSuccessfulNavigation();
    const previous = arrival?.previousNavigation?.finalUrl?.toString() ?? '';
    const address = (route: string) => joinRoute(this.#state.appRoot, route);
    return (
      previous !== address('settings/menu') && SETTINGS_AREAS.some((area) => previous.startsWith(`${address(area)}/`))
    );
  }
}
