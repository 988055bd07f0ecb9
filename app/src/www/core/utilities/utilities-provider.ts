/*
 * Gives components one injectable place for formatting, week, picture, link and version helpers.
 * Most of it passes straight on to plain functions or to other services. What it adds is the
 * context: amounts take their currency from `#currencyOf`, and weeks take their first day from the
 * signed-in store, both read at the time of the call. The one longer flow is `uploadImage`, which
 * shrinks a picture, saves it and emits the updated model.
 */
import { inject, Injectable } from '@angular/core';
import type { Image } from '@model/catalogue/image';
import type { ModelFactory } from '@model/model-factory';
import { defer, EMPTY, filter, map, type Observable, switchMap } from 'rxjs';
import { detectDevice, nameOfDevice } from '../device/device-detector';
import { LinkOpener } from '../device/link-opener';
import { LogProvider } from '../log/log-provider';
import { StateProvider } from '../state/state-provider';
import { VersionCheck } from '../version/version-check';
import { csvToJson, parseCsv } from './csv';
import type { Dayjs } from './dates';
import { leftAlignRightAlign, wordWrap } from './fixed-width';
import { dataURLToBlob, shrinkImage } from './images';
import { type Currency, currencySign, formatInCurrency, formatMoney, formatPercent } from './money';
import { startOfWeek, type WeekDay, weekDaysFrom } from './weeks';

/** The helpers that need the signed-in store, the device or another service. */
@Injectable({ providedIn: 'root' })
export class UtilitiesProvider {
  readonly #linkOpener = inject(LinkOpener);
  readonly #logProvider = inject(LogProvider);
  readonly #stateProvider = inject(StateProvider);
  readonly #versionCheck = inject(VersionCheck);

  /** For a dialog on another store, which provides an instance of its own. */
  currency?: Currency;

  /**
   * The plain functions themselves, neither wrapped nor given the store.
   */
  readonly formatPercent = formatPercent;
  readonly wordWrap = wordWrap;
  readonly CSVToArray = parseCsv;
  readonly CSV2JSON = csvToJson;
  readonly dataURLToBlob = dataURLToBlob;

  /**
   * Without the symbol no currency is passed on, so a `currency` argument then has no effect.
   */
  formatCurrency(amount: number | null | undefined, withSymbol = false, currency?: Currency): string {
    return formatMoney(amount, withSymbol ? this.#currencyOf(currency) : undefined);
  }

  formatInCurrency(amount: number, currency?: Currency): string {
    return formatInCurrency(amount, this.#currencyOf(currency));
  }

  getCurrencySymbol(): string {
    return currencySign(this.#currencyOf());
  }

  getWeekDays(): WeekDay[] {
    return weekDaysFrom(this.#stateProvider.Store?.FirstDayOfWeek ?? 0);
  }

  /**
   * With `??` a first day of 0, Sunday, counts as set and does not fall back to Monday.
   */
  getWeekStart(date: Dayjs | Date | string): Dayjs {
    return startOfWeek(date, this.#stateProvider.Store?.FirstDayOfWeek ?? 1);
  }

  leftAlignRightAlign(
    left: string | null | undefined,
    right: string | null | undefined,
    width: number,
    { truncate = false } = {},
  ): string {
    // Missing texts become empty ones, so the function behind it always gets two strings.
    return leftAlignRightAlign(left ?? '', right ?? '', width, truncate);
  }

  isEmptyOrSpaces(text: string | null | undefined): boolean {
    return !text?.trim();
  }

  cleanupPhoneNumber(phone: string): string {
    return phone.replace('+', '').replace('-', '');
  }

  /** Emits the saved image; nothing for a file that is no picture or a save that fails. */
  uploadImage(modelFactory: ModelFactory, file: File, maxSide: number, perStore: boolean): Observable<Image> {
    this.#logProvider.log(`File type: ${file.type}`);
    // `EMPTY` completes without a value, so a caller that waits for an image must allow for none.
    if (!file.type.startsWith('image')) return EMPTY;
    this.#logProvider.log('An image has been loaded');

    const image = modelFactory.createImage();
    image.Name = file.name;
    // `defer` starts the shrinking on subscription, and each subscription shrinks and saves again
    // with the same `image`. A picture that cannot be shrunk reaches the subscriber as an error,
    // since nothing here catches it.
    return defer(() => shrinkImage(file, maxSide)).pipe(
      switchMap((imageData) => {
        image.ImageData = imageData;
        // Unless the image belongs to one store, the query asks for it to be saved without a store
        // id.
        return image.save(true, perStore ? '' : '?noStoreId=true');
      }),
      filter((saved) => !!saved),
      map((saved) => {
        // The caller gets the model created above, brought up to date from the answer, and not the
        // raw answer.
        image.updateFrom(saved);
        return image;
      }),
    );
  }

  openUrl(address: string, target = '_blank'): void {
    this.#linkOpener.openUrl(address, target);
  }

  handleClick(event: Event): void {
    this.#linkOpener.handleClick(event);
  }

  getDeviceName(): string {
    return nameOfDevice(detectDevice());
  }

  getAppDownloadUrl(): Observable<string> {
    return this.#versionCheck.getAppDownloadUrl();
  }

  showOutdatedVersion(): void {
    this.#versionCheck.showOutdatedVersion();
  }

  checkMinimumSoftwareVersion(): void {
    this.#versionCheck.checkMinimumSoftwareVersion();
  }

  /**
   * The argument goes first, then the dialog's `currency`, then the store. The first one present
   * is taken whole: a currency with just a code does not borrow its display from the store. The
   * empty object keeps the callers working when nobody is signed in.
   */
  #currencyOf(currency?: Currency): Currency {
    return currency ?? this.currency ?? this.#stateProvider.Store ?? {};
  }
}
