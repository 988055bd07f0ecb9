import type { Contact } from '@model/contact/contact';
import { RecipientType } from '@model/templates/recipient-type';
import type { TextMessageTemplate } from '@model/templates/text-message-template';
import type { Transaction } from '@model/transaction/transaction';
import type { Channel } from '../recipients/recipient-finder';
import { coversAnyLine, type Lookup } from '../recipients/recipient-rules';

export const TEXT_CHANNEL: Channel = {
  userField: 'Phone',
  userWithout: 'User does not have a phone number. Cannot send text message.',
  unallocated: {
    [RecipientType.AllocatedTo]: 'Transaction not allocated/booked. Cannot send text message.',
    [RecipientType.PickupBy]: 'Pickup not allocated. Cannot send text message.',
    [RecipientType.DeliveryBy]: 'Delivery not allocated. Cannot send text message.',
  },
  prompt: {
    placeholder: 'Phone number',
    pattern: '[0-9]{6,15}',
    request: 'Enter phone number',
    nothingEntered: 'No phone number entered',
  },
};

export function customerPhone(transaction: Transaction, template: TextMessageTemplate): Lookup {
  const { Customer } = transaction;
  if (!Customer) return { refusal: 'Transaction does not have a customer. Cannot send text message.' };
  if (Customer.PhonesList?.length && !coversAnyLine(template.TextMessageCategories, transaction)) return {};
  return textablePhone(Customer);
}

export function contactPhone(contact: Contact | null | undefined, template: TextMessageTemplate): Lookup {
  const type = template.RecipientType ?? RecipientType.Default;
  if (type === RecipientType.Custom) return { recipient: template.Recipient };
  if (type !== RecipientType.Default) return {};
  return contact ? textablePhone(contact) : { refusal: 'No customer selected. Cannot send text message.' };
}

/** The world's calling codes. None begins with another. */
const CALLING_CODE = /^(?:1|7|2[07]|3[0-469]|4[013-9]|5[1-8]|6[0-6]|8[1246]|9[0-58]|\d{3})/;

/** The form that the back-end expects: "0412 345 678" and "+61 412 345 678" in Australia are "+61-412 345 678". */
export function internationalNumber(phone: string, countryCode = ''): string {
  const written = phone.trim();
  const digits = written.replace(/^(?:\+|00)\s*/, '');
  const code = (digits !== written && CALLING_CODE.exec(digits)?.[0]) || '';
  const national = digits.slice(code.length).replace(/^[\s-]*(\(0\)|0)?[\s-]*/, '');
  return `+${code || countryCode}-${national}`;
}

/** The networks of North America (country code 1) carry no sender ID. */
export function usesSenderId(countryCode: string | undefined): boolean {
  return Number(countryCode) !== 1;
}

function textablePhone({ PhonesList }: Contact): Lookup {
  if (!PhonesList?.length) return { refusal: 'Customer has no phone number. Cannot send text message.' };
  const recipient = PhonesList.find((phone) => phone.EnableTextMessage)?.Number;
  return recipient ? { recipient } : { refusal: 'Customer does not have a valid phone. Cannot send a text message.' };
}
