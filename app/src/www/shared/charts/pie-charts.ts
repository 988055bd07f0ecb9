/*
 * Builds ECharts options for a pie or doughnut of one measure, and for a pie that shows two
 * measures of the same rows as rings. The second first shortens the rows with `mergeRest`; slices
 * and tooltip both read that shortened list, so a slice's index finds its row. Null or undefined
 * rows give a pie without slices.
 */
import { escapeHtml } from '@core/utilities/escape-html';
import type { PieSeriesOption } from 'echarts';
import {
  bold,
  type ChartItem,
  type ChartOption,
  type ChartRow,
  colorsOr,
  formatted,
  PALETTE,
  sum,
  tooltipLines,
  type ValueFormat,
} from './chart-basics';

export interface PieOptions {
  colors?: readonly string[];
  legend?: boolean;
  doughnut?: boolean;
  labels?: boolean;
}

export interface TwoRingRow {
  name: string;
  inner: number;
  outer: number;
}

export interface TwoRingOptions {
  maxSlices?: number;
  innerName?: string;
  outerName?: string;
  innerFormat?: ValueFormat;
  outerFormat?: ValueFormat;
  showInner?: boolean;
  showOuter?: boolean;
}

interface Ring {
  field: 'inner' | 'outer';
  name: string;
  format?: ValueFormat;
}

// Short lines leave room for the labels on a phone.
const labelLine = { length: 8, length2: 4 };
// On a device without Chinese letters, the library takes lines of text to be lower than they are.
const minMargin = 8;
const namedLabel = (format?: ValueFormat) => ({
  minMargin,
  // Without a format the number is written as it is, and a missing value as 0.
  formatter: ({ name, value }: ChartItem) => `${name}: ${formatted(value, format)}`,
});

export function pieChartOption(
  rows: readonly ChartRow[] | null | undefined,
  { colors, legend = false, doughnut, labels = true }: PieOptions = {},
): ChartOption {
  // Copying just the name and value keeps other fields of a row, which ECharts might read as slice
  // settings, out of the data.
  const pie: PieSeriesOption = {
    type: 'pie',
    center: ['50%', '48%'],
    radius: doughnut ? ['40%', '70%'] : '70%',
    data: rows?.map(({ name, value }) => ({ name, value })) ?? [],
    labelLine,
    label: { show: labels, ...namedLabel() },
    emphasis: { itemStyle: { shadowBlur: 10, shadowOffsetX: 0, shadowColor: 'rgba(0, 0, 0, 0.3)' } },
  };
  return {
    color: colorsOr(colors),
    tooltip: { trigger: 'item', confine: true },
    legend: { show: legend, type: 'scroll', bottom: 0 },
    series: [pie],
  };
}

/** Two measures of the same rows. Sort them by size first: those past the limit become one slice. */
export function twoRingPieChartOption(
  allRows: readonly TwoRingRow[] | null | undefined,
  options: TwoRingOptions = {},
): ChartOption {
  const { maxSlices = 12, showInner = true, showOuter = true } = options;
  const rows = mergeRest(allRows ?? [], maxSlices);
  const inner: Ring = { field: 'inner', name: options.innerName ?? '', format: options.innerFormat };
  const outer: Ring = { field: 'outer', name: options.outerName ?? '', format: options.outerFormat };
  // Both rings take their slices from the same rows in the same order, so one index means the same
  // row in either.
  const draw = ({ field, name, format }: Ring, radius: string[]): PieSeriesOption => ({
    type: 'pie',
    name,
    radius,
    labelLine,
    label: namedLabel(format),
    data: rows.map((row) => ({ name: row.name, value: row[field] })),
  });
  // The inner ring has no room for names beside its slices, so its labels lie inside and give the
  // value alone.
  const insideLabel = {
    minMargin,
    position: 'inner',
    formatter: ({ value }: ChartItem) => formatted(value, inner.format),
  } as const;
  // Two rings share the radius, with a gap from 42% to 55%. A single ring becomes a doughnut from
  // 35% to 70% with full labels; with both turned off there is no series.
  const series =
    showInner && showOuter
      ? [{ ...draw(inner, ['0%', '42%']), label: insideLabel }, draw(outer, ['55%', '72%'])]
      : [...(showInner ? [inner] : []), ...(showOuter ? [outer] : [])].map((ring) => draw(ring, ['35%', '70%']));

  // The tooltip gives both measures of the row, even when one ring is hidden. The share is that of
  // the ring under the pointer. Names and formatted values are escaped because the result is HTML.
  const formatter = tooltipLines(([{ dataIndex, seriesName, percent }]) => [
    bold(rows[dataIndex].name),
    ...[inner, outer].map(({ field, name, format }) =>
      escapeHtml(`${name}: ${formatted(rows[dataIndex][field], format)}`),
    ),
    escapeHtml(`${seriesName} share: ${percent}%`),
  ]);
  return { color: PALETTE, tooltip: { trigger: 'item', confine: true, formatter }, series };
}

/**
 * The result has at most `limit` entries, the merged slice included, so `limit` must be at least
 * 1. With 13 rows and a limit of 12, rows 0 to 10 stay and the last two become "Other (2 items)".
 * The rest is simply the tail, hence the need for sorted input.
 */
function mergeRest(rows: readonly TwoRingRow[], limit: number): readonly TwoRingRow[] {
  if (rows.length <= limit) return rows;
  const rest = rows.slice(limit - 1);
  const total = (field: Ring['field']) => sum(rest.map((row) => row[field]));
  return [
    ...rows.slice(0, limit - 1),
    { name: `Other (${rest.length} items)`, inner: total('inner'), outer: total('outer') },
  ];
}
