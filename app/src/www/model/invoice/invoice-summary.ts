/*
 * Prints sales as summary tables, in HTML or in text columns. `groupSales` splits the sales first,
 * and each group is then printed on its own, with columns chosen from what its sales contain. Both
 * forms share the order of leading columns, amounts, notes and trailing extra fields, so titles,
 * cells and totals have to change together. Only grouped summaries end in a totals row.
 */
import { NEWLINE } from '@core/utilities/fixed-width';
import { ExtraFieldTarget } from '@core/utilities/extra-field-target';
import { type ExtraValue, extraValue, formatDate } from '../tags/common-tags';
import { type Markup, markup, table, tableRow, withBreaks } from '../tags/markup';
import { owedOn } from '../transaction/debts';
import { roundToCents, sumOf } from '../transaction/line-amounts';
import type { ListedSale } from '../transaction/rendering/listed-sale';
import { textColumns } from '../transaction/rendering/listing';
import type { RenderStyle } from '../transaction/rendering/render-options';

/**
 * Without `GroupBy`, or with 'No grouping', all sales form one table that has no totals row.
 */
export interface SummaryConfig {
  GroupBy?: string;
  ShowStoreName?: boolean;
}

export interface SummaryGroup {
  sales: ListedSale[];
  /** The label of the totals row. */
  label: string;
}

/**
 * One table column outside the amounts and notes: its heading, and how to read its cell from a
 * sale.
 */
interface Column {
  title: string;
  cell(sale: ListedSale): string;
}

/**
 * The order here is the order of the printed amounts in headings, rows and totals alike.
 * `textTitle` is the heading for text columns.
 */
const AMOUNTS = [
  { title: 'Total Pre-tax', textTitle: 'Ex tax', total: 'TotalCalculatedExcludingTax' },
  { title: 'Tax', textTitle: 'Tax', total: 'TotalCalculatedTax' },
  { title: 'Total', textTitle: 'Total', total: 'TotalCalculatedIncludingTax' },
  { title: 'Total paid', textTitle: 'Total paid', total: 'TotalPaid' },
  { title: 'Total due', textTitle: 'Total due', total: 'TotalDue' },
] as const;

/** Each sale is rounded first, so that the sum matches the figures printed above it. */
export function sumRounded(sales: readonly ListedSale[], total: (typeof AMOUNTS)[number]['total']): number {
  // Two sales of 11.004 print as 11.00 each and sum to 22.00, where the raw sum 22.008 would give
  // 22.01. The outer rounding removes what floating-point addition leaves behind. The amount due
  // is worked out by `owedOn` instead of being read from the sale.
  return roundToCents(sumOf(sales, (sale) => roundToCents(total === 'TotalDue' ? owedOn(sale) : sale[total])));
}

/** The sales by customer, by store or all in one, in the order of each group's first sale. */
export function groupSales(sales: ListedSale[], { GroupBy }: SummaryConfig, style: RenderStyle): SummaryGroup[] {
  // The key decides the group and the label names it. Sales without a customer share the key
  // undefined, so they end up in one group together.
  const identify = (sale: ListedSale) => {
    if (GroupBy === 'Customer') return { key: sale.Customer?.ContactId, label: `Totals (${sale.CustomerDisplayName})` };
    if (GroupBy === 'Store') return { key: sale.StoreId, label: `Totals (${style.storeName(sale.StoreId)})` };
    return { key: undefined, label: '' };
  };
  // The map keeps the order in which keys first appear, and a group has at least one sale, so
  // `own[0]` exists. No sales give no groups.
  const groups = Map.groupBy(sales, (sale) => identify(sale).key);
  return [...groups.values()].map((own) => ({ sales: own, label: identify(own[0]).label }));
}

export function summaryHtml(group: SummaryGroup, config: SummaryConfig, style: RenderStyle): Markup {
  const { leading, trailing } = columnsOf(group.sales, config, style);
  const titles = [...leading, ...AMOUNTS, { title: 'Notes' }, ...trailing].map(({ title }) => title);
  // Must follow the order of `titles`, or values land under the wrong heading.
  const cellsOf = (sale: ListedSale) => [
    ...cells(leading, sale),
    ...amountCells([sale], style),
    withBreaks(sale.Notes),
    ...cells(trailing, sale),
  ];
  return table('trsummary', [
    markup`<tr>${titles.map((title) => markup`<th>${title}</th>`)}</tr>`,
    group.sales.map((sale) => tableRow(cellsOf(sale))),
    hasTotals(config) && summaryTotalsHtml(group, style, leading.length, trailing.length),
  ]);
}

