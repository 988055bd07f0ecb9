import { Refusal } from '../frame/errors';
import { type Fields, parseList, pick } from '../storage/fields';
import { stores } from '../stores/store-records';
import { findTransaction } from '../transactions/transactions';
import { type CustomerCall, customerAt, phone } from './customer-accounts';
import { listedMessages } from './customer-records';

const CONTENT = [
  ...['Recipient', 'Subject', 'Copy', 'DateToSend', 'Sender', 'ReplyToEmail', 'ReplyToName'],
  ...['AttachmentFileName', 'AttachmentCopy', 'AttachmentHeader', 'AttachmentFooter', 'AttachmentOptions'],
];

const textOf = (value: unknown) => (typeof value === 'string' ? value.trim().toLowerCase() : '');
const digitsOf = (value: unknown) => textOf(value).replace(/\D/g, '');

/** A customer writes only to themselves, or to the fixed recipient of a template that the settings list. */
export function customersMessage(call: CustomerCall, channel: 'emails' | 'texts', sent: Fields): Fields {
  const { shop, customer } = customerAt(call);
  const fixed = listedMessages(shop)[channel].map((template) => template['Recipient']);
  const countryCode = digitsOf(stores.find(shop, shop.storeId)?.['CountryCode']);
  const numbers = [...parseList(customer['Phones'], phone).map((entry) => entry.Number), ...fixed].map(digitsOf);
  const isAllowed =
    channel === 'emails'
      ? [customer['Email'], ...fixed].map(textOf).filter(Boolean).includes(textOf(sent['Recipient']))
      : numbers.some((number) => number && countryCode + number.replace(/^0/, '') === digitsOf(sent['Recipient']));
  if (!isAllowed) throw new Refusal('You cannot send a message to this recipient.');

  const about = findTransaction(shop, textOf(sent['TransactionId']));
  const TransactionId = about?.CustomerId === customer.ContactId ? about.TransactionId : null;
  return { ...pick(sent, CONTENT), ContactId: customer.ContactId, TransactionId };
}
