/*
 * Declares the collections behind the settings, which the record routes, the usage checks and the
 * store load work on. Each one gives the controller name that appears in the path, the property
 * that holds the GUID, and who owns a record. `twins` are parsed copies that callers send next to
 * the JSON text; they are dropped on saving, so that the text remains the one source. The type
 * argument names the fields that other code reads, while records may carry more.
 */
import type { PaymentMethod } from '@model/payment-method/payment-method';
import { Collection } from '../storage/records';

/**
 * A shareable record belongs to its store unless it carries a `CompanyId`; with one, the company's
 * other stores load it too.
 */
export const taxes = new Collection<{ TaxId: string; Name: string; Rate: number; IsInclusive: boolean }>({
  controller: 'Taxes',
  key: 'TaxId',
  owner: 'shareable',
});

/**
 * With `SeparateSequence`, a category numbers its orders apart and can't be deleted until these
 * are paid and handed over.
 */
export const categories = new Collection<{ CategoryId: string; Name: string; SeparateSequence?: boolean }>({
  controller: 'Categories',
  key: 'CategoryId',
  owner: 'shareable',
});

export const attributes = new Collection<{ AttributeId: string }>({
  controller: 'Attributes',
  key: 'AttributeId',
  owner: 'shareable',
});

/**
 * `PriceBookItems` is the parsed form of the text in `Items`: the first is dropped and the second
 * is kept as it came.
 */
export const priceBooks = new Collection<{ PriceBookId: string }>({
  controller: 'PriceBooks',
  key: 'PriceBookId',
  owner: 'shareable',
  twins: ['PriceBookItems'],
});

export const layouts = new Collection<{ LayoutId: string }>({
  controller: 'Layouts',
  key: 'LayoutId',
  owner: 'store',
  twins: ['ItemsCollection'],
});

/**
 * A register refers to other settings by id inside JSON text, for example in `ExtraFields`.
 * Deleting an extra field therefore has to rewrite that text.
 */
export const registers = new Collection<{ RegisterId: string }>({
  controller: 'Registers',
  key: 'RegisterId',
  owner: 'store',
  twins: [
    'QuickActionSettings',
    'OutsourcingSettings',
    'DefaultCustomer',
    'RegisterDueDateTimeDelay',
    'RegisterPickupDateTimeDelay',
    'RegisterDeliveryDateTimeDelay',
    'RegisterActions',
    'RegisterPaymentMethods',
    'RegisterLayouts',
    'RegisterExtraFields',
    'RegisterAddOns',
    'RegisterDiscounturchargeLabels',
    'RegisterProcessLabels',
  ],
  defaults: { DueDateSummaryPopupTimeoutSecs: 0 },
});

/**
 * `EcommerceRegisterId` is null for a method that isn't used online. `setForEcommerce` moves the
 * mark, so that one method in the store has it.
 */
export const paymentMethods = new Collection<Pick<PaymentMethod, 'PaymentMethodId' | 'Name' | 'StoreId' | 'UsedFor'>>({
  controller: 'PaymentMethods',
  key: 'PaymentMethodId',
  owner: 'store',
  twins: ['LoyaltyContactTypesList', 'BreakupArray', 'ProcessorSettings', 'AutoAddItemSettings'],
  defaults: { EcommerceRegisterId: null },
});

/**
 * A label that a transaction uses can't be deleted.
 */
export const surchargeDiscountLabels = new Collection<{
  SurchargeDiscountLabelId: string;
  Name: string;
  Percentage: number;
}>({
  controller: 'SurchargeDiscountLabels',
  key: 'SurchargeDiscountLabelId',
  owner: 'shareable',
  twins: ['RulesObj', 'surchargeDiscountType'],
});

export const processLabels = new Collection<{ ProcessLabelId: string }>({
  controller: 'ProcessLabels',
  key: 'ProcessLabelId',
  owner: 'store',
});

export const notes = new Collection({ controller: 'Notes', key: 'NoteId', owner: 'store' });

/**
 * An action stays as long as a register uses it, which is checked before a deletion.
 */
export const actions = new Collection<{ ActionId: string }>({
  controller: 'Actions',
  key: 'ActionId',
  owner: 'store',
  twins: ['ActionExtraData'],
});

/**
 * `ExtraData` is a twin here and is dropped, whereas contacts and sales store their extra values
 * under that very name. Don't copy this list to them.
 */
export const printTemplates = new Collection<{ PrintTemplateId: string }>({
  controller: 'PrintTemplates',
  key: 'PrintTemplateId',
  owner: 'store',
  twins: ['PrintLines', 'PrintAttributes', 'PrintCategories', 'ExtraData'],
});

export const emailTemplates = new Collection<{ EmailTemplateId: string }>({
  controller: 'EmailTemplates',
  key: 'EmailTemplateId',
  owner: 'store',
  twins: ['EmailAttributes', 'EmailCategories', 'Config', 'AttachmentOptions'],
});

export const textMessageTemplates = new Collection<{ TextMessageTemplateId: string }>({
  controller: 'TextMessageTemplates',
  key: 'TextMessageTemplateId',
  owner: 'store',
  twins: ['TextMessageAttributes', 'TextMessageCategories'],
});

export const pageTemplates = new Collection<{ PageTemplateId: string }>({
  controller: 'PageTemplates',
  key: 'PageTemplateId',
  owner: 'store',
  twins: ['PageAttributes', 'PageCategories', 'Config'],
});

export const httpRequestTemplates = new Collection({
  controller: 'HttpRequestTemplates',
  key: 'HttpRequestTemplateId',
  owner: 'store',
  twins: ['HttpRequestHeaders', 'HttpRequestAttributes', 'HttpRequestCategories'],
});

/**
 * Owned by the company, so a field's name holds for its stores alike, and a rename has to reach
 * contacts and sales across the company. It isn't in `STORE_SETTINGS`, so the store load doesn't
 * send it from that list.
 */
export const extraFields = new Collection<{ ExtraFieldId: string }>({
  controller: 'ExtraFields',
  key: 'ExtraFieldId',
  owner: 'company',
  twins: ['options'],
});

/** The lists that the store load sends, each under its controller's name. */
export const STORE_SETTINGS: Collection[] = [
  taxes,
  categories,
  attributes,
  priceBooks,
  layouts,
  registers,
  paymentMethods,
  surchargeDiscountLabels,
  processLabels,
  notes,
  actions,
  printTemplates,
  emailTemplates,
  textMessageTemplates,
  pageTemplates,
  httpRequestTemplates,
];
