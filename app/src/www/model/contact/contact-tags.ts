/*
 * Builds the table of tags that texts about a contact can use. Simple fields are read at once,
 * while money, dates and links are functions that do their work when called. The signed-in company
 * and store are read once, as the table is built. Nothing is escaped here.
 */
import { ExtraFieldTarget } from '@core/utilities/field-lists';
import { Utilities } from '@core/utilities/utilities';
import type { ModelServices } from '../model-services';
import { currentDateTags, extraFieldTags, formatDate } from '../tags/common-tags';
import { type FillOptions, KEEP_TAG, type Tags } from '../tags/fill-tags';
import type { Contact } from './contact';
import { TAGGED_TEXTS } from './detail-fields';

export interface ContactTagOptions extends FillOptions {
  newPoints?: number;
  /**
   * Rounded for its tag, so 1.005 is written as 1.01. It does not go through `money` and so
   * carries no currency sign, whatever `autoAddCurrency` says.
   */
  newCredit?: number;
  /** Money tags carry the currency sign. */
  autoAddCurrency?: boolean;
  creditReason?: string;
  pointsReason?: string;
}

/**
 * Missing counts and points are written as 0. A verification code or queue number that is not set
 * gives `KEEP_TAG` instead, which leaves the tag standing in the text.
 */
export function contactTags(contact: Contact, services: ModelServices, options: ContactTagOptions): Tags {
  const { Company: company, Store: store } = services.stateProvider;
  const money = (amount: number) => () =>
    services.utilitiesProvider.formatCurrency(amount, options.autoAddCurrency ?? false);

  // Order matters: a later key replaces an earlier one of the same name, so the entries below win
  // over `TAGGED_TEXTS`, and the extra fields at the end win over everything before them.
  return {
    ...Object.fromEntries(TAGGED_TEXTS.map((field) => [field, contact[field]])),
    GroupDisplayName: contact.GroupDisplayName,
    DateContactAdded: () => formatDate(contact.InsertDateTime, 'date'),
    TimeContactAdded: () => formatDate(contact.InsertDateTime, 'time'),
    Phone: contact.getPhoneNumber(),
    // Undefined when no store is signed in.
    InsertedBy: () => store?.getDisplayNameByUserId(contact.InsertedByUserId),
    TransactionsCount: contact.TransactionsCount ?? 0,
    TotalIncludingTax: money(contact.TotalIncludingTax),
    OutstandingBalance: money(contact.OutstandingBalance),
    UnpaidCount: contact.UnpaidCount ?? 0,
    UncollectedItems: contact.UncollectedItems ?? 0,
    TotalPoints: contact.TotalPoints ?? 0,
    InStoreCredits: money(contact.InStoreCredits),
    NewPointsEarned: options.newPoints ?? 0,
    NewInStoreCredit: Utilities.roundCurrency(options.newCredit),
    NewInStoreCreditReason: options.creditReason,
    NewPointsReason: options.pointsReason,
    ...currentDateTags(),
    VerificationCode: contact.verificationCode || KEEP_TAG,
    QueueNumber: contact.queueNumber || KEEP_TAG,
    SignupPageUrl: () => `${Utilities.getBaseUrl()}/customerapp/signup/${store?.StoreId ?? ''}/${contact.ContactId}`,
    ...extraFieldTags(company?.ExtraFields, ExtraFieldTarget.Customer, contact.ExtraDataArray),
  };
}
