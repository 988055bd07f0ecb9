/*
 * Writes the loaded series as rows for a file: the summary of all stores first, then a block for
 * each store. The columns follow the same order as the cards, but the values are written without
 * currency formatting.
 */
import { roundCurrency } from '@core/utilities/numbers';
import { type ExportColumn, exportTable } from '../../table/export-table';
import { asCount } from '../../table/figure-columns';
import { type ExportRows, SEPARATOR } from '../multi-store-export';
import { COLUMNS, displayedColumns } from './series-columns';
import { type Figure, type FigureRow, type StoreSeries, storeTotals } from './store-series';

function summaryColumn(figure: Figure): ExportColumn<FigureRow> {
  const { header, format } = COLUMNS[figure];
  const write = format === 'money' || format === 'percentage' ? roundCurrency : asCount;
  return [header, (row) => write(row[figure])];
}

/**
 * Starts from the summary's column and changes only the wording and the processed share. That
 * share becomes text with its sign, so 87.5 is written as "87.5%" here and as a plain number in
 * the summary.
 */
function storeColumn(figure: Figure): ExportColumn<FigureRow> {
  const [header, cell] = summaryColumn(figure);
  return [COLUMNS[figure].inFile ?? header, figure === 'averageProcessed' ? (row) => `${row[figure]}%` : cell];
}

export function seriesExport(kind: StoreSeries['kind'], series: readonly StoreSeries[]): ExportRows {
  const { summary, store: ofStore } = displayedColumns[kind];
  // A method the store used in some other period is written as 0 where this period lacks it.
  const block = ({ store, seriesName, xAxisLabel, dataSource, paymentMethods }: StoreSeries) => [
    SEPARATOR,
    [store.Name],
    [seriesName],
    ...exportTable(dataSource, [
      [xAxisLabel, (row) => row.name],
      ...paymentMethods.map(({ id, name }): ExportColumn<FigureRow> => [
        name,
        (row) => roundCurrency(row.methods?.get(id) ?? 0),
      ]),
      ...ofStore.map(storeColumn),
    ]),
  ];
  return [
    ['Summary'],
    SEPARATOR,
    ...exportTable(storeTotals(series), [['Store', (row) => row.name], ...summary.map(summaryColumn)]),
    SEPARATOR,
    ...series.flatMap(block),
  ];
}
