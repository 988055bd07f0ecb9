/*
 * Builds ECharts options for plain, stacked and horizontal bar charts from rows of names and
 * values. The plain and stacked builders prepare their series and share one function for axes,
 * grid, legend and zoom; the horizontal one lays out its own, since its categories run along the
 * vertical axis. Nothing here draws or keeps state: a builder returns a fresh option object, and
 * missing rows give an empty chart.
 */
import { escapeHtml } from '@core/utilities/escape-html';
import type { BarSeriesOption } from 'echarts';
import {
  bold,
  type ChartItem,
  type ChartOption,
  type ChartRow,
  colorsOr,
  formatted,
  INSIDE_ZOOM,
  LABELS_INSIDE,
  marginAboveZoom,
  scrollingZoom,
  seriesLine,
  sum,
  tooltipLines,
  type ValueFormat,
} from './chart-basics';

/**
 * An axis label shows only when its flag is set as well as its text. The formats change what is
 * displayed, while the categories and values in the chart stay raw.
 */
export interface AxisChartOptions {
  colors?: readonly string[];
  legend?: boolean;
  showXAxisLabel?: boolean;
  xAxisLabel?: string;
  showYAxisLabel?: boolean;
  yAxisLabel?: string;
  xFormat?: (category: string) => string;
  yFormat?: ValueFormat;
  showDataLabel?: boolean;
}

/**
 * One stack. Rows may name different series in a different order: segments are matched by name,
 * and repeated names within a row are added up.
 */
export interface StackedRow {
  name: string;
  series: readonly ChartRow[];
}

export interface HorizontalSeries {
  name: string;
  /** One value for each category. */
  data: readonly number[];
  /**
   * Series may differ in unit, since the chart gives each its own value axis.
   */
  format?: ValueFormat;
}

export interface HorizontalBarsOptions {
  maxVisible?: number;
  colors?: readonly string[];
  /** Which series show at first, by name. */
  selected?: Record<string, boolean>;
}

/**
 * With 31 categories the chart shows them together; the 32nd brings in the zoom bar and a larger
 * bottom margin.
 */
const MAX_UNZOOMED = 31;
/** Of a chart's height, the least that has room for an amount. */
const LEGIBLE_SHARE = 0.05;
/** Beside one tall bar all others are low, and their amounts stand in one line. */
const LABELS_APART = { labelLayout: { hideOverlap: true } } as const;
const CATEGORY_TOOLTIP = { trigger: 'axis', axisPointer: { type: 'shadow' }, confine: true } as const;

export function axisChartOption(categories: string[], series: BarSeriesOption[], options: AxisChartOptions = {}) {
  const { legend = false, xFormat, yFormat } = options;
  const needsZoom = categories.length > MAX_UNZOOMED;
  const plainMargin = legend ? '12%' : '3%';
  return {
    color: colorsOr(options.colors),
    tooltip: { ...CATEGORY_TOOLTIP, valueFormatter: (value) => formatted(value, yFormat) },
    legend: { show: legend, type: 'scroll', bottom: 0 },
    grid: {
      left: '3%',
      right: '4%',
      top: '8%',
      bottom: needsZoom ? marginAboveZoom(legend) : plainMargin,
      ...LABELS_INSIDE,
      outerBoundsContain: 'all',
    },
    ...(needsZoom && { dataZoom: scrollingZoom(categories.length, MAX_UNZOOMED, legend) }),
    xAxis: {
      type: 'category',
      data: categories,
      name: options.showXAxisLabel ? options.xAxisLabel : undefined,
      nameLocation: 'middle',
      nameGap: 32,
      axisLabel: { formatter: (category: string) => xFormat?.(category) ?? category },
    },
    yAxis: {
      type: 'value',
      name: options.showYAxisLabel ? options.yAxisLabel : undefined,
      axisLabel: { formatter: (value: number) => formatted(value, yFormat) },
    },
    series,
  } satisfies ChartOption;
}

export function barChartOption(
  rows: readonly ChartRow[] | null | undefined,
  options: AxisChartOptions = {},
): ChartOption {
  const bars: BarSeriesOption = {
    type: 'bar',
    ...LABELS_APART,
    data: rows?.map(({ value }) => value) ?? [],
    label: { ...valueLabel(!!options.showDataLabel, options.yFormat), position: 'top' },
  };
  return axisChartOption(rows?.map(({ name }) => name) ?? [], [bars], options);
}

export function stackedBarChartOption(
  stacks: readonly StackedRow[] | null | undefined,
  options: AxisChartOptions = {},
): ChartOption {
  const rows = stacks ?? [];
  // The set keeps the order of first appearance, which fixes the order of segments, colours and
  // legend entries.
  const names = [...new Set(rows.flatMap(({ series }) => series.map(({ name }) => name)))];
  const totals = rows.map(({ series }) => sum(series.map(({ value }) => value)));
  // With a highest stack of 200 the limit is 10, so a segment of 8 goes without its amount.
  // Without rows the maximum is -Infinity, which does no harm because there are no segments to
  // label.
  const legible = LEGIBLE_SHARE * Math.max(...totals);
  // A lone series gets no segment labels, as its amount would repeat the total above it. Each
  // segment needs one value per row, in row order, because ECharts matches bars to categories by
  // index.
  const segments = names.map((name): BarSeriesOption => ({
    name,
    type: 'bar',
    stack: 'total',
    emphasis: { focus: 'series' },
    label: valueLabel(!!options.showDataLabel && names.length > 1, options.yFormat, legible),
    data: rows.map(({ series }) => sum(series.filter((entry) => entry.name === name).map(({ value }) => value))),
  }));

  // The totals series must come last: it then sits on top of the stack, and its index equals
  // names.length, which the tooltip filter below relies on.
  const chart = axisChartOption(
    rows.map(({ name }) => name),
    [...segments, totalsAbove(totals, options.yFormat)],
    options,
  );
  const formatter = tooltipLines((items) =>
    stackTooltip(
      items.filter(({ seriesIndex }) => seriesIndex !== names.length),
      options,
    ),
  );
  // Listing the names keeps the helper series "Total" out of the legend. The tooltip replaces the
  // shared one, which would show that series with its value of 0.
  return { ...chart, legend: { ...chart.legend, data: names }, tooltip: { ...CATEGORY_TOOLTIP, formatter } };
}

