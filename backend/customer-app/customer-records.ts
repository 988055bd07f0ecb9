import { PROFILE_PARTS } from '@model/contact/detail-fields';
import { ActionType } from '@model/templates/action-type';
import { z } from 'zod';
import { type Contact, findContact } from '../contacts/contacts';
import type { CompanyContext, StoreContext } from '../frame/context';
import {
  publicCompany,
  publicPageTemplate,
  publicPaymentMethod,
  publicStore,
  publicStoreNames,
} from '../public/public-store';
import { publicTransaction } from '../public/public-transaction';
import { taggedCustomer, tagsIn } from '../public/tagged-fields';
import {
  actions,
  attributes,
  emailTemplates,
  pageTemplates,
  paymentMethods,
  textMessageTemplates,
} from '../settings/settings-records';
import { type Fields, parseList, pick } from '../storage/fields';
import { companyOf, stores } from '../stores/store-records';
import type { StoredTransaction } from '../transactions/transaction-schema';
import { allBookingSettings, appSettingsOf } from './booking-settings';

// What the customer app gets on top of the public forms. A field that is not listed here is not sent.

const STORE = [
  'FirstDayOfWeek',
  'CountryCode',
  'ProductionPerHour',
  'AppointmentSettingsJson',
  'PickupDeliverySettingsJson',
];
const ACTION = ['ActionId', 'Name', 'Type', 'TriggerAction', 'RecipientId', 'Confirmation', 'ExtraData'];
const MESSAGE = [
  'EmailTemplateId',
  'TextMessageTemplateId',
  'Name',
  'Type',
  'Template',
  'Subject',
  'RecipientType',
  'Recipient',
  'Sender',
  'ReplyToEmail',
  'ReplyToName',
  'Attributes',
  'Categories',
  'ConfigJson',
  'Price',
  'Booking',
  'Customer',
  'AutoAddCurrency',
  'AttachmentTemplateId',
  'AttachmentFileName',
  'AttachmentOptionsJson',
];
const TRIPS = ['Pickup', 'Delivery'].flatMap((side) => ['Address', 'By', 'Duration'].map((field) => side + field));

const CONTACT = [
  'ContactId',
  'Id',
  'ContactType',
  'TotalPoints',
  'InStoreCredits',
  'PaymentTokens',
  ...PROFILE_PARTS.flat(),
];

/** The mails and texts that the customer's browser sends after a sign-up or a booking. */
export function listedMessages(shop: StoreContext) {
  const ids = [appSettingsOf(shop), ...allBookingSettings(shop)].flatMap(({ Actions }) => Actions);
  const listed = [...new Set(ids)].flatMap((id) => actions.find(shop, id) ?? []);
  const ofType = (type: ActionType) => listed.filter((action) => action['Type'] === type);
  const [mailing, texting] = [ofType(ActionType.EMAIL), ofType(ActionType.TEXTMESSAGE)];
  const emails = mailing.flatMap((action) => emailTemplates.find(shop, action['RecipientId']) ?? []);
  return {
    actions: [...mailing, ...texting],
    emails,
    texts: texting.flatMap((action) => textMessageTemplates.find(shop, action['RecipientId']) ?? []),
    attachments: emails.flatMap((email) => pageTemplates.find(shop, email['AttachmentTemplateId']) ?? []),
  };
}

/** The client sends no text while it believes the balance to be used up. The figure itself is the company's affair. */
export function publicTextBalance(context: CompanyContext): number {
  return Math.min(1, companyOf(context).PrePaidTextMessageBalance);
}

/** @param userIds the staff whom the page may name */
export function storeAndCompany(shop: StoreContext, userIds: unknown[] = []) {
  const { actions, emails, texts, attachments } = listedMessages(shop);
  const storeIds = stores.list(shop).map(({ StoreId }) => StoreId);
  const Store: Fields = {
    ...publicStore(shop, { userIds }),
    ...pick(stores.find(shop, shop.storeId) ?? {}, STORE),
    PaymentMethods: customerPaymentMethods(shop),
    Attributes: publicAttributes(shop),
    Actions: actions.map((action) => pick(action, ACTION)),
    EmailTemplates: emails.map((template) => pick(template, MESSAGE)),
    TextMessageTemplates: texts.map((template) => pick(template, MESSAGE)),
    PageTemplates: attachments.map((page) => ({ ...publicPageTemplate(page), ...pick(page, ['Header', 'Footer']) })),
  };
  const Company = {
    ...publicCompany(shop),
    ...pick(companyOf(shop), ['CustomerAppSettingsJson']),
    PrePaidTextMessageBalance: publicTextBalance(shop),
    Stores: publicStoreNames(shop, storeIds),
  };
  return { Store, Company };
}

/** With the key of their processor, by which the client knows where to look for stored cards. */
export function customerPaymentMethods(shop: StoreContext): Fields[] {
  return paymentMethods.list(shop).map((method) => {
    const [processor] = parseList(`[${String(method['Processor'])}]`, z.object({ Key: z.string() }));
    return { ...publicPaymentMethod(method), Processor: processor ? JSON.stringify(processor) : null };
  });
}

export function publicAttributes(shop: StoreContext): Fields[] {
  return attributes.list(shop).map((attribute) => pick(attribute, ['AttributeId', 'Name']));
}

export function ownContact(contact: Contact): Fields {
  return pick(contact, CONTACT);
}

/** A transaction of the customer, or of a member of the group that the customer is: then only with that name. */
export function ownTransaction(context: CompanyContext, sale: StoredTransaction, reader: Contact): Fields {
  const Customer =
    sale.CustomerId === reader.ContactId
      ? ownContact(reader)
      : pick(findContact(context, sale.CustomerId) ?? {}, ['DisplayName']);
  return { ...publicTransaction(context, sale), ...pick(sale, TRIPS), Customer };
}

/** A booking as it was just stored, with what the messages that the customer's browser now sends tell of the customer. */
export function placedBooking(shop: StoreContext, booking: StoredTransaction, customer: Contact): Fields {
  const { emails, texts, attachments } = listedMessages(shop);
  const Customer = {
    ...taggedCustomer(shop, customer, tagsIn([...emails, ...texts, ...attachments])),
    ...ownContact(customer),
  };
  return { ...ownTransaction(shop, booking, customer), Customer };
}
