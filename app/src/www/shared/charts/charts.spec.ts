/*
 * Checks the chart builders and the fitting as plain functions, and the `Echart` component in a
 * real browser. The plain tests compare options. The others go through `show`, which renders the
 * component and waits, because the library loads lazily and the chart appears some time after the
 * first render.
 */
import { render, setUpWidgets } from '@www/testing/render';
import { getInstanceByDom } from 'echarts/core';
import { describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { barChartOption, horizontalBarsChartOption, stackedBarChartOption } from './bar-charts';
import type { ChartOption } from './chart-basics';
import { fitToWidth, sliderWindow } from './chart-fitting';
import { Echart } from './echart';
import { pieChartOption, twoRingPieChartOption } from './pie-charts';

/**
 * If this were parsed as HTML, an `img` element would appear in the document, which the tooltip
 * test looks for.
 */
const HOSTILE = '<img src=x: onerror=alert(1)>';
const rows = (length: number) =>
  Array.from({ length }, (_, value) => ({ name: `Day ${value}`, value, inner: 1, outer: value }));
/**
 * ECharts marks its container with this attribute. Before that, the lookup on the body finds no
 * chart, so `expect.poll` can keep trying.
 */
const chart = () => getInstanceByDom(document.querySelector('[_echarts_instance_]') ?? document.body);

async function show(option: ChartOption) {
  const state = setUpWidgets();
  await render(Echart, { option, width: '800px', height: '400px' });
  await expect.poll(chart).toBeDefined();
  return state;
}

describe('charts', () => {
  // With 32 labelled rows at 800 px, 15 fit, so the window is 17 to 31. At 100 px the minimum of 7
  // gives 13 to 19. At 2000 px 71 would fit, yet the builder's own window of 9 to 39 stays, since
  // fitting never widens it.
  it.each([
    [28, 800, false, undefined],
    [31, 800, false, { startValue: 3, endValue: 30 }],
    [32, 800, true, { startValue: 17, endValue: 31 }],
    [20, 100, false, { startValue: 13, endValue: 19 }],
    [40, 2000, false, { startValue: 9, endValue: 39 }],
  ])('fits %i categories into %i px (labels: %s) as %j', (count, width, showDataLabel, expected) => {
    expect(sliderWindow(fitToWidth(barChartOption(rows(count), { showDataLabel }), width))).toEqual(expected);
  });

  // Two entries with the same empty name, 2 and 3, must become one series holding 5, beside the
  // total.
  it('adds up the entries of a stack that share a name', () => {
    const { series } = stackedBarChartOption([
      { name: 'Monday', series: [2, 3].map((value) => ({ name: '', value })) },
    ]);
    expect(series).toMatchObject([{ name: '', data: [5] }, { name: 'Total' }]);
  });

  // Ten amounts of 13 digits cannot stand side by side in 800 px. The spy records what is written
  // to the canvas: some amounts must appear, but fewer than ten.
  it('prints no amount over another', async () => {
    const written = new Set<string>();
    const drawing = vi.spyOn(CanvasRenderingContext2D.prototype, 'fillText');
    drawing.mockImplementation((text) => void written.add(text));
    const long = rows(10).map(({ name, value }) => ({ name, value: 1e12 + value + 1 }));
    await show(barChartOption(long, { showDataLabel: true, yFormat: String }));
    const amounts = () => long.filter(({ value }) => written.has(String(value))).length;
    await expect.poll(amounts).toBeGreaterThan(0);
    expect(amounts()).toBeLessThan(long.length);
    drawing.mockRestore();
  });

  // With the default limit of 12, 13 rows leave 11 as they are and join the last two, whose outer
  // values are 11 + 12 = 23.
  it('merges the rows past the slice limit', () => {
    const { series } = twoRingPieChartOption(rows(13), { showInner: false });
    const data = [...rows(11).map(({ name, value }) => ({ name, value })), { name: 'Other (2 items)', value: 23 }];
    expect(series).toMatchObject([{ radius: ['35%', '70%'], data }]);
  });

  // Each case pairs a chart with text that its tooltip must show. In the first, a series is itself
  // called "Total", and the sum must still be 2 + 3 = 5.
  it.each([
    [
      stackedBarChartOption([
        {
          name: HOSTILE,
          series: [
            { name: HOSTILE, value: 2 },
            { name: 'Total', value: 3 },
          ],
        },
      ]),
      'Total: 5',
    ],
    [horizontalBarsChartOption([HOSTILE], [{ name: 'Sales', data: [2], format: () => HOSTILE }]), `Sales: ${HOSTILE}`],
    [twoRingPieChartOption([{ name: HOSTILE, inner: 1, outer: 2 }], { innerName: HOSTILE }), 'share: 100%'],
    [pieChartOption([{ name: HOSTILE, value: 2 }]), HOSTILE],
    [barChartOption([{ name: HOSTILE, value: 2 }]), HOSTILE],
  ])('shows a hostile name as text in tooltip %#', async (option, text) => {
    await show(option);
    chart()?.dispatchAction({ type: 'showTip', seriesIndex: 0, dataIndex: 0 });
    await expect.element(page.getByText(text, { exact: false }).first()).toBeVisible();
    expect(document.querySelector('img')).toBeNull();
  });

  // At 800 px 28 of the 40 categories fit, so the chart opens on 0 to 27 and moves to 12 to 39. A
  // change of theme must dispose of the old chart, not merely restyle it.
  it('opens on the first categories, scrolls to the last, and is made anew in the other theme', async () => {
    const state = await show(barChartOption(rows(40)));
    const window = () => sliderWindow(chart()?.getOption() as ChartOption);
    expect(window()).toEqual({ startValue: 0, endValue: 27 });
    await expect.poll(window).toEqual({ startValue: 12, endValue: 39 });

    const light = chart();
    state.selectedThemeType = 'Dark';
    await expect.poll(() => light?.isDisposed()).toBe(true);
    expect(chart()?.getOption()).toMatchObject({ darkMode: true, backgroundColor: 'transparent' });
  });
});
