/*
 * Shows a few links and whether the router is busy. One subscription to the router's events drives
 * the signal behind that text and writes to the log.
 */
import { Component, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationCancel, NavigationEnd, NavigationError, NavigationStart, Router } from '@angular/router';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { KIT } from '@shared/kit';

@Component({
  selector: 'app-home',
  imports: [KIT],
  template: `
    <p role="status">Is navigatuing: {{ isNavigating() }}</p>
    <p>{{ state.appName }} home page</p>
    <nav class="row wrap">
      <a matButton routerLink="/app/login">Login</a> | <a matButton routerLink="/signup">Signup</a> |
      <a matButton routerLink="/lazy">Lazy</a> | <a matButton routerLink="/app">App</a>
    </nav>
  `,
  host: { class: 'page-content', role: 'main' },
})
export class Home {
  protected readonly state = inject(StateProvider);
  /**
   * The navigation that creates this page has already started, so its start event is missed and
   * only its end arrives.
   */
  protected readonly isNavigating = signal(false);

  constructor() {
    const [log, router] = [inject(LogProvider), inject(Router)];
    // The router outlives the page. Without takeUntilDestroyed each visit would leave a
    // subscription behind.
    router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      if (event instanceof NavigationStart) {
        log.log(`navigating to ${router.url}`);
        this.isNavigating.set(true);
      } else if (
        event instanceof NavigationEnd ||
        event instanceof NavigationCancel ||
        event instanceof NavigationError
      ) {
        log.log(`navigation to ${router.url} completed`);
        // Cancelled and failed navigations must reset this too, or the page would show a
        // navigation without end.
        this.isNavigating.set(false);
      }
    });
  }
}
