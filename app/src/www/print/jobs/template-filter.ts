/*
 * Decides which lines of a transaction a print template applies to, going by the category of each
 * line's item. The rule itself is in `covers`; coversAnyLine and coveredLineNumbers apply it to a
 * whole transaction or a list of lines. renderOptionsOf hands the template's settings on in the
 * form that the rendering of texts takes.
 */
import { getUnique } from '@core/utilities/lists';
import type { PrintTemplate } from '@model/templates/print-template';
import type { RenderOptions } from '@model/transaction/rendering/render-options';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';

/** A template without categories covers them all. */
export function covers({ PrintCategories }: PrintTemplate, categoryId: string | null | undefined): boolean {
  return !PrintCategories.length || PrintCategories.includes(categoryId ?? '');
}

/**
 * The check for no categories is needed here as well: `some` gives false for an empty list, yet a
 * template without categories also covers a transaction without lines.
 */
export function coversAnyLine(template: PrintTemplate, { TransactionDetails }: Transaction): boolean {
  return !template.PrintCategories.length || TransactionDetails.some((line) => covers(template, line.Item?.CategoryId));
}

/** The numbers of the lines whose item the template covers, each once. */
export function coveredLineNumbers(template: PrintTemplate, lines: TransactionDetail[]): string[] {
  const covered = lines.filter((line) => covers(template, line.Item?.CategoryId));
  return getUnique(covered.map((line) => line.TransactionDetailDisplayId));
}

/**
 * The attributes and categories are the template's own arrays, not copies, so they must not be
 * changed through the options.
 */
export function renderOptionsOf(template: PrintTemplate): RenderOptions {
  return {
    price: !!template.Price,
    attributes: template.PrintAttributes,
    categories: template.PrintCategories,
    lineWidth: template.LineWidth,
    booking: template.Booking,
    autoAddCurrency: template.AutoAddCurrency,
  };
}