export function horizontalBarsChartOption(
  categories: readonly string[] | null | undefined,
  seriesList: readonly HorizontalSeries[],
  { maxVisible = 12, colors, selected = {} }: HorizontalBarsOptions = {},
): ChartOption {
  // The axis runs upwards, and the first category belongs at the top.
  const names = categories?.toReversed() ?? [];
  // Zoom starts above maxVisible. With 30 categories and a maximum of 12 the window covers indexes
  // 18 to 29, which after the reversal are the first twelve categories, at the top.
  const needsZoom = names.length > maxVisible;
  const window = {
    yAxisIndex: 0,
    startValue: names.length - maxVisible,
    endValue: names.length - 1,
    filterMode: 'none',
  } as const;
  // The first bar that shows names its category, for those below it too.
  const naming = seriesList.find(({ name }) => selected[name] !== false);
  // Formats are found by series name, so series that share a name would both get the first one's
  // format.
  const formatOf = (item: ChartItem) => seriesList.find(({ name }) => name === item.seriesName)?.format;
  const formatter = tooltipLines((items) => [
    bold(items.at(0)?.name ?? ''),
    ...items.map((item) => seriesLine(item, formatOf(item))),
  ]);
  // The category axis hides its labels because the names stand in the bars. Each series points to
  // its own value axis by index, so both lists must keep the same order, and its data is reversed
  // to match the reversed names.
  return {
    color: colorsOr(colors),
    tooltip: { ...CATEGORY_TOOLTIP, formatter },
    legend: { bottom: 0, data: seriesList.map(({ name }) => name), selected },
    grid: { left: 8, right: needsZoom ? 48 : '4%', top: 24, bottom: 36, ...LABELS_INSIDE },
    xAxis: seriesList.map(({ format }, index) => ({
      type: 'value',
      position: index === 0 ? 'bottom' : 'top',
      splitLine: { show: index === 0 },
      axisLabel: { hideOverlap: true, formatter: (value: number) => formatted(value, format) },
    })),
    yAxis: { type: 'category', data: names, axisLabel: { show: false }, axisTick: { show: false } },
    ...(needsZoom && {
      dataZoom: [
        { type: 'slider', ...window, width: 20, right: 8, brushSelect: false },
        { ...INSIDE_ZOOM, ...window },
      ],
    }),
    series: seriesList.map(({ name, data, format }, xAxisIndex) => ({
      name,
      type: 'bar',
      xAxisIndex,
      // Each has a line of its own for its label.
      barGap: 0,
      barCategoryGap: '10%',
      data: data.toReversed(),
      label: {
        show: true,
        position: 'insideLeft',
        // A label runs off a short bar, so it has to be legible on any ground.
        color: '#222',
        textBorderColor: '#fff',
        textBorderWidth: 2,
        // For a category "Rent" the naming series reads "Rent:  " and then its amount; the other
        // series show the amount alone.
        formatter: (item) => `${name === naming?.name ? `${item.name}:  ` : ''}${formatted(item.value, format)}`,
      },
    })),
  };
}

function valueLabel(show: boolean, format: ValueFormat | undefined, least = 0) {
  return {
    show,
    // The size is compared without its sign, so a large negative amount keeps its label. With the
    // default limit of 0 nothing is blanked.
    formatter: ({ value }: ChartItem) => (Math.abs(Number(value)) < least ? '' : formatted(value, format)),
  };
}

/** A bar of no height on top of each stack, whose label is the stack's total. */
function totalsAbove(totals: readonly number[], format: ValueFormat | undefined): BarSeriesOption {
  return {
    name: 'Total',
    type: 'bar',
    stack: 'total',
    silent: true,
    ...LABELS_APART,
    emphasis: { disabled: true },
    itemStyle: { color: 'transparent' },
    label: {
      show: true,
      position: 'top',
      fontWeight: 'bold',
      // The bar's own value is 0, so the amount is looked up by the row's index. For a stack of 30
      // and 20 the label shows 50.
      formatter: ({ dataIndex }) => formatted(totals[dataIndex], format),
    },
    data: totals.map(() => 0),
  };
}

function stackTooltip(items: ChartItem[], { xFormat, yFormat }: AxisChartOptions): string[] {
  // Once the totals entry is filtered out nothing may be left, and reading the first item's name
  // would then fail.
  if (!items.length) return [];
  return [
    escapeHtml(xFormat?.(items[0].name) ?? items[0].name),
    ...items.map((item) => seriesLine(item, yFormat)),
    bold(`Total: ${formatted(sum(items.map(({ value }) => value)), yFormat)}`),
  ];
}
