import { SUMMARY_TAGS } from '@model/contact/contact-summary';
import { TAGGED_TEXTS } from '@model/contact/detail-fields';
import { z } from 'zod';
import { type Contact, findContact } from '../contacts/contacts';
import type { CompanyContext } from '../frame/context';
import { type Fields, parseList, pick } from '../storage/fields';
import { customerSummary } from '../transactions/customer-summary';

/** Whether a page shows the tag of this name. */
export type Shows = (tag: string) => boolean;

export function tagsIn(templates: Fields[]): Shows {
  return (tag) =>
    templates.some(({ Subject, Template }) => `${String(Subject)}${String(Template)}`.includes(`{${tag}}`));
}

/** The tags that show the customer's field of the same name. */
const PLAIN_TAGS = [...TAGGED_TEXTS, 'TotalPoints', 'InStoreCredits'];

/** The customer's name, and only those other fields that the page shows. */
export function taggedCustomer(context: CompanyContext, contact: Contact, shows: Shows): Fields {
  const phones = parseList(contact['Phones'], z.object({ Number: z.string().nullish() }));
  return {
    ...pick(contact, ['DisplayName', ...PLAIN_TAGS.filter(shows)]),
    ...taggedExtraData(contact, shows),
    ...(SUMMARY_TAGS.some(shows) && pick(figuresOf(context, contact), SUMMARY_TAGS.filter(shows))),
    ...(shows('Phone') && { Phones: JSON.stringify(phones.slice(0, 1)) }),
    ...(shows('GroupDisplayName') && {
      GroupDisplayName: findContact(context, contact['ContactGroupId'])?.DisplayName,
    }),
    ...(['DateContactAdded', 'TimeContactAdded'].some(shows) && pick(contact, ['InsertDateTime'])),
    ...(shows('InsertedBy') && pick(contact, ['InsertedByUserId'])),
  };
}

/** The values of the extra fields that the page shows, of a customer or a transaction. */
export function taggedExtraData(record: Fields, shows: Shows): Fields {
  const values = parseList(record['ExtraData'], z.object({ Key: z.string().nullish(), Value: z.unknown().optional() }));
  const shown = values.filter(({ Key }) => shows(`Ext-${Key}`));
  return shown.length ? { ExtraData: JSON.stringify(shown) } : {};
}

function figuresOf(context: CompanyContext, { ContactId }: Contact): Fields {
  const summary: Fields = customerSummary(context, ContactId);
  return { ...summary, TransactionsCount: summary['Count'] };
}
