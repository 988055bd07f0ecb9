/*
 * Renders the lines of a sale as HTML table rows. The layout module picks the lines and gives each
 * a role, and the role decides the rows. A head brings out its members below itself, so a member
 * reached on its own yields empty markup and is not shown twice.
 */
import { Markup, markup, table, tableRow, withBreaks } from '../../tags/markup';
import * as layout from './line-layout';
import type { ListedLine, ListedSale } from './listed-sale';
import type { RenderStyle } from './render-options';

const MEMBER_MARK = markup`<span class="subitemseparator">^</span>`;

export function linesHtml(sale: ListedSale, style: RenderStyle): Markup {
  const shown = layout.shownLines(sale.TransactionDetails, style);
  const rows = markup`${shown.map((line) => lineHtml(sale, line, style, shown))}`;
  style.log?.(`Html Transaction Details:${rows.html}`);
  return table('trdetail', rows);
}

/**
 * The role depends on the list passed as shown. With the filtered list, a member whose head was
 * filtered out becomes a plain row; without that argument, the head is looked for among all lines
 * of the sale.
 */
export function lineHtml(
  sale: ListedSale,
  line: ListedLine,
  style: RenderStyle,
  shown: readonly ListedLine[] = sale.TransactionDetails,
): Markup {
  const role = layout.roleOf(line, shown);
  if (role === 'member') return new Markup('');
  return role === 'head' ? groupRows(sale, line, style) : plainRows(line, style);
}

export function bookingHtml(line: ListedLine, style: RenderStyle): Markup {
  // A booking row needs progress tracking or a positive turnaround, besides the option and the
  // booking time that bookingTexts asks for.
  const booking = (line.Item?.ProgressTracking || line.TotalTurnaroundMinutes > 0) && layout.bookingTexts(line, style);
  return markup`${booking && tableRow([booking.start, booking.length], 'trbookingdetail')}`;
}

function plainRows(line: ListedLine, style: RenderStyle): Markup {
  const attributes = layout.hasAttributes(line) && markup`<br>${layout.attributeText(line, style)}`;
  const description = [line.Item?.Name, attributes, notesAndPricing(line, style)];
  // A grouped line that ends up as a plain row still carries the mark.
  const amount = [style.price(line.PriceXQuantityXAmount), line.IsGrouped && MEMBER_MARK];
  return markup`${tableRow([description, amount], 'tritem')}${bookingHtml(line, style)}`;
}

/**
 * The heading sums the whole group, including members that the category filter keeps out of the
 * rows: 22.00 and 6.00 give 28.00 even if one is hidden.
 */
function groupRows(sale: ListedSale, head: ListedLine, style: RenderStyle): Markup {
  const heading = tableRow(
    [head.Item?.Name, style.price(layout.groupTotal(head, sale.TransactionDetails))],
    'tradditem',
  );
  const members = layout.membersOf(head, sale.TransactionDetails, style).map((line) => memberRows(line, style));
  return markup`${heading}${members}${tableRow(['', ''], 'tempty')}`;
}

function memberRows(line: ListedLine, style: RenderStyle): Markup {
  const attributes = layout.hasAttributes(line) && layout.attributeText(line, style);
  const description = [attributes, layout.addOnText(line), notesAndPricing(line, style)];
  // Alone under its own heading, the line's amount would only repeat the total.
  const amount = line.GroupId ? [style.price(line.PriceXQuantityXAmount), MEMBER_MARK] : '';
  return markup`${tableRow([description, amount], 'tritemdetail')}${bookingHtml(line, style)}`;
}

function notesAndPricing(line: ListedLine, style: RenderStyle): Markup {
  return markup`${line.Notes && markup`<br> *${withBreaks(line.Notes)}`}${layout.pricingText(line, style)}`;
}
