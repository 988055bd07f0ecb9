/*
 * Builds the views of a store, its company, its payment methods and its page templates that may
 * leave the company. Each record is read through the caller's context and cut down to a fixed list
 * of names, so a field newly added to a record stays inside until someone lists it. The store's
 * view also gathers the lists that its documents refer to. Nothing is written here.
 */
import type { CompanyContext, StoreContext } from '../frame/context';
import { categories, extraFields, paymentMethods, taxes } from '../settings/settings-records';
import { type Fields, pick } from '../storage/fields';
import { companyOf, stores, users } from '../stores/store-records';

// What people outside the company may know of it. A field that is not listed here is not sent.

const STORE = [
  'StoreId',
  'CompanyId',
  'Name',
  'HeadingLogoUrl',
  'TransactionsPrefix',
  'Culture',
  'TimeZoneId',
  'CurrencyCode',
  'CurrencyDisplay',
  'TransactionPageTemplateId',
  'TransactionPaymentPageTemplateId',
  'TransactionPaymentReceiptPageTemplateId',
  'InvoicePageTemplateId',
  'InvoicePaymentPageTemplateId',
  'InvoicePaymentReceiptPageTemplateId',
];
const PAYMENT_METHOD = ['PaymentMethodId', 'Name', 'StoreId', 'EcommerceRegisterId', 'StripeUserId'];
const TAX = ['TaxId', 'Name', 'Rate', 'IsInclusive'];
const CATEGORY = ['CategoryId', 'Name', 'Prefix', 'SeparateSequence'];
const EXTRA_FIELD = ['ExtraFieldId', 'Name', 'Type', 'Target', 'DefaultValue'];
const PAGE_TEMPLATE = [
  'PageTemplateId',
  'Template',
  'Attributes',
  'Categories',
  'ConfigJson',
  'Price',
  'Customer',
  'Booking',
  'AutoAddCurrency',
];

/** Whom and what the records that go with a store refer to. */
export interface Named {
  /**
   * May hold repeats and empty entries, as `staffNamedBy` returns them; a user who is not found is
   * left out.
   */
  userIds?: unknown[];
  /** The taxes and categories of these stores come along too. */
  storeIds?: string[];
}

export function publicStore(context: StoreContext, { userIds = [], storeIds = [] }: Named = {}): Fields {
  // The context's own store comes first and each store counts once: for store A with `[B, A, B]`
  // the scopes are A and B. Only taxes and categories are read per scope; payment methods come
  // from the context's store alone.
  const scopes = [...new Set([context.storeId, ...storeIds])].map((storeId) => ({ ...context, storeId }));
  return {
    ...pick(stores.find(context, context.storeId) ?? {}, STORE),
    PaymentMethods: paymentMethods.list(context).map(publicPaymentMethod),
    Taxes: scopes.flatMap((scope) => taxes.list(scope)).map((tax) => pick(tax, TAX)),
    Categories: scopes.flatMap((scope) => categories.list(scope)).map((category) => pick(category, CATEGORY)),
    StoreUsers: [...new Set(userIds)]
      .flatMap((userId) => users.find(context, userId) ?? [])
      .map(({ UserId, DisplayName }) => ({ UserId, User: { UserId, DisplayName } })),
  };
}

/** The prefix is a part of the store's order numbers. */
export function publicStoreNames(context: CompanyContext, storeIds: string[]): Fields[] {
  // The result follows the order of the store list, not that of `storeIds`, and an unknown id
  // simply yields no entry.
  return stores
    .list(context)
    .filter(({ StoreId }) => storeIds.includes(StoreId))
    .map((store) => pick(store, ['StoreId', 'Name', 'TransactionsPrefix']));
}

/**
 * Gives the definitions of the extra fields, not the values that a customer or an order holds in
 * them.
 */
export function publicCompany(context: CompanyContext): Fields {
  return {
    ...pick(companyOf(context), ['CompanyId', 'Name']),
    ExtraFields: extraFields.list(context).map((field) => pick(field, EXTRA_FIELD)),
  };
}

export function publicPaymentMethod(method: Fields): Fields {
  return pick(method, PAYMENT_METHOD);
}

export function publicPageTemplate(template: Fields): Fields {
  return pick(template, PAGE_TEMPLATE);
}
