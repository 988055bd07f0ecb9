import { createNoopScrollStrategy, OVERLAY_DEFAULT_CONFIG } from '@angular/cdk/overlay';
import { HttpClient, provideHttpClient, withInterceptors } from '@angular/common/http';
import { type ApplicationConfig, inject, LOCALE_ID, provideAppInitializer } from '@angular/core';
import { MAT_DIALOG_SCROLL_STRATEGY } from '@angular/material/dialog';
import {
  NavigationEnd,
  provideRouter,
  Router,
  withHashLocation,
  withInMemoryScrolling,
  withPreloading,
  withRouterConfig,
} from '@angular/router';
import { provideServiceWorker, SwUpdate } from '@angular/service-worker';
import { ConfigurationProvider } from '@core/configuration/configuration-provider';
import { createTranslateLoader } from '@core/configuration/translate-loader';
import { HelpScreens } from '@core/dialogs/help-screens';
import { longReplies } from '@core/http/long-replies/long-replies';
import { TimeoutInterceptor } from '@core/http/timeout-interceptor';
import { provideUncaughtErrorLog } from '@core/log/uncaught-errors';
import { FlagPreloadingStrategy } from '@core/routing/flag-preloading-strategy';
import { AuthProvider } from '@core/session/auth-provider';
import { provideTranslateLoader, provideTranslateService } from '@ngx-translate/core';
import { FORM_PROVIDERS } from '@shared/providers/form-providers';
import { delay, filter, type Observable, take } from 'rxjs';
import { AppRoutes } from './app-routes';
import { CalendarDialogs } from './counter/calendar/calendar-dialogs';
import { TransactionCalendar } from './counter/saved-transaction/actions/transaction-calendar';
import { environment } from './environments/environment';
import { INTEGRATION_PROVIDERS } from './integrations/integration-providers';
import { HelpDialogs } from './platform/help/help-dialogs';

/** The service worker would fetch the whole till for a customer, and hold the card form back until it had. */
const CUSTOMERS_PAGE = /^\/(transaction|invoice|customerapp|app\/start\/customer)\b/;
const DRAWN_AFTER_MS = 1000;

/** Staff who log in at a customers' page need it from then on. */
function tillIsOpen(): Observable<unknown> {
  return inject(Router).events.pipe(
    filter((event) => event instanceof NavigationEnd),
    filter(({ urlAfterRedirects }) => !CUSTOMERS_PAGE.test(urlAfterRedirects)),
    take(1),
    delay(DRAWN_AFTER_MS),
  );
}

/** Angular's worker tells a page of a new release, and keeps its files, only once the page has asked it for something. */
function greetWorker(): void {
  if (!inject(SwUpdate).isEnabled) return;
  const ask = () => void fetch('first-paint.js').catch(() => undefined);
  navigator.serviceWorker.addEventListener('controllerchange', ask);
}

export const appConfig: ApplicationConfig = {
  providers: [
    provideUncaughtErrorLog(),
    provideHttpClient(withInterceptors([TimeoutInterceptor, longReplies])),
    provideRouter(
      AppRoutes,
      withInMemoryScrolling({ anchorScrolling: 'enabled', scrollPositionRestoration: 'enabled' }),
      withPreloading(FlagPreloadingStrategy),
      // Numbers the entries of the browser's history, so that a refused Back leaves them as they were.
      withRouterConfig({ canceledNavigationResolution: 'computed' }),
      ...(environment.loadsFromFiles ? [withHashLocation()] : []),
    ),
    provideTranslateService({
      loader: provideTranslateLoader(() => createTranslateLoader(inject(HttpClient))),
      fallbackLang: 'en',
      // Without the texts, a page would show their keys.
      retry: { count: Infinity, delay: 2000 },
    }),
    provideServiceWorker('service-worker.js', {
      enabled: environment.production && !environment.loadsFromFiles,
      registrationStrategy: tillIsOpen,
    }),
    provideAppInitializer(greetWorker),
    // Roles are built from `MENUS`, so it must be there before the first guard loads a store.
    provideAppInitializer(() => inject(ConfigurationProvider).init()),
    // It listens for the navigation watchdog from the moment it exists.
    provideAppInitializer(() => void inject(AuthProvider)),
    { provide: LOCALE_ID, useValue: 'en-US' },
    { provide: OVERLAY_DEFAULT_CONFIG, useValue: { usePopover: false } },
    FORM_PROVIDERS,
    { provide: MAT_DIALOG_SCROLL_STRATEGY, useValue: createNoopScrollStrategy },
    { provide: TransactionCalendar, useExisting: CalendarDialogs },
    { provide: HelpScreens, useExisting: HelpDialogs },
    INTEGRATION_PROVIDERS,
  ],
};
