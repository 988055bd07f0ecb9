/*
 * Holds the list of everything that the benchmark measures, with its goals, and turns readings
 * into a Markdown table. Scenes return samples under the names of `ROWS`; `report` walks through
 * the rows in their order, sets the demo store's figures beside the large store's, and judges each
 * goal on the large one. It also returns the descriptions of the missed goals, which the caller
 * counts.
 */
import { median, p95, type Samples } from './samples';

interface Goal {
  /**
   * Shown in the Goal column. It is built from the same limit that `isMet` compares with, so that
   * the two agree; `LINE_PAINTED` writes its limits out twice, and they have to be changed
   * together.
   */
  text: string;
  /**
   * `demo` is undefined when the row was measured on the large store only.
   */
  isMet(large: Samples, demo: Samples | undefined): boolean;
}

export interface Row {
  /**
   * Neither this nor a goal's text may contain '#': `recordRun` finds the old table by reading up
   * to the next '#', and would leave part of it behind. A '|' would split the cell.
   */
  what: string;
  unit: 'ms' | 'kB' | 'MB' | '×';
  /** For the large store. A row without one is there to explain another. */
  goal?: Goal;
}

/**
 * Tolerates a few slow samples: of 40, the two slowest may exceed the limit.
 */
const p95AtMost = (ms: number): Goal => ({ text: `p95 ≤ ${ms} ms`, isMet: (large) => p95(large) <= ms });

const medianAtMost = (limit: number, unit: Row['unit'] = 'ms'): Goal => ({
  text: `median ≤ ${limit} ${unit}`,
  isMet: (large) => median(large) <= limit,
});

/**
 * The strictest kind, as a single sample above the limit misses the goal. It suits rows with only
 * one or a few samples.
 */
const atMost = (limit: number, unit: Row['unit']): Goal => ({
  text: `≤ ${limit} ${unit}`,
  isMet: (large) => Math.max(...large) <= limit,
});

const LINE_PAINTED: Goal = {
  text: 'p95 ≤ 50 ms, ≤ 1.5 × demo',
  // Both limits hold, so the lower one decides. With a demo p95 of 20 ms the large store may take
  // 30 ms; with 40 ms the factor would allow 60, and the fixed 50 applies. Without demo samples
  // the goal counts as missed.
  isMet: (large, demo) => p95(large) <= 50 && !!demo && p95(large) <= 1.5 * p95(demo),
};

/** The longest that a tap may wait for a page that is still called responsive. */
const RESPONSIVE = atMost(150, 'ms');

/**
 * The order here is the order of the table, and a row that starts with a dash explains one above
 * it. `satisfies` checks each entry as a `Row` but keeps the exact keys, from which `RowName` is
 * made.
 */
export const ROWS = {
  tap: { what: 'Tile tapped, to the line painted; 100 lines', unit: 'ms', goal: LINE_PAINTED },
  scan: { what: 'Code scanned, to the line painted; 100 lines', unit: 'ms', goal: LINE_PAINTED },
  tapDifferent: { what: 'Tile tapped, on a sale of 100 different items', unit: 'ms', goal: p95AtMost(35) },
  scanDifferent: { what: 'Code scanned, on a sale of 100 different items', unit: 'ms', goal: p95AtMost(35) },
  search: { what: 'Customer search, after its pause, to results painted', unit: 'ms', goal: p95AtMost(50) },
  cash: { what: 'Cash tapped, to the summary page', unit: 'ms', goal: p95AtMost(300) },
  reloadOnline: { what: 'Reload to a usable PIN pad, online', unit: 'ms', goal: atMost(2000, 'ms') },
  reloadOffline: { what: 'Reload to a usable PIN pad, offline', unit: 'ms', goal: atMost(2000, 'ms') },
  firstLineOnline: { what: 'Reload, through the PIN, to the first line; online', unit: 'ms', goal: medianAtMost(1500) },
  firstLineOffline: { what: 'The same, offline', unit: 'ms', goal: medianAtMost(1500) },
  reloadFreeze: { what: '– longest freeze after a reload', unit: 'ms', goal: RESPONSIVE },
  nextTurn: { what: "OK on the PIN pad, to the counter's items painted", unit: 'ms', goal: p95AtMost(1000) },
  newDeviceRatio: {
    what: 'New device, to the first line, against a bare bulkPut',
    unit: '×',
    goal: medianAtMost(1.25, '×'),
  },
  newDevice: { what: '– from choosing the store to the line painted', unit: 'ms' },
  newDeviceFreeze: { what: '– longest freeze meanwhile', unit: 'ms', goal: RESPONSIVE },
  customersRatio: { what: 'First load of the customers, against a bare bulkPut', unit: '×', goal: atMost(1.3, '×') },
  customersLoad: { what: '– from the reply to the last row written', unit: 'ms' },
  customersBare: { what: '– the bare bulkPut', unit: 'ms' },
  customersReply: { what: '– waiting for the reply', unit: 'ms' },
  rebuildRatio: { what: 'Rebuilding the customer cache, against a bare bulkPut', unit: '×', goal: atMost(1.3, '×') },
  rebuildLoad: { what: '– emptying, and from the reply to the last row written', unit: 'ms' },
  historyFilter: { what: 'History with 5,000 rows: filter', unit: 'ms', goal: p95AtMost(60) },
  historySort: { what: 'History with 5,000 rows: sort', unit: 'ms', goal: p95AtMost(60) },
  historyPage: { what: 'History with 5,000 rows: next page', unit: 'ms', goal: p95AtMost(60) },
  historyLoad: { what: 'History with 5,000 rows: loaded and painted', unit: 'ms', goal: atMost(2000, 'ms') },
  historyFreeze: { what: '– longest freeze meanwhile', unit: 'ms', goal: RESPONSIVE },
  payLink: { what: 'Pay link opened in a new browser, to its card form', unit: 'ms', goal: p95AtMost(1500) },
  kioskSearch: { what: 'Kiosk: Search tapped, to the order page painted', unit: 'ms', goal: p95AtMost(300) },
  bookingWeek: { what: 'Online booking: week button, to its slots painted', unit: 'ms', goal: p95AtMost(300) },
  calendarWeek: { what: 'Due calendar: week button, to a past week painted', unit: 'ms', goal: p95AtMost(1500) },
  productivity: { what: 'Productivity over 13 months, from Refresh to painted', unit: 'ms', goal: p95AtMost(1500) },
  transactionsReport: { what: 'Transactions report of twelve months', unit: 'ms', goal: atMost(2000, 'ms') },
  multiStoreReport: { what: 'Multi-store transactions of 24 months', unit: 'ms', goal: atMost(2000, 'ms') },
  itemsReport: { what: 'Items report of twelve months', unit: 'ms', goal: atMost(2000, 'ms') },
  importPreview: {
    what: 'Import of 20,000 items: Continue, to the preview painted',
    unit: 'ms',
    goal: atMost(3000, 'ms'),
  },
  heapRatio: { what: 'Heap after 300 sales, against after 30', unit: '×', goal: atMost(1.2, '×') },
  heapEarly: { what: '– after 30', unit: 'MB' },
  heapLate: { what: '– after 300', unit: 'MB' },
  script: { what: 'Script sent before the PIN pad works (Brotli)', unit: 'kB', goal: atMost(350, 'kB') },
  scriptToLine: { what: 'Script sent before the first line (Brotli)', unit: 'kB', goal: atMost(520, 'kB') },
} satisfies Record<string, Row>;

