/*
 * Turns a template into the print lines of a transaction list. listTags works out the totals and
 * dates once for the whole list; listLines then walks the template, puts the transactions' own
 * lines where `{Transactions}` stands and fills the tags of the other lines. LIST_TAGS takes its
 * names from listTags too, so a tag added there is listed as well.
 */
import type { Dayjs } from '@core/utilities/dates';
import { Utilities } from '@core/utilities/utilities';
import type { Contact } from '@model/contact/contact';
import { ContactType } from '@model/contact/contact-type';
import { dateTags } from '@model/tags/common-tags';
import { fillTags, type Tags } from '@model/tags/fill-tags';
import type { PrintTemplate } from '@model/templates/print-template';
import { owedOn } from '@model/transaction/debts';
import { roundToCents, sumOf } from '@model/transaction/line-amounts';
import type { Transaction } from '@model/transaction/transaction';
import type { LineDraft } from './line-draft';

export interface ListPrintOptions {
  /** Whose transactions they are. */
  contact?: Contact | null;
  fromDate?: Dayjs | null;
  toDate?: Dayjs | null;
}

/**
 * Each amount is rounded before it is added: 1.004 and 1.004 give 2.00, where rounding only the
 * sum would give 2.01. LIST_TAGS calls this with no transactions and no dates, so every key has to
 * come out even then.
 */
function listTags(transactions: Transaction[], { fromDate, toDate }: ListPrintOptions): Tags {
  // Of what stands beside the transactions.
  const total = (amount: (transaction: Transaction) => number) =>
    Utilities.roundCurrency(sumOf(transactions, (transaction) => roundToCents(amount(transaction))));
  return {
    TotalExTax: total((transaction) => transaction.TotalCalculatedExcludingTax),
    TotalIncTax: total((transaction) => transaction.TotalCalculatedIncludingTax),
    TotalTax: total((transaction) => transaction.TotalCalculatedTax),
    TotalDue: total(owedOn),
    ...dateTags(fromDate, 'From', ['date', 'day', 'shortDay']),
    ...dateTags(toDate, 'To', ['date', 'day', 'shortDay']),
  };
}

/** The tags that a list print fills by itself. A customer's list also has those of the customer. */
export const LIST_TAGS = ['Transactions', ...Object.keys(listTags([], {}))];

export function listLines(
  transactions: Transaction[],
  template: PrintTemplate,
  options: ListPrintOptions,
): LineDraft[] {
  const { contact } = options;
  // Without a contact, or with a group, the transactions can belong to different customers, so
  // each is asked to show its own.
  const showCustomer = !contact || contact.ContactType === ContactType.Group;
  const tags = listTags(transactions, options);

  return template.PrintLines.flatMap((line): LineDraft[] => {
    // The transactions' lines replace the whole template line, so other text in it is not printed,
    // and an empty list leaves nothing here.
    if (line.Text?.includes('{Transactions}')) {
      return transactions.flatMap((transaction) => transaction.getPrintLines(template, showCustomer));
    }
    const text = fillTags(line.Text, tags);
    // The list's tags are filled before the contact's, so the list's value wins where both know a
    // tag. The line is copied, which leaves the template as it was.
    return [{ ...line, Text: contact?.replaceTags(text, { autoAddCurrency: template.AutoAddCurrency }) ?? text }];
  });
}
