/*
 * Supplies the e-mail side of the recipient search: the user field to read, the texts for refusals
 * and for the prompt, and the check of a customer's address. The shared RecipientFinder gets both
 * through `getRecipient` of EmailServiceProvider.
 */
import { mailAddresses } from '@core/utilities/mail-addresses';
import type { EmailTemplate } from '@model/templates/email-template';
import { RecipientType } from '@model/templates/recipient-type';
import type { Transaction } from '@model/transaction/transaction';
import type { Channel } from '../recipients/recipient-finder';
import { coversAnyLine, type Lookup } from '../recipients/recipient-rules';

/**
 * The prompt takes the pattern as a string, so flags of the regular expression are not passed on.
 */
export function emailChannel(emailPattern: RegExp): Channel {
  return {
    userField: 'Email',
    userWithout: 'User does not have an email address. Cannot send email.',
    unallocated: {
      [RecipientType.AllocatedTo]: 'Transaction is not allocated/booked. Cannot send email.',
      [RecipientType.PickupBy]: 'Pickup is not allocated. Cannot send email.',
      [RecipientType.DeliveryBy]: 'Delivery is not allocated. Cannot send email.',
    },
    prompt: {
      placeholder: 'Email',
      pattern: emailPattern.source,
      request: 'Enter email address',
      nothingEntered: 'No email entered',
    },
  };
}

/**
 * The checks run from the customer to the address to the categories, and the first that fails
 * gives the refusal.
 */
export function customerEmail(transaction: Transaction, template: EmailTemplate, emailPattern: RegExp): Lookup {
  if (!transaction.Customer) return { refusal: 'Transaction does not have a customer. Cannot send email.' };
  const addresses = mailAddresses(transaction.Customer.Email);
  if (!addresses.length) return { refusal: 'Customer has no email address. Cannot send email.' };
  // Malformed addresses are dropped without a word: of one good and one bad, the good one remains.
  // The refusal below comes when none is left.
  const recipient = addresses.filter((address) => emailPattern.test(address)).join(', ');
  if (!recipient) return { refusal: 'Customer has an invalid email. Cannot send email.' };
  if (!coversAnyLine(template.EmailCategories, transaction)) {
    return { refusal: 'Template categories does not include the categories in this transaction.' };
  }
  return { recipient };
}
