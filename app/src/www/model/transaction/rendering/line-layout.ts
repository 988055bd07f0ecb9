import { NEWLINE } from '@core/utilities/fixed-width';
import { getTimeFromMins } from '@core/utilities/times';
import { formatDate } from '../../tags/common-tags';
import { sumOf } from '../line-amounts';
import { groupOf } from '../line-groups';
import type { ListedLine } from './listed-sale';
import type { RenderStyle } from './render-options';

// Which lines are shown and how, and the pieces of text that HTML and text renderings share.

type Lines = readonly ListedLine[];

export function hasAttributes(line: ListedLine): boolean {
  return !!line.Item?.ItemAttributes?.length;
}

function isHead(line: ListedLine): boolean {
  return !line.IsGrouped && !!(line.Item?.AllowAddOns || (line.Item?.AllowAddSubitems && hasAttributes(line)));
}

function joinsGroups({ Item: item }: ListedLine): boolean {
  return !!(item?.AllowAddSubitems || item?.AllowAddOns || item?.IsAddOn);
}

function passesFilter(line: ListedLine, style: RenderStyle): boolean {
  return !style.categories.length || !line.Item?.CategoryId || style.lists(line.Item.CategoryId);
}

/** A line of another category is shown too when a member of its group is asked for. */
export function shownLines(lines: Lines, style: RenderStyle): ListedLine[] {
  const isAskedFor = (member: ListedLine) => member.IsGrouped && style.lists(member.Item?.CategoryId);
  return lines.filter((line) => passesFilter(line, style) || groupOf(lines, line).some(isAskedFor));
}

/** A member is shown under its head. Whatever no head shows is a plain item, so no charge goes missing. */
export function roleOf(line: ListedLine, shown: Lines): 'head' | 'member' | 'plain' {
  if (isHead(line)) return 'head';
  return joinsGroups(line) && groupOf(shown, line).some(isHead) ? 'member' : 'plain';
}

/** The rows under a head, its own among them. */
export function membersOf(head: ListedLine, lines: Lines, style: RenderStyle): ListedLine[] {
  return groupOf(lines, head).filter((line) => joinsGroups(line) && passesFilter(line, style));
}

export function groupTotal(head: ListedLine, lines: Lines): number {
  return sumOf(groupOf(lines, head), (member) => member.PriceXQuantityXAmount);
}

export function attributeText(line: ListedLine, style: RenderStyle): string {
  const values = style.attributes.map(
    (id) => line.Item?.ItemAttributes?.find((entry) => entry.AttributeId === id)?.Value,
  );
  return `-${values.filter(Boolean).join(' / ')}`;
}

export function addOnText(line: ListedLine): string {
  return line.Item?.IsAddOn ? `+${line.Item.Name}` : '';
}

export function pricingLine(line: ListedLine, style: RenderStyle): string {
  const unitPrice = `   @    ${style.price(line.OriginalPrice || line.Price)}`;
  if (line.Item?.SoldBy) {
    const unit = line.Item.UnitText ?? '';
    return `${NEWLINE}${line.Amount || 1}${unit}${unitPrice} per ${unit}`;
  }
  return line.Quantity > 1 || line.SurchargeDiscountPercentage ? `${NEWLINE} ${line.Quantity}${unitPrice} ea` : '';
}

/** The pricing line, followed by the line's own surcharge or discount. */
export function pricingText(line: ListedLine, style: RenderStyle): string {
  const percentage = line.SurchargeDiscountPercentage;
  const change = `${percentage > 0 ? ' +' : ' '}${style.percent(percentage)}`;
  return pricingLine(line, style) + (percentage ? change : '');
}

export function bookingTexts(line: ListedLine, style: RenderStyle) {
  if (!style.options.booking || !line.BookingDateTime) return undefined;
  const staff = line.BookingWith ? ` - with: ${style.userName(line.BookingWith)}` : '';
  return {
    start: `Booking: ${formatDate(line.BookingDateTime, 'time')}`,
    length: `(${getTimeFromMins(line.TotalTurnaroundMinutes)})${staff}`,
  };
}