export type RowName = keyof typeof ROWS;
/**
 * Partial, because a run may be limited to some scenes, and some rows are measured on the large
 * store only.
 */
export type Readings = Partial<Record<RowName, Samples>>;

interface Report {
  table: string;
  missed: string[];
}

/** A Markdown table of the rows that were measured. Goals are judged on the large store. */
export function report(demo: Readings, large: Readings): Report {
  const lines = [['What', 'Demo: median / p95', 'Large: median / p95', 'Large ÷ demo', 'Goal', 'Result']];
  const missed: string[] = [];
  // The cast restores the exact names, which `Object.entries` gives as plain strings, and makes
  // `goal` optional on every row.
  for (const [name, { what, unit, goal }] of Object.entries(ROWS) as [RowName, Row][]) {
    const [small, big] = [demo[name], large[name]];
    // A row appears as soon as one of the stores has samples; the other's cell is then left blank.
    if (!small && !big) continue;
    const isMissed = goal && big && !goal.isMet(big, small);
    if (isMissed) missed.push(what);
    // Compares the p95 of both stores: 20 ms and 25 ms give 1.25. Left blank where the demo's p95
    // is 0, which cannot be divided by, and for rows in ×, which are ratios already.
    const ratio = small && big && p95(small) && unit !== '×' ? (p95(big) / p95(small)).toFixed(2) : '';
    // Also says 'met' for a row that was not judged. The last cell therefore shows it only when
    // there are both a goal and large samples.
    const result = isMissed ? 'MISSED' : 'met';
    lines.push([what, figures(small, unit), figures(big, unit), ratio, goal?.text ?? '', goal && big ? result : '']);
  }
  return { table: markdownTable(lines), missed };
}

/** The script is missed by less than a kilobyte. */
const DECIMALS: Record<Row['unit'], number> = { ms: 0, MB: 0, kB: 1, '×': 2 };

function figures(samples: Samples | undefined, unit: Row['unit']): string {
  if (!samples) return '';
  // A single sample is shown once, not as its own median and p95. Samples of 12.4 and 30.6 ms
  // become '12 / 31 ms'. The rounding is for display only: 350.04 kB reads as 350.0 and still
  // misses a goal of 350.
  const values = samples.length > 1 ? [median(samples), p95(samples)] : samples;
  return `${values.map((value) => value.toFixed(DECIMALS[unit])).join(' / ')} ${unit}`;
}

/**
 * Every row needs as many cells as the heads, or measuring the widths fails.
 */
function markdownTable([heads, ...body]: string[][]): string {
  // Each column is as wide as its longest cell. Result is 6 wide, for 'Result' and 'MISSED', so
  // 'met' is padded with three spaces.
  const widths = heads.map((_, column) => Math.max(...[heads, ...body].map((cells) => cells[column].length)));
  // Every line ends in a bar, by which `recordRun` recognises the end of the table when it next
  // replaces it.
  return [heads, widths.map((width) => '-'.repeat(width)), ...body]
    .map((cells) => `| ${cells.map((cell, column) => cell.padEnd(widths[column])).join(' | ')} |`)
    .join('\n');
}
