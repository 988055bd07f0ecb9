import {
  type EnvironmentProviders,
  ErrorHandler,
  inject,
  makeEnvironmentProviders,
  provideEnvironmentInitializer,
} from '@angular/core';
import { environment } from '@www/environments/environment';
import { LogProvider } from './log-provider';

function listenToThePage(): void {
  const logProvider = inject(LogProvider);
  addEventListener('error', (event) => logProvider.handleError(event.error ?? new Error(event.message)));
  addEventListener('unhandledrejection', (event) => logProvider.handleError(event.reason));
}

/**
 * Leads every error that nothing else catches to the log. Against the local back-end the errors
 * that Angular catches go there by way of the page, so that the browser's tools and the journeys
 * see them too.
 */
export function provideUncaughtErrorLog(): EnvironmentProviders {
  return makeEnvironmentProviders([
    provideEnvironmentInitializer(listenToThePage),
    environment.localBackendOrigin
      ? { provide: ErrorHandler, useValue: { handleError: (error: unknown) => reportError(error) } }
      : { provide: ErrorHandler, useExisting: LogProvider },
  ]);
}
