/*
 * Holds the chosen dialling code and reports each change of it, whether by the user or by the
 * default. Shortly after creation it looks up the calling code of the visitor's country and passes
 * it through `countryCodeChanged`, the same path as a choice by hand. The phone library is
 * imported just for that lookup.
 */
import { Component, DestroyRef, inject, input, linkedSignal, output } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import type { CountryCode } from 'libphonenumber-js';
import { switchMap, timer } from 'rxjs';
import { KIT } from '../kit';
import { MAIN_COUNTRIES, OTHER_COUNTRIES } from './dial-codes';

const DEFAULT_DELAY_MS = 200;

/** Chooses a dialling code, as digits without "+". It starts with that of the visitor's country. */
@Component({
  selector: 'country-code-picker',
  imports: [KIT],
  templateUrl: './country-code-picker.html',
  styles: ':host { display: inline-block; flex: none; inline-size: 170px; }',
})
export class CountryCodePicker {
  readonly countryCode = input<string>();
  readonly countryCodeChange = output<string>();

  /**
   * Follows the input but can be set locally, so a choice shows without waiting for the parent.
   */
  protected readonly code = linkedSignal(() => this.countryCode());
  protected readonly mainCountries = MAIN_COUNTRIES;
  protected readonly otherCountries = OTHER_COUNTRIES;
  readonly #state = inject(StateProvider);

  constructor() {
    const log = inject(LogProvider);
    timer(DEFAULT_DELAY_MS)
      .pipe(
        switchMap(() => this.#visitorsCode()),
        takeUntilDestroyed(inject(DestroyRef)),
      )
      .subscribe({ next: (code) => this.countryCodeChanged(code), error: (error: unknown) => log.handleError(error) });
  }

  protected countryCodeChanged(code: string): void {
    this.code.set(code);
    this.countryCodeChange.emit(code);
  }

  async #visitorsCode(): Promise<string> {
    // The library knows countries by upper-case codes: "nz" becomes "NZ", which gives 64.
    const country = this.#state.currentVisitorInfo?.CountryCode?.toUpperCase();
    if (!country) throw new Error("The visitor's country is not known.");
    const { getCountryCallingCode } = await import('libphonenumber-js');
    return getCountryCallingCode(country as CountryCode);
  }
}
