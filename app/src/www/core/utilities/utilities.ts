import type { TemplateTypeDefinition } from '../configuration/configuration';
import type { ConfigurationProvider } from '../configuration/configuration-provider';
import * as addresses from './addresses';
import { getBarcodes } from './barcodes';
import { addExtraFieldTags, ExtraFieldTarget, pinnableFields, type TargetedField } from './field-lists';
import { NEWLINE } from './fixed-width';
import * as guid from './guid';
import * as json from './json';
import { getMessageLength } from './message-length';
import type { NameValue } from './name-value';
import * as numbers from './numbers';
import { fromUtcDayAnchor } from './stored-days';
import { getTransactionListTaxes, getTransactionTaxes } from './tax-sums';
import { getThemeColor } from './theme-colors';
import * as times from './times';

/** The helpers that every part of the interface uses, under one name. */
export class Utilities {
  static readonly NEWLINE = NEWLINE;
  /** Input patterns: the whole input must match. */
  static readonly numbersOnlyRegX = '^[0-9]*$';
  static readonly currencyOnlyRegX = '[0-9]+(\\.[0-9][0-9]?)?';
  static readonly emailOnlyRegx =
    /^(([^<>()[\]\\.,;:\s@"]+(\.[^<>()[\]\\.,;:\s@"]+)*)|(".+"))@((\[\d{1,3}(\.\d{1,3}){3}])|(([a-zA-Z\d-]+\.)+[a-zA-Z]{2,}))$/;

  static ContactFields: NameValue[] = [];
  static TransactionFields: NameValue[] = [];

  static readonly subdomain = addresses.subdomain;
  static getDomain = addresses.getDomain;
  static getHost = addresses.getHost;
  static getServerUrl = addresses.getServerUrl;
  static getBaseUrl = addresses.getBaseUrl;

  static readonly guidByteOrder = guid.guidByteOrder;
  static readonly shortGuidRegX = guid.shortGuidRegX;
  static shortenGuid = guid.shortenGuid;
  static expandShortGuid = guid.expandShortGuid;
  static normalizeGuidParam = guid.normalizeGuidParam;
  static createRandomId = guid.createRandomId;

  static stringify = json.stringify;
  static parseJson = json.parseJson;
  static getObjectCopy = json.getObjectCopy;
  static isJson = json.isJson;

  static roundTo = numbers.roundTo;
  static roundCurrency = numbers.roundCurrency;
  static customRound = numbers.customRound;
  static isNumber = numbers.isNumber;

  static getTimeFromMins = times.getTimeFromMins;
  static militaryToRegular = times.militaryToRegular;
  static getMonthNames = times.getMonthNames;
  static getLastDayOfWeek = times.getLastDayOfWeek;
  static fromUtcDayAnchor = fromUtcDayAnchor;
  static getDelay = times.getDelay;
  static hasDelay = times.hasDelay;

  static addExtraFieldTags = addExtraFieldTags;
  static getTransactionTaxes = getTransactionTaxes;
  static getTransactionListTaxes = getTransactionListTaxes;
  static getBarcodes = getBarcodes;
  static getThemeColor = getThemeColor;
  static getMessageLength = getMessageLength;

  static initContactFields(): void {
    Utilities.ContactFields = pinnableFields(ExtraFieldTarget.Customer);
  }

  static initTransactionFields(): void {
    Utilities.TransactionFields = pinnableFields(ExtraFieldTarget.Transaction);
  }

  static initFields(company: { ExtraFields?: readonly TargetedField[] } | null | undefined): void {
    Utilities.ContactFields = pinnableFields(ExtraFieldTarget.Customer, company?.ExtraFields);
    Utilities.TransactionFields = pinnableFields(ExtraFieldTarget.Transaction, company?.ExtraFields);
  }

  static getTemplates(configuration: ConfigurationProvider, keys: readonly number[]): TemplateTypeDefinition[] {
    return Object.values(configuration.instant('SETTINGS.TEMPLATES.TYPES') ?? {}).filter((type) =>
      keys.includes(type.KEY),
    );
  }

  /** The key field of a controller's rows: "Categories" gives `CategoryId`. */
  static getKeyName(controller: string): string {
    if (controller.endsWith('xes')) return `${controller.slice(0, -2)}Id`;
    return controller.endsWith('ies') ? `${controller.slice(0, -3)}yId` : `${controller.slice(0, -1)}Id`;
  }

  static capitalize(text: string | null | undefined): string {
    // Georgian has capitals only for a text that is all in capitals.
    return (text ?? '').replace(/(?<=^| )[^\s\p{Script=Georgian}]/gu, (letter) => letter.toUpperCase());
  }

  static replaceAllCsv(text: string | null | undefined): string {
    return (text ?? '').replaceAll(',', ' - ').replace(/\r\n|\n|\r/g, ' -- ');
  }

  static decodeBase64(text: string | null | undefined): string {
    return new TextDecoder().decode(Uint8Array.from(atob(text ?? ''), (character) => character.charCodeAt(0)));
  }

  /** A new list with the element and its neighbour swapped; an empty list when it cannot move that way. */
  static move<T>(list: readonly T[], element: T, direction: number, allowFirst = true): T[] {
    const from = list.indexOf(element);
    const to = from + Math.sign(direction);
    if (Math.min(from, to) < (allowFirst ? 0 : 1) || to >= list.length) return [];
    return list.with(from, list[to]).with(to, element);
  }

  static isSafe(template: string | null | undefined): boolean {
    if (!/<[^>]*script/i.test(template ?? '')) return true;
    alert(
      'Cannot save template becuase you are using script tag for security purposes. Create a support ticket if you need further help.',
    );
    return false;
  }
}
