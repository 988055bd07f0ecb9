import { internationalNumber } from '@core/utilities/international-number';
import { mailAddresses } from '@core/utilities/mail-addresses';
import { Refusal } from '../frame/errors';
import { creditsFor, queuedTextMessages } from '../messaging/outbox';
import { type Fields, parseList, pick } from '../storage/fields';
import { stores } from '../stores/store-records';
import { findTransaction } from '../transactions/transactions';
import { type CustomerCall, customerAt, phone } from './customer-accounts';
import { listedMessages } from './customer-records';

const CONTENT = [
  'Recipient',
  'Subject',
  'Copy',
  'DateToSend',
  'AttachmentFileName',
  'AttachmentCopy',
  'AttachmentHeader',
  'AttachmentFooter',
  'AttachmentOptions',
];

const SENDER = { emails: ['ReplyToEmail', 'ReplyToName'], texts: ['Sender'] };

/** The credits that customers' texts may take in 24 hours. Accounts cost nothing, so the store has a limit too. */
const DAILY_CREDITS = { customer: 12, store: 100 };
const DAY_MS = 86_400_000;

const textOf = (value: unknown) => (typeof value === 'string' ? value.trim().toLowerCase() : '');
const addressesIn = (fields: unknown[]) => fields.map(textOf).flatMap(mailAddresses);
const isAmong = (allowed: string[], sent: string[]) => !!sent.length && sent.every((one) => allowed.includes(one));
const digitsOf = (value: unknown) => textOf(value).replace(/\D/g, '');
const dialled = (number: string, countryCode: string) => digitsOf(internationalNumber(number, countryCode));

/**
 * A customer writes only to themselves, or to the fixed recipient of a template that the settings list, and
 * always in the name of such a template's sender.
 */
export function customersMessage(call: CustomerCall, channel: 'emails' | 'texts', sent: Fields): Fields {
  const { shop, customer } = customerAt(call);
  const templates = listedMessages(shop)[channel];
  const fixed = templates.map((template) => template['Recipient']);
  const countryCode = digitsOf(stores.find(shop, shop.storeId)?.['CountryCode']);
  const numbers = [...parseList(customer['Phones'], phone).map((entry) => entry.Number), ...fixed].filter(digitsOf);
  const isAllowed =
    channel === 'emails'
      ? isAmong(addressesIn([customer['Email'], ...fixed]), addressesIn([sent['Recipient']]))
      : numbers.some((number) => dialled(textOf(number), countryCode) === digitsOf(sent['Recipient']));
  if (!isAllowed || !templates.length) throw new Refusal('You cannot send a message to this recipient.');

  const about = findTransaction(shop, textOf(sent['TransactionId']));
  const TransactionId = about?.CustomerId === customer.ContactId ? about.TransactionId : null;
  const sender = SENDER[channel];
  const template = templates.find((listed) => sender.every((field) => listed[field] === sent[field])) ?? templates[0];
  return { ...pick(sent, CONTENT), ...pick(template, sender), ContactId: customer.ContactId, TransactionId };
}

/** The text, marked with what it takes of the customers' allowance. Refuses one that goes beyond it. */
export function withinAllowance(call: CustomerCall, text: Fields & { Copy: string }): Fields & { Copy: string } {
  const { shop, customer } = customerAt(call);
  const CustomerCredits = creditsFor(shop, text.Copy);
  const since = Date.parse(shop.now) - DAY_MS;
  const recent = queuedTextMessages.list(shop).filter((sent) => Date.parse(String(sent['DateTimeAdded'])) > since);
  const own = recent.filter((sent) => sent['ContactId'] === customer.ContactId);
  const spent = (texts: Fields[]) => texts.reduce((sum, sent) => sum + Number(sent['CustomerCredits'] ?? 0), 0);
  if (spent(own) + CustomerCredits > DAILY_CREDITS.customer || spent(recent) + CustomerCredits > DAILY_CREDITS.store) {
    throw new Refusal('No more text messages can be sent today.');
  }
  return { ...text, CustomerCredits };
}
