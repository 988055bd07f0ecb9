import { Utilities } from '@core/utilities/utilities';
import { formatDate } from '../../tags/common-tags';
import { groupOf } from '../line-groups';
import type { TransactionDetail } from '../transaction-detail';
import { NEWLINE, type RenderStyle } from './render-options';

// Which lines are shown and how, and the pieces of text that HTML and text renderings share.

type Lines = readonly TransactionDetail[];

export function hasAttributes(line: TransactionDetail): boolean {
  return !!line.Item?.ItemAttributes?.length;
}

function isHead(line: TransactionDetail): boolean {
  return !line.IsGrouped && !!(line.Item?.AllowAddOns || (line.Item?.AllowAddSubitems && hasAttributes(line)));
}

function joinsGroups({ Item: item }: TransactionDetail): boolean {
  return !!(item?.AllowAddSubitems || item?.AllowAddOns || item?.IsAddOn);
}

function passesFilter(line: TransactionDetail, style: RenderStyle): boolean {
  return !style.categories.length || !line.Item?.CategoryId || style.lists(line.Item.CategoryId);
}

/** A line of another category is shown too when a member of its group is asked for. */
export function shownLines(lines: Lines, style: RenderStyle): TransactionDetail[] {
  const isAskedFor = (member: TransactionDetail) => member.IsGrouped && style.lists(member.Item?.CategoryId);
  return lines.filter((line) => passesFilter(line, style) || groupOf(lines, line).some(isAskedFor));
}

/** A member is shown under its head. Whatever no head shows is a plain item, so no charge goes missing. */
export function roleOf(line: TransactionDetail, shown: Lines): 'head' | 'member' | 'plain' {
  if (isHead(line)) return 'head';
  return joinsGroups(line) && groupOf(shown, line).some(isHead) ? 'member' : 'plain';
}

/** The rows under a head, its own among them. */
export function membersOf(head: TransactionDetail, lines: Lines, style: RenderStyle): TransactionDetail[] {
  return groupOf(lines, head).filter((line) => joinsGroups(line) && passesFilter(line, style));
}

export function attributeText(line: TransactionDetail, style: RenderStyle): string {
  const values = style.attributes.map(
    (id) => line.Item?.ItemAttributes?.find((entry) => entry.AttributeId === id)?.Value,
  );
  return `-${values.filter(Boolean).join(' / ')}`;
}

export function addOnText(line: TransactionDetail): string {
  return line.Item?.IsAddOn ? `+${line.Item.Name}` : '';
}

export function pricingLine(line: TransactionDetail, style: RenderStyle): string {
  const unitPrice = `   @    ${style.price(line.OriginalPrice || line.Price)}`;
  if (line.Item?.SoldBy) {
    const unit = line.Item.UnitText ?? '';
    return `${NEWLINE}${line.Amount || 1}${unit}${unitPrice} per ${unit}`;
  }
  return line.Quantity > 1 || line.SurchargeDiscountPercentage ? `${NEWLINE} ${line.Quantity}${unitPrice} ea` : '';
}

/** The pricing line, followed by the line's own surcharge or discount. */
export function pricingText(line: TransactionDetail, style: RenderStyle): string {
  const percentage = line.SurchargeDiscountPercentage;
  const change = `${percentage > 0 ? ' +' : ' '}${style.services.utilitiesProvider.formatPercent(percentage)}`;
  return pricingLine(line, style) + (percentage ? change : '');
}

export function bookingTexts(line: TransactionDetail, style: RenderStyle) {
  if (!style.options.booking || !line.BookingDateTime) return undefined;
  const staff = line.BookingWith ? ` - with: ${style.userName(line.BookingWith)}` : '';
  return {
    start: `Booking: ${formatDate(line.BookingDateTime, 'time')}`,
    length: `(${Utilities.getTimeFromMins(line.TotalTurnaroundMinutes)})${staff}`,
  };
}
