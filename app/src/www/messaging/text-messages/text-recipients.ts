/*
 * Works out which phone number a text message goes to, and the wording for when there is none.
 * Each `Lookup` returned here holds a number, a refusal to show, or neither when these rules do
 * not decide the matter.
 */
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
  // Applies only to a customer who has numbers; one without any still gets the refusal from
  // `textablePhone`, whatever the categories are.
  if (Customer.PhonesList?.length && !coversAnyLine(template.TextMessageCategories, transaction)) return {};
  return textablePhone(Customer);
}

/**
 * For a message without a transaction, so types that depend on one, such as `PickupBy`, give an
 * empty result. A missing type counts as the default.
 */
export function contactPhone(contact: Contact | null | undefined, template: TextMessageTemplate): Lookup {
  const type = template.RecipientType ?? RecipientType.Default;
  if (type === RecipientType.Custom) return { recipient: template.Recipient };
  if (type !== RecipientType.Default) return {};
  return contact ? textablePhone(contact) : { refusal: 'No customer selected. Cannot send text message.' };
}

/** The networks of North America (country code 1) carry no sender ID. */
export function usesSenderId(countryCode: string | undefined): boolean {
  // Compared as a number, so '1' and '01' both give false. A missing code becomes NaN, which
  // differs from 1, and gives true.
  return Number(countryCode) !== 1;
}

/**
 * Tells apart a customer with no numbers at all from one whose numbers include none to text, so
 * that the user knows what to correct.
 */
function textablePhone({ PhonesList, textedNumber: recipient }: Contact): Lookup {
  if (!PhonesList?.length) return { refusal: 'Customer has no phone number. Cannot send text message.' };
  return recipient ? { recipient } : { refusal: 'Customer does not have a valid phone. Cannot send a text message.' };
}
