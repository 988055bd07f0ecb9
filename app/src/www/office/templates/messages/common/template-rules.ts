import { TemplateType } from '@core/configuration/template-type';

/** The template types that list a transaction's lines, and so have prices, attributes and categories. */
export const TYPES_WITH_LINES: readonly number[] = [
  TemplateType.Transaction,
  TemplateType.ItemLabels,
  TemplateType.TransactionsList,
  TemplateType.CustomerTransactionsList,
  TemplateType.BulkInvoice,
  // No editor offers these two, but a store may hold templates of them.
  9,
  10,
];

/** Every type but the roster. */
export const TYPES_WITH_AMOUNTS: readonly number[] = [
  ...TYPES_WITH_LINES,
  TemplateType.Customer,
  TemplateType.Register,
  TemplateType.StoreCredit,
];

export function firstRepeated(ids: readonly string[]): string | undefined {
  return ids.find((id, position) => ids.includes(id, position + 1));
}
