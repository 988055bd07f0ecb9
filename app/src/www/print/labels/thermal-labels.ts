/*
 * Builds the labels of a transaction, one block of lines for each unit of each piece. groupsOf
 * puts lines with the same group id together, thermalLabels keeps the groups that have a covered
 * line, and getItemPrint writes their labels. The running number is handed from group to group, so
 * the labels count through the whole transaction towards one total.
 */
import { dayjs } from '@core/utilities/dates';
import type { PrintTemplate } from '@model/templates/print-template';
import { unitsOf } from '@model/transaction/progress';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { BARCODE, CUT, feed, type LineDraft } from '../jobs/line-draft';
import { coveredLineNumbers, covers, renderOptionsOf } from '../jobs/template-filter';
import { countTo, isAddOn, labelCount, piecesOf, shownCustomer } from './label-values';
import { lineMark } from './line-mark';

const LARGE: LineDraft = { FontWidth: 10, FontHeight: 1 };
const CENTRED: LineDraft = { Alignment: 1 };
const HEADING_WIDTH = 20;
const TEAR_LINE: LineDraft = { Text: '-'.repeat(36) };

interface Group {
  /** Add-ons come last. */
  lines: TransactionDetail[];
  /** Among all the transaction's groups, printed or not: a scan finds the group by it. */
  index: number;
  /** An edit may take other groups off, and then the index no longer finds this one. */
  mark: string;
}

function groupsOf({ TransactionDetails }: Transaction): Group[] {
  const groups = new Map<unknown, TransactionDetail[]>();
  for (const line of TransactionDetails) {
    // A line without a group id is its own key. A Map compares objects by identity, so such a line
    // forms a group alone. It also keeps the order of insertion, on which `index` rests.
    const key = line.GroupId || line;
    groups.set(key, [...(groups.get(key) ?? []), line]);
  }
  return [...groups.values()].map((members, index) => {
    // The sort is stable, so apart from add-ons going last the lines keep their order. It changes
    // the array built above, not the transaction's own.
    const lines = members.sort((a, b) => Number(isAddOn(a)) - Number(isAddOn(b)));
    return { lines, index, mark: groups.size > 1 ? lineMark(lines[0]) : '' };
  });
}

function customerText(transaction: Transaction, template: PrintTemplate): string {
  const { name, phone } = shownCustomer(transaction, template);
  // In every other case at most one of the two is filled, so they can be joined without a
  // separator.
  return transaction.Customer && template.Customer && template.CustomerPhone ? `${name} | ${phone}` : name + phone;
}

function labelEnd({ AutoCut, Barcode }: PrintTemplate): LineDraft[] {
  return AutoCut ? [feed(Barcode ? 3 : 2), CUT] : [TEAR_LINE];
}

/** The labels of one group: piece by piece and, within a piece, unit by unit. */
function getItemPrint(
  transaction: Transaction,
  { lines, index, mark }: Group,
  template: PrintTemplate,
  numbering: { first: number; total: number },
): LineDraft[] {
  const [main] = lines;
  // Add-ons are sorted last, so one in front means that the group holds nothing else. Such a group
  // gets no label.
  if (isAddOn(main)) return [];

  const heading = template.PrintCategories.length
    ? coveredLineNumbers(template, lines).join(', ')
    : transaction.TransactionIds;
  const due = transaction.DueDateTime && dayjs(transaction.DueDateTime).format('ddd DD MMM hh:mm a');
  // With 2 pieces and the units 1 and 2 this gives 1, 2, 1, 2. The barcode holds the unit but not
  // the piece, so the pieces of one unit share a barcode.
  const units = countTo(piecesOf(main)).flatMap(() => unitsOf(main));

  // Heading and count are padded to 20 columns together: `A12` and `3/5` stand 14 spaces apart.
  // For line A12, unit 1, index 0 and mark KQ the barcode reads `A12-1/0KQ`.
  return units.flatMap((unit, made) => [
    {
      ...LARGE,
      Text: heading + `${numbering.first + made}/${numbering.total}`.padStart(HEADING_WIDTH - heading.length),
    },
    { Text: customerText(transaction, template) },
    ...(due ? [{ ...LARGE, Text: due }] : []),
    ...lines.map((line) => ({
      Text: transaction.prepareTransactionDetailText(line, { ...renderOptionsOf(template), unit }),
    })),
    ...(template.Barcode
      ? [{ ...BARCODE, ...CENTRED, Text: `${main.TransactionDetailDisplayId}-${unit}/${index}${mark}` }]
      : []),
    ...labelEnd(template),
  ]);
}

export function thermalLabels(transaction: Transaction, template: PrintTemplate): LineDraft[] {
  const total = labelCount(transaction, template);
  if (total === 0) return [];

  // The filter comes after the numbering in groupsOf, because `index` counts unprinted groups too.
  // One covered line is enough to print a group with all its lines.
  const printed = groupsOf(transaction).filter(({ lines }) => lines.some((line) => covers(template, line.CategoryId)));
  const labels: LineDraft[] = [];
  let first = 1;
  for (const group of printed) {
    labels.push(...getItemPrint(transaction, group, template, { first, total }));
    // Moves on by the number of labels the group takes up: 2 units of 3 pieces bring `first` from
    // 1 to 7.
    first += unitsOf(group.lines[0]).length * piecesOf(group.lines[0]);
  }
  return labels;
}
