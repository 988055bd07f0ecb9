/*
 * Defines how each figure is formatted and worded, and which figures appear in what order. The
 * cards and the file export both read these tables, so a change here reaches the screen and the
 * file together.
 */
import type { Figure, StoreSeries } from './store-series';

interface SeriesColumn {
  format: 'count' | 'percentage' | 'minutes' | 'money';
  /** Over the summary. A store's own table, and its block in the file, word some differently. */
  header: string;
  /**
   * Both wordings are optional and fall back to `header`. The processed share, for one, reads
   * "Processed (%)" in both tables on screen and "Average Processed" in a store's block of the
   * file.
   */
  ofStore?: string;
  inFile?: string;
}

/**
 * The Record type demands an entry for every Figure, so a new figure does not compile until it is
 * described here.
 */
export const COLUMNS: Record<Figure, SeriesColumn> = {
  qty: { format: 'count', header: 'QTY', ofStore: 'Qty', inFile: 'Qty' },
  averageProcessed: { format: 'percentage', header: 'Processed (%)', inFile: 'Average Processed' },
  duration: { format: 'minutes', header: 'Duration' },
  piecesQuantity: { format: 'count', header: 'Pieces', inFile: 'Pieces Quantity' },
  itemQuantity: { format: 'count', header: 'Items', inFile: 'Items Quantity' },
  subItemQuantity: { format: 'count', header: 'Sub-items', inFile: 'Sub-Item Quantity' },
  supply: { format: 'money', header: 'Supply price', inFile: 'Supply' },
  due: { format: 'money', header: 'Total due', inFile: 'Due' },
  collected: { format: 'count', header: 'Collected' },
  subtotal: { format: 'money', header: 'Pre-tax' },
  tax: { format: 'money', header: 'Tax' },
  total: { format: 'money', header: 'Total' },
};

const WORK: Figure[] = ['qty', 'averageProcessed', 'duration', 'piecesQuantity', 'itemQuantity', 'subItemQuantity'];
const AMOUNTS: Figure[] = ['subtotal', 'tax', 'total'];

/** A store's payment methods stand before these. */
export const displayedColumns: Record<StoreSeries['kind'], Record<'summary' | 'store', Figure[]>> = {
  Transactions: {
    summary: [...WORK, 'supply', 'due', 'collected', ...AMOUNTS],
    store: [...WORK, 'collected', 'due', 'supply', ...AMOUNTS],
  },
  Payments: { summary: AMOUNTS, store: AMOUNTS },
};
