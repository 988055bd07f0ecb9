// The cutter of an impact printer sits well above its head. A label's end reaches it only while a later label is
// being printed, so each cut stands inside that later label, and every job ends by feeding the last ones out.
import { leftAlignRightAlign } from '@core/utilities/fixed-width';
import type { PrintTemplate } from '@model/templates/print-template';
import type { Transaction } from '@model/transaction/transaction';
import { CUT, feed, type LineDraft } from '../jobs/line-draft';
import { ImpactLabels } from './impact-labels';

const BOLD: LineDraft = { PrintMode: 8 };
const TALL: LineDraft = { PrintMode: 16 };
const LARGE: LineDraft = { PrintMode: 48 };
const EMPHASIZED: LineDraft = { EmphasizedMode: 1 };
/**
 * What follows such a line goes on in the same row, as the item text does after the line number.
 */
const SAME_ROW: LineDraft = { LineFeed: false };

/**
 * Gives a list to spread, empty when the condition fails. The lines are built before the call in
 * either case.
 */
const when = (condition: boolean, ...lines: LineDraft[]) => (condition ? lines : []);
const emptyRow = (LineSpacing: number): LineDraft => ({ LineSpacing });
/**
 * Unlike emptyRow, this carries a line break of its own as its text.
 */
const spacer = (LineSpacing: number): LineDraft => ({ ...feed(1), LineSpacing });

/**
 * A label is an item row, a customer row if the layout has one, and a due row. The cut stands
 * after the item row when there is a customer row, else at the label's end. The first label has
 * none, so three labels hold two cuts, and the closing two make four.
 */
export function printTransactionItemsEpsonTMU220(transaction: Transaction, template: PrintTemplate): LineDraft[] {
  const texts = new ImpactLabels(transaction, template);
  const { hasCustomerRow } = texts;
  const labels = texts.labels.flatMap((label) => [
    { ...LARGE, ...SAME_ROW, Text: label.lineNumber },
    { ...BOLD, LineSpacing: hasCustomerRow ? 17 : 18, Text: texts.itemText(label, template.LineWidth) },
    ...when(hasCustomerRow && label.index > 0, CUT),
    ...when(hasCustomerRow, { ...BOLD, Text: texts.customerText(27) }),
    { ...TALL, LineSpacing: hasCustomerRow ? 0 : 18, Text: label.due },
    ...when(!hasCustomerRow && label.index > 0, CUT),
  ]);
  // The feed before the two closing cuts depends on the layout: 35 and 105 with a customer row, 70
  // and 10 + 65 = 75 without one.
  return hasCustomerRow
    ? [...labels, emptyRow(35), CUT, emptyRow(105), CUT]
    : [...labels, emptyRow(70), CUT, emptyRow(10), emptyRow(65), CUT];
}

/**
 * Rows and cuts come in the same order as for the TMU220. The due text does not feed by itself
 * here, so a spacer ends its row. The item text gets two columns more than the template's width:
 * at a width of 33, a line number of 4 characters leaves 35 - 8 = 27.
 */
export function printTransactionItemsBixolon275(transaction: Transaction, template: PrintTemplate): LineDraft[] {
  const texts = new ImpactLabels(transaction, template);
  const { hasCustomerRow } = texts;
  const labels = texts.labels.flatMap((label) => [
    { ...EMPHASIZED, ...SAME_ROW, FontWidth: 10, FontHeight: 1, Font: 1, Text: label.lineNumber },
    { ...EMPHASIZED, Text: texts.itemText(label, template.LineWidth + 2) },
    ...when(hasCustomerRow && label.index > 0, CUT),
    ...when(hasCustomerRow, { ...EMPHASIZED, Text: texts.customerText(30) }),
    { ...EMPHASIZED, ...SAME_ROW, FontHeight: 1, Text: label.due },
    spacer(hasCustomerRow ? 11 : 8),
    ...when(!hasCustomerRow && label.index > 0, CUT),
  ]);
  return [...labels, spacer(hasCustomerRow ? 20 : 38), CUT, spacer(hasCustomerRow ? 54 : 38), CUT, emptyRow(0)];
}

/**
 * The template's Layout plays no part here: name and attributes share the first row and the
 * customer's row follows. That row is a single space when the template shows customers but the
 * sale has none, and an empty text when the template shows none.
 */
export function printTransactionItemsBixolon270(transaction: Transaction, template: PrintTemplate): LineDraft[] {
  const texts = new ImpactLabels(transaction, template);
  // The line number takes two columns per character, so one of 4 characters leaves 33 - 8 = 25 for
  // name and attributes, after the leading space.
  const labels = texts.labels.flatMap(({ index, lineNumber, itemName, attributes, due }) => [
    { ...LARGE, ...SAME_ROW, Text: lineNumber },
    { ...BOLD, Text: ` ${leftAlignRightAlign(itemName, attributes, 33 - 2 * lineNumber.length)}` },
    { Text: texts.showsCustomer ? texts.customerText(30) || ' ' : '' },
    ...when(index > 1, CUT),
    { ...BOLD, Text: due },
  ]);
  // The spacing of 23 is laid over every label line, cuts included. With three labels, one cut
  // stands inside the third and two follow at the end, the last of them partial. With a total of 1
  // the partial cut is the only one.
  return [
    { Init: true },
    { ReverseFeed: 255 },
    ...labels.map((line) => ({ ...line, LineSpacing: 23 })),
    { ...feed(3), ...SAME_ROW, LineSpacing: 21 },
    ...when(texts.total !== 1, CUT),
    { ...feed(5), ...SAME_ROW, LineSpacing: 23 },
    { PartialCut: true },
    { ...feed(6), ...SAME_ROW, LineSpacing: 15 },
  ];
}
