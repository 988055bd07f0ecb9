/*
 * Adapts a finished chart option to the place where it is drawn: how many categories fit the
 * width, and which text colour suits the page. Each function returns a new option or the one it
 * was given and leaves its input unchanged, so the same description can be fitted again at another
 * width. `fitToWidth` reads a window already present through `sliderWindow` and narrows it with
 * `withWindow`, or else builds one with `scrollingZoom`.
 */
import { type ChartOption, listOf, marginAboveZoom, scrollingZoom } from './chart-basics';

const MIN_VISIBLE = 7;
const PLAIN_CATEGORY_PX = 28;
const LABELLED_CATEGORY_PX = 52;

export interface ZoomWindow {
  startValue: number;
  endValue: number;
}

/** The categories that the slider under the chart shows, when it has one. */
export function sliderWindow(option: ChartOption): ZoomWindow | undefined {
  const slider = listOf(option.dataZoom).find(({ type, xAxisIndex }) => type === 'slider' && xAxisIndex !== undefined);
  return slider && { startValue: Number(slider.startValue), endValue: Number(slider.endValue) };
}

export function withWindow(option: ChartOption, window: ZoomWindow): ChartOption {
  // The slider and the inside zoom must get the same window, or they would disagree about what is
  // in view.
  return { ...option, dataZoom: listOf(option.dataZoom).map((zoom) => ({ ...zoom, ...window })) };
}

/** Scrolls instead of squeezing more categories into the width than can be read. It never widens a window. */
export function fitToWidth(option: ChartOption, width: number): ChartOption {
  const [axis, ...otherAxes] = listOf(option.xAxis);
  // Horizontal bars, pies and charts with several x axes count as 0 categories and come back
  // unchanged.
  const count = axis?.type === 'category' && !otherAxes.length ? (axis.data?.length ?? 0) : 0;
  if (!count || !width) return option;

  const hasLabels = listOf(option.series).some((series) => series.type === 'bar' && series.label?.show);
  // At 800 px this gives floor(800 / 28) = 28 plain categories, or floor(800 / 52) = 15 with
  // labels; at 100 px the minimum of 7 applies.
  const visible = Math.max(MIN_VISIBLE, Math.floor(width / (hasLabels ? LABELLED_CATEGORY_PX : PLAIN_CATEGORY_PX)));
  const window = sliderWindow(option);
  if (window)
    return withWindow(option, { ...window, startValue: Math.max(window.startValue, window.endValue - visible + 1) });
  if (count <= visible) return option;

  const hasLegend = listOf(option.legend).some(({ show }) => show !== false);
  // The zoom slider takes room at the bottom, so the first grid keeps its other settings but gets
  // a larger margin.
  const grid = { ...listOf(option.grid).at(0), bottom: marginAboveZoom(hasLegend) };
  return { ...option, grid, dataZoom: scrollingZoom(count, visible, hasLegend) };
}

/** Gives the chart the text colour of its surroundings, wherever it sets none of its own. */
export function withTextColor(option: ChartOption, color: string): ChartOption {
  const clear = { backgroundColor: 'transparent', ...option };
  if (!color) return clear;
  // The spread comes after `color`, so a colour that the part sets itself wins.
  const tinted = <Part extends object>(parts: Part | Part[], ...styles: (keyof Part)[]): Part[] =>
    listOf(parts).map((part) => ({
      ...part,
      ...Object.fromEntries(styles.map((style) => [style, { color, ...part[style] }])),
    }));

  const { xAxis, yAxis, legend, textStyle } = option;
  return {
    ...clear,
    textStyle: { color, ...textStyle },
    ...(xAxis && { xAxis: tinted(xAxis, 'axisLabel', 'nameTextStyle') }),
    ...(yAxis && { yAxis: tinted(yAxis, 'axisLabel', 'nameTextStyle') }),
    ...(legend && { legend: tinted(legend, 'textStyle') }),
  };
}
