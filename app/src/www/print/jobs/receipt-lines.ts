/*
 * Yields the lines of a receipt in the template's order. A template line gives one line, none when
 * isLeftOut drops it, or one barcode per covered line number where `{Barcode}` stands. The logo
 * tag is taken out first, and the transaction fills the remaining tags.
 */
import type { PrintTemplate } from '@model/templates/print-template';
import type { Transaction } from '@model/transaction/transaction';
import { BARCODE, type LineDraft } from './line-draft';
import { coveredLineNumbers, renderOptionsOf } from './template-filter';

/** The key under which the printer keeps the store's logo. */
const LOGO_KEY = 32;

/**
 * Neither this pattern nor the next has the `g` flag, so `test` keeps no position from one call to
 * the next.
 */
const CUSTOMER_TAG =
  /\{(Title|DisplayName|FirstName|LastName|Phone|Street|CitySuburb|ZipPostCode|TotalPoints|NewPointsEarned)\}/;
const DUE_TAG = /\{(DueDate|DueTime|DueDay|ShortDueDay)\}/;

/** A walk-in sale leaves out the lines that would print as bare captions. */
function isLeftOut(text: string, { Customer, DueDateTime }: Transaction): boolean {
  // With a customer nothing is left out. Without one, a line with a due tag still prints if the
  // sale has a due time.
  return !Customer && (CUSTOMER_TAG.test(text) || (!DueDateTime && DUE_TAG.test(text)));
}

export function* receiptLines(transaction: Transaction, template: PrintTemplate): Generator<LineDraft> {
  const options = renderOptionsOf(template);
  for (const templateLine of template.PrintLines) {
    const written = templateLine.Text ?? '';
    const text = written.replace('{Logo}', '');
    // Only a line that held `{Logo}` gets the key; spreading false adds nothing.
    const line = { ...templateLine, ...(text !== written && { ImageKeyCode: LOGO_KEY }) };

    if (text.includes('{Barcode}')) {
      yield* coveredLineNumbers(template, transaction.TransactionDetails).map((Text) => ({
        ...line,
        ...BARCODE,
        Text,
      }));
    } else if (!isLeftOut(text, transaction)) {
      yield { ...line, Text: transaction.replaceTags(text, options) };
    }
  }
}
