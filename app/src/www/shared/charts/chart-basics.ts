import { escapeHtml } from '@core/utilities/escape-html';
import type {
  DataZoomComponentOption,
  DefaultLabelFormatterCallbackParams,
  EChartsOption,
  TooltipComponentFormatterCallbackParams,
} from 'echarts';

export type ChartOption = EChartsOption;
/** What the library says about a bar or slice under the pointer. */
export type ChartItem = DefaultLabelFormatterCallbackParams;
export type ValueFormat = (value: number) => string;

export interface ChartRow {
  name: string;
  value: number;
}

export const PALETTE = [
  '#FAC51D',
  '#66BD6D',
  '#FAA026',
  '#29BB9C',
  '#E96B56',
  '#55ACD2',
  '#B7332F',
  '#2C83C9',
  '#9166B8',
  '#92E7E8',
];

/** Axis labels lie inside the margins. */
export const LABELS_INSIDE = { outerBoundsMode: 'same', outerBoundsContain: 'axisLabel' } as const;
/** The wheel and a drag move the window; neither resizes it. */
export const INSIDE_ZOOM = {
  type: 'inside',
  zoomOnMouseWheel: false,
  moveOnMouseWheel: true,
  moveOnMouseMove: true,
} as const;

export function colorsOr(colors: readonly string[] | undefined): string[] {
  return colors?.length ? [...colors] : PALETTE;
}

export function formatted(value: unknown, format: ValueFormat | undefined): string {
  const number = Number(value ?? 0);
  return format ? format(number) : String(number);
}

export function sum(values: readonly unknown[]): number {
  return values.reduce<number>((total, value) => total + (Number(value) || 0), 0);
}

export function listOf<T>(value: T | T[] | undefined): T[] {
  if (value === undefined) return [];
  return Array.isArray(value) ? value : [value];
}

/** A window on the last `visible` categories. */
export function scrollingZoom(count: number, visible: number, hasLegend: boolean): DataZoomComponentOption[] {
  const window = { xAxisIndex: 0, startValue: Math.max(0, count - visible), endValue: count - 1 };
  return [
    { type: 'slider', ...window, height: 20, bottom: hasLegend ? 32 : 8, brushSelect: false },
    { ...INSIDE_ZOOM, ...window },
  ];
}

export const marginAboveZoom = (hasLegend: boolean) => (hasLegend ? 64 : 40);

// Tooltips are HTML, and their names come from customers, items and staff: every text is escaped.

export const bold = (text: string) => `<b>${escapeHtml(text)}</b>`;

export function seriesLine({ marker, seriesName = '', value }: ChartItem, format: ValueFormat | undefined): string {
  return (typeof marker === 'string' ? marker : '') + escapeHtml(`${seriesName}: ${formatted(value, format)}`);
}

export function tooltipLines(lines: (items: ChartItem[]) => string[]) {
  return (items: TooltipComponentFormatterCallbackParams) => lines(listOf(items)).join('<br/>');
}
