/*
 * Renders the lines of a sale as fixed-width text, using the same roles as the HTML rendering. A
 * plain item and a group each end with their own line break, so the blocks are joined without a
 * separator. Members are written by their head and give an empty string when reached on their own.
 */
import { leftAlignRightAlign, NEWLINE, rowWithAmount } from '@core/utilities/fixed-width';
import * as layout from './line-layout';
import type { ListedLine, ListedSale } from './listed-sale';
import { PAGE_WIDTH, type RenderStyle } from './render-options';

interface Placement {
  /** The lines that are rendered along with this one; by default all. */
  shown?: readonly ListedLine[];
  /** On a label for one unit: its number, from 1. */
  unit?: number;
}

export function linesText(sale: ListedSale, style: RenderStyle): string {
  const shown = layout.shownLines(sale.TransactionDetails, style);
  return shown.map((line) => lineText(sale, line, style, { shown })).join('');
}

export function lineText(sale: ListedSale, line: ListedLine, style: RenderStyle, place: Placement = {}): string {
  const role = layout.roleOf(line, place.shown ?? sale.TransactionDetails);
  if (role === 'member') return '';
  // Numbers start at 1, so a missing unit adds nothing. Unit 2 of a Shirt reads Shirt #2.
  const name = (line.Item?.Name ?? '') + (place.unit ? ` #${place.unit}` : '');
  return role === 'head' ? groupText(sale, line, name, style) : plainText(line, name, style);
}

/**
 * The row starts with its own line break and is laid out at the full page width, whatever column
 * width the style has.
 */
export function bookingText(line: ListedLine, style: RenderStyle): string {
  const booking = layout.bookingTexts(line, style);
  return booking ? NEWLINE + leftAlignRightAlign(booking.start, booking.length, PAGE_WIDTH) : '';
}

function plainText(line: ListedLine, name: string, style: RenderStyle): string {
  const attributes = layout.hasAttributes(line) ? NEWLINE + layout.attributeText(line, style) : '';
  return withAmount(name + attributes, line, line.IsGrouped ? '^' : '', style) + NEWLINE;
}

function groupText(sale: ListedSale, head: ListedLine, name: string, style: RenderStyle): string {
  const heading = rowWithAmount(name, style.price(layout.groupTotal(head, sale.TransactionDetails)), style.width);
  // A head without a group has no other members, so its own details follow without an amount,
  // which the heading already shows.
  const rows = head.GroupId
    ? layout.membersOf(head, sale.TransactionDetails, style).map((line) => memberText(line, style))
    : [loneHeadText(head, style)];
  // The two empty strings end the last row and add one blank line after the group.
  return [heading, ...rows, '', ''].join(NEWLINE);
}

function loneHeadText(head: ListedLine, style: RenderStyle): string {
  const description = layout.attributeText(head, style) + layout.addOnText(head);
  return description + notesAndPricing(head, style) + bookingText(head, style);
}

function memberText(line: ListedLine, style: RenderStyle): string {
  const attributes = layout.hasAttributes(line) ? layout.attributeText(line, style) : '';
  return withAmount(attributes + layout.addOnText(line), line, '^', style);
}

function withAmount(description: string, line: ListedLine, mark: string, style: RenderStyle): string {
  const amount = style.price(line.PriceXQuantityXAmount) + mark;
  // Notes and pricing join the description before the amount is aligned. The booking comes after,
  // because it is a row with an alignment of its own.
  return rowWithAmount(description + notesAndPricing(line, style), amount, style.width) + bookingText(line, style);
}

function notesAndPricing(line: ListedLine, style: RenderStyle): string {
  return (line.Notes ? `${NEWLINE} *${line.Notes}` : '') + layout.pricingText(line, style);
}
