/*
 * Builds the lists of what can be pinned on a contact or transaction view and of the tags that a
 * template can use. Both turn extra fields into `NameValue` entries and name them through
 * `tagName`, so a pinned field and a template tag agree on the spelling. They choose differently:
 * pinning asks for the exact target, while tags depend on the type of the template. Each call
 * builds a new list, and no state is kept.
 */
import { TemplateType } from '../configuration/template-type';
import { ExtraFieldTarget, type TargetedField } from './extra-field-target';
import { NameValue } from './name-value';

export { ExtraFieldTarget, type TargetedField };

/**
 * A property name here becomes the `Key` of an entry and its text the `Name`. The order of the
 * lines is the order of the result.
 */
const CONTACT_LABELS = {
  Title: 'Title',
  FirstName: 'First name',
  MiddleName: 'Middle name',
  LastName: 'Last name',
  DisplayName: 'Display name',
  Phones: 'Phones',
  Website: 'Website',
  Email: 'Email',
  Notes: 'Notes',
  Street: 'Street',
  CitySuburb: 'City / Suburb',
  State: 'State',
  ZipPostCode: 'Zip / PostCode',
  Country: 'Country',
  GroupDisplayName: 'Group display name',
  TotalPoints: 'Total points',
  OutstandingBalance: 'Outstanding balance',
  TotalIncludingTax: 'Transactions',
  TransactionsCount: 'Transactions count',
  UncollectedItems: 'Uncollected items',
  UnpaidCount: 'Unpaid count',
  SearchableId: 'Searchable Id',
};

/**
 * `Notes` and `GroupDisplayName` are keys of contacts too, so a key tells a field apart only
 * together with its target.
 */
const TRANSACTION_LABELS = {
  InsertedBy: 'Inserted by',
  TransactionIds: 'Transaction Id',
  GroupDisplayName: 'Group display name',
  Notes: 'Notes',
  OutsourcedStoreId: 'Outsourced Store',
};

/**
 * These get the customer's extra fields alone. `TemplateType.Transaction` is not among them
 * because it takes those of both targets.
 */
const CUSTOMER_TEMPLATES = [TemplateType.Customer, TemplateType.CustomerTransactionsList, TemplateType.BulkInvoice];

/** The fields that a company can pin on the contact or the transaction view: the built-in ones, then its own. */
export function pinnableFields(target: ExtraFieldTarget, extraFields: readonly TargetedField[] = []): NameValue[] {
  const labels = target === ExtraFieldTarget.Customer ? CONTACT_LABELS : TRANSACTION_LABELS;
  // An extra field without a `Target` matches neither view and is left out. One named "Pet" has
  // "Ext-Pet" as both its name and its key.
  return [
    ...Object.entries(labels).map(([Key, Name]) => new NameValue({ Name, Key })),
    ...extraFields
      .filter((field) => field.Target === target)
      .map((field) => new NameValue({ Name: tagName(field), Key: tagName(field) })),
  ];
}

/** The extra-field tags that a template of the given type can use. */
export function addExtraFieldTags(
  templateType: TemplateType,
  extraFields: readonly TargetedField[] | null | undefined,
): NameValue<string>[] {
  const isOffered = (field: TargetedField) =>
    templateType === TemplateType.Transaction ||
    (CUSTOMER_TEMPLATES.includes(templateType) && field.Target === ExtraFieldTarget.Customer);
  // Without extra fields the list is empty. "Pet" gives the name "Ext-Pet" and the value
  // "{Ext-Pet}", braces included.
  return (extraFields ?? [])
    .filter(isOffered)
    .map((field) => new NameValue({ Name: tagName(field), Value: `{${tagName(field)}}` }));
}

/** What templates and pinned fields call an extra field. */
export function tagName(field: TargetedField): string {
  // The prefix keeps an extra field named "Notes" apart from the built-in key `Notes`.
  return `Ext-${field.Name}`;
}
