/*
 * Turns a contact into the values that customer tags in a mail are filled with. Figures come from
 * the contact itself and from a summary of its transactions, and the style passed in formats money
 * and user names and supplies the base address and extra fields.
 */
import { ExtraFieldTarget } from '@core/utilities/extra-field-target';
import { TAGGED_TEXTS } from '@model/contact/detail-fields';
import { extraFieldTags, formatDate } from '@model/tags/common-tags';
import type { Tags } from '@model/tags/fill-tags';
import { type Contact, findContact } from '../../contacts/contacts';
import type { StoreContext } from '../../frame/context';
import { storeClock } from '../../lists/day-range';
import { type Fields, textOf } from '../../storage/fields';
import { customerSummary } from '../../transactions/customer-summary';
import { listedCustomer } from './listed-invoice';
import type { StoreStyle } from './store-style';

/** No points or credit are being added when an invoice is mailed. */
const NOTHING_NEW = { NewPointsEarned: 0, NewInStoreCredit: '0.00', NewInStoreCreditReason: '', NewPointsReason: '' };

export function customerTags(context: StoreContext, contact: Contact, style: StoreStyle): Tags {
  const customer = listedCustomer(context, contact);
  const summary: Fields = customerSummary(context, contact.ContactId);
  const addedAt = textOf(contact['InsertDateTime']);
  // Moves the stored time onto the store's clock before it is split into date and time, as both
  // could differ elsewhere. A contact without a time skips the conversion.
  const added = addedAt && storeClock(context)(addedAt);
  // Order matters here: the plain texts come first, so a named entry below replaces a text of the
  // same name, and the extra fields at the end replace either. The group is looked up as a contact
  // too.
  return {
    ...Object.fromEntries(TAGGED_TEXTS.map((field) => [field, textOf(contact[field])])),
    GroupDisplayName: textOf(findContact(context, contact['ContactGroupId'])?.DisplayName),
    DateContactAdded: formatDate(added, 'date'),
    TimeContactAdded: formatDate(added, 'time'),
    Phone: customer.getPhoneNumber(),
    InsertedBy: style.userName(contact['InsertedByUserId']),
    TransactionsCount: Number(summary['Count']),
    TotalIncludingTax: style.money(Number(summary['TotalIncludingTax'])),
    OutstandingBalance: style.money(Number(summary['OutstandingBalance'])),
    UnpaidCount: Number(summary['UnpaidCount']),
    UncollectedItems: Number(summary['UncollectedItems']),
    TotalPoints: contact.TotalPoints,
    InStoreCredits: style.money(contact.InStoreCredits),
    ...NOTHING_NEW,
    SignupPageUrl: `${style.baseUrl()}/customerapp/signup/${context.storeId}/${contact.ContactId}`,
    ...extraFieldTags(style.extraFields(), ExtraFieldTarget.Customer, customer.ExtraDataArray),
  };
}
