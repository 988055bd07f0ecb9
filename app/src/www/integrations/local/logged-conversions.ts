import { inject, Injectable } from '@angular/core';
import { LogProvider } from '@core/log/log-provider';
import type { ConversionTracker } from '../conversions/conversion-tracker';

/** Writes conversions to the log, and sends them nowhere. */
@Injectable()
export class LoggedConversions implements ConversionTracker {
  readonly #logProvider = inject(LogProvider);

  track(): Promise<void> {
    this.#logProvider.log('Conversion tracked');
    return Promise.resolve();
  }
}
