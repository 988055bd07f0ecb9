/*
 * Hosts one ECharts chart in an Angular component and keeps it in step with its option, size and
 * theme. After the first render `#start` loads the library and begins to observe the area; the
 * observer's first report with a real size leads through `#resized` to `#create`, which ends in
 * `#show`. Later, a changed description calls `#show` alone, while a changed theme goes through
 * `#create` again.
 */
import {
  afterNextRender,
  afterRenderEffect,
  Component,
  computed,
  DestroyRef,
  type ElementRef,
  inject,
  input,
  output,
  untracked,
  viewChild,
} from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { EChartsType } from 'echarts/core';
import type { ChartItem, ChartOption } from './chart-basics';
import { fitToWidth, sliderWindow, withTextColor, withWindow } from './chart-fitting';
import type { init } from './chart-library';

const REFIT_PX = 100;
const SCROLL_DELAY_MS = 700;

/** Draws what the chart builders describe. It fills its parent, which needs a height. */
@Component({
  selector: 'app-echart',
  template: '<div #area [style.width]="width()" [style.height]="height()"></div>',
  styles: `
    :host {
      display: block;
      inline-size: 100%;
      block-size: 100%;
      min-inline-size: 0;
    }
    div {
      contain: size;
    }
  `,
})
export class Echart {
  readonly option = input<ChartOption | null>();
  readonly width = input('100%');
  readonly height = input('100%');
  readonly chartClick = output<ChartItem>();
  /** Which series now show, by name. */
  readonly legendChange = output<Record<string, boolean>>();

  private readonly area = viewChild.required<ElementRef<HTMLElement>>('area');
  readonly #destroyRef = inject(DestroyRef);
  readonly #state = inject(StateProvider);
  readonly #isDark = computed(() => this.#state.selectedThemeType?.toLowerCase() === 'dark');
  /** An equal description is not drawn again. */
  readonly #key = computed(() => JSON.stringify(this.option()));
  readonly #sizes = new ResizeObserver(() => this.#resized());
  #init: typeof init | undefined;
  #chart: EChartsType | undefined;
  /**
   * The width at the last `#show`, not at the last resize, so that many small changes still add up
   * to a refit.
   */
  #fittedWidth = 0;
  #scroll: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    afterNextRender(() => void this.#start());
    afterRenderEffect(() => {
      // This read is what makes the effect run again on a change of theme; the rest is untracked.
      // Until the first chart exists, creation is left to the size observer.
      this.#isDark();
      if (this.#chart) untracked(() => this.#create());
    });
    afterRenderEffect(() => {
      this.#key();
      untracked(() => this.#show());
    });
    this.#destroyRef.onDestroy(() => {
      clearTimeout(this.#scroll);
      this.#sizes.disconnect();
      this.#chart?.dispose();
    });
  }

  get #area(): HTMLElement {
    return this.area().nativeElement;
  }

  async #start(): Promise<void> {
    this.#init = (await import('./chart-library')).init;
    // The component may have been destroyed while the library was loading; observing then would
    // outlive the cleanup below.
    if (!this.#destroyRef.destroyed) this.#sizes.observe(this.#area);
  }

  #resized(): void {
    const { clientWidth, clientHeight } = this.#area;
    // A hidden area has no size to draw in. The observer reports again once it gets one.
    if (!clientWidth || !clientHeight) return;
    if (!this.#chart) return this.#create();
    this.#chart.resize();
    // A chart fitted at 800 px is just resized up to 900 px; at 901 px its visible categories are
    // worked out anew.
    if (Math.abs(clientWidth - this.#fittedWidth) > REFIT_PX) this.#show();
  }

  #create(): void {
    // ECharts takes the theme at `init`, so a new theme needs a new instance, with its listeners
    // attached again.
    this.#chart?.dispose();
    this.#chart = this.#init?.(this.#area, this.#isDark() ? 'dark' : undefined);
    this.#chart?.on('click', (item) => this.chartClick.emit(item));
    this.#chart?.on('legendselectchanged', (event) =>
      this.legendChange.emit((event as { selected: Record<string, boolean> }).selected),
    );
    this.#show();
  }

  /** A chart that scrolls opens on its first categories and then moves to its last, to show that it does. */
  #show(): void {
    const chart = this.#chart;
    const option = this.option();
    if (!chart || !option) return;
    // A pending scroll belongs to the former option and would move the new one to the wrong
    // window.
    clearTimeout(this.#scroll);
    this.#fittedWidth = this.#area.clientWidth;

    const fitted = fitToWidth(withTextColor(option, getComputedStyle(this.#area).color), this.#fittedWidth);
    const window = sliderWindow(fitted);
    // Without a window, or with one that starts at 0, there is nothing to scroll to. `true`
    // replaces the former option instead of merging into it.
    if (!window?.startValue) return chart.setOption(fitted, true);
    // The opening window is as wide as the final one: 12 to 39 opens as 0 to 27.
    chart.setOption(withWindow(fitted, { startValue: 0, endValue: window.endValue - window.startValue }), true);
    this.#scroll = setTimeout(() => chart.dispatchAction({ type: 'dataZoom', ...window }), SCROLL_DELAY_MS);
  }
}