/**
 * The text twin of `summaryHtml`: the same columns and amounts, but with the shorter headings and
 * the notes as they are.
 */
export function summaryText(group: SummaryGroup, config: SummaryConfig, style: RenderStyle): string {
  const { leading, trailing } = columnsOf(group.sales, config, style);
  const titlesOf = (columns: Column[]) => columns.map(({ title }) => title);
  const rows = [
    [...titlesOf(leading), ...AMOUNTS.map(({ textTitle }) => textTitle), 'Notes', ...titlesOf(trailing)],
    ...group.sales.map((sale) => [
      ...cells(leading, sale),
      ...amountCells([sale], style),
      sale.Notes,
      ...cells(trailing, sale),
    ]),
  ].map((row) => textColumns(row));
  if (hasTotals(config)) rows.push(summaryTotalsText(group, style, leading.length));
  return rows.join(NEWLINE);
}

/**
 * The label spans the leading columns; then come five amounts, an empty cell for the notes and one
 * for each trailing column. With 5 leading and none trailing that fills 5 + 5 + 1 = 11 columns.
 */
export function summaryTotalsHtml(group: SummaryGroup, style: RenderStyle, leading: number, trailing: number): Markup {
  const rest = [...amountCells(group.sales, style), ...Array<string>(1 + trailing).fill('')];
  const label = markup`<td colspan="${leading}">${group.label}</td>`;
  return markup`<tr class="tstotalsrow">${label}${rest.map((cell) => markup`<td>${cell}</td>`)}</tr>`;
}

/**
 * The label takes the room of all leading columns, so that the amounts start below their headings.
 * Nothing follows the last amount, so trailing columns need no count here.
 */
export function summaryTotalsText(group: SummaryGroup, style: RenderStyle, leading: number): string {
  return textColumns([group.label], leading) + textColumns(amountCells(group.sales, style)).trimEnd();
}

function hasTotals({ GroupBy = 'No grouping' }: SummaryConfig): boolean {
  return GroupBy !== 'No grouping';
}

function cells(columns: Column[], sale: ListedSale): string[] {
  return columns.map((column) => column.cell(sale));
}

/**
 * Serves a row, given one sale, and the totals, given the whole group, so both are rounded in the
 * same way.
 */
function amountCells(sales: ListedSale[], style: RenderStyle): string[] {
  return AMOUNTS.map(({ total }) => style.money(sumRounded(sales, total)));
}

/** The columns before the amounts, and those after the notes. */
function columnsOf(sales: ListedSale[], config: SummaryConfig, style: RenderStyle) {
  // Keeps a field only if at least one sale of this group has a value for it. Tables of the same
  // invoice can therefore differ in their columns.
  const extraColumns = (target: ExtraFieldTarget, valuesOf: (sale: ListedSale) => readonly ExtraValue[] | undefined) =>
    style
      .extraFields()
      .filter((field) => field.Target === target)
      .map(({ Name }): Column => ({ title: Name ?? '', cell: (sale) => extraValue(valuesOf(sale), Name) }))
      .filter((column) => sales.some((sale) => column.cell(sale)));

  // The length of this list becomes the width of the totals label, so a column added here moves
  // the totals along with it.
  const leading: Column[] = [];
  if (config.ShowStoreName) leading.push({ title: 'Store', cell: (sale) => style.storeName(sale.StoreId) });
  leading.push(
    { title: 'Transaction', cell: (sale) => sale.TransactionIds },
    { title: 'Date', cell: (sale) => formatDate(sale.TransactionDateTime) },
  );
  // One sale that tracks its due date is enough to give the whole table the column.
  if (sales.some((sale) => sale.DueDateTimeTracking)) {
    leading.push({ title: 'Due date', cell: (sale) => formatDate(sale.DueDateTime) });
  }
  if (style.options.customer) {
    leading.push(
      { title: 'Customer', cell: (sale) => sale.CustomerDisplayName },
      { title: 'Phone', cell: (sale) => sale.Customer?.getPhoneNumber() ?? '' },
      ...extraColumns(ExtraFieldTarget.Customer, storedCustomerValues),
    );
  }
  return { leading, trailing: extraColumns(ExtraFieldTarget.Transaction, (sale) => sale.ExtraDataArray) };
}

/** A customer who has stored nothing holds only the fields' defaults. */
function storedCustomerValues({ Customer }: ListedSale): readonly ExtraValue[] | undefined {
  // Without this check those defaults would count as values and bring up columns that no customer
  // has filled in.
  return Customer?.ExtraData && Customer.ExtraData !== '[]' ? Customer.ExtraDataArray : undefined;
}
