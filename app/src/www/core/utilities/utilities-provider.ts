import { CurrencyPipe, formatNumber, formatPercent, getNumberOfCurrencyDigits } from '@angular/common';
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
import { roundTo } from './numbers';
import { startOfWeek, type WeekDay, weekDaysFrom } from './weeks';

const LOCALE = 'en-US';
/** Of another store than the signed-in one. */
export interface Currency {
  CurrencyCode?: string;
  CurrencyDisplay?: string;
}

const TWO_DECIMALS = '1.2-2';

/** The helpers that need the signed-in store, the device or another service. */
@Injectable({ providedIn: 'root' })
export class UtilitiesProvider {
  readonly #linkOpener = inject(LinkOpener);
  readonly #logProvider = inject(LogProvider);
  readonly #stateProvider = inject(StateProvider);
  readonly #versionCheck = inject(VersionCheck);
  readonly #currencyPipe = new CurrencyPipe(LOCALE);

  /** For a dialog on another store, which provides an instance of its own. */
  currency?: Currency;

  readonly wordWrap = wordWrap;
  readonly CSVToArray = parseCsv;
  readonly CSV2JSON = csvToJson;
  readonly dataURLToBlob = dataURLToBlob;

  formatCurrency(amount: number | null | undefined, withSymbol = false, currency?: Currency): string {
    // Rounded as the amount due is, or 3 × 1.115 would be shown as 3.34 and charged as 3.35.
    const value = roundTo(Number(amount), 2);
    return withSymbol
      ? this.#inStoreCurrency(value, TWO_DECIMALS, currency)
      : formatNumber(value, LOCALE, TWO_DECIMALS);
  }

  /** With the currency's own decimals: none for the yen, and three for the Kuwaiti dinar. */
  formatInCurrency(amount: number, currency?: Currency): string {
    const digits = getNumberOfCurrencyDigits(this.#currencyOf(currency).CurrencyCode ?? 'USD');
    return this.#inStoreCurrency(roundTo(amount, digits), `1.${digits}-${digits}`, currency);
  }

  /** 5 gives "05%". */
  formatPercent(percentage: number): string {
    return formatPercent(percentage / 100, LOCALE, '2.0-0');
  }

  getCurrencySymbol(): string {
    return this.#inStoreCurrency(1, '1.0-0').replace('1', '');
  }

  getWeekDays(): WeekDay[] {
    return weekDaysFrom(this.#stateProvider.Store?.FirstDayOfWeek ?? 0);
  }

  getWeekStart(date: Dayjs | Date | string): Dayjs {
    return startOfWeek(date, this.#stateProvider.Store?.FirstDayOfWeek ?? 1);
  }

  leftAlignRightAlign(
    left: string | null | undefined,
    right: string | null | undefined,
    width: number,
    { truncate = false } = {},
  ): string {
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
    if (!file.type.startsWith('image')) return EMPTY;
    this.#logProvider.log('An image has been loaded');

    const image = modelFactory.createImage();
    image.Name = file.name;
    return defer(() => shrinkImage(file, maxSide)).pipe(
      switchMap((imageData) => {
        image.ImageData = imageData;
        return image.save(true, perStore ? '' : '?noStoreId=true');
      }),
      filter((saved) => !!saved),
      map((saved) => {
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

  #currencyOf(currency: Currency | undefined): Currency {
    return currency ?? this.currency ?? this.#stateProvider.Store ?? {};
  }

  #inStoreCurrency(amount: number, digits: string, currency?: Currency): string {
    const { CurrencyCode, CurrencyDisplay } = this.#currencyOf(currency);
    return this.#currencyPipe.transform(amount, CurrencyCode ?? undefined, CurrencyDisplay ?? 'symbol', digits) ?? '';
  }
}
