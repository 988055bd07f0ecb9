import {
  afterRenderEffect,
  Component,
  computed,
  contentChildren,
  Directive,
  ElementRef,
  inject,
  input,
  linkedSignal,
  model,
  TemplateRef,
} from '@angular/core';
import { MatSortModule } from '@angular/material/sort';
import { KIT } from '@shared/kit';
import { injectIsPhone } from '../frame/view-width';
import { type ReportColumn, UNSORTED } from './report-column';

/** More than fill any screen. Further rows are drawn as the end comes near. */
const ROWS_AT_A_TIME = 100;
const NEAR_END_PX = 1500;

/** `<ng-template reportCell="key" let-row>` draws the cells of a column; with `part="header"`, its header. */
@Directive({ selector: 'ng-template[reportCell]' })
export class ReportCell {
  readonly reportCell = input.required<string>();
  readonly part = input<'cell' | 'header'>('cell');
  readonly template = inject<TemplateRef<unknown>>(TemplateRef);
}

/** The button at the end of each row, which is an arrow on a phone. */
export interface RowAction<Row> {
  label: string;
  run: (row: Row) => unknown;
}

/** A report's figures in a card that scrolls, with the header and the totals kept in view. */
@Component({
  selector: 'report-table',
  imports: [KIT, MatSortModule],
  templateUrl: './report-table.html',
  styleUrl: './report-table.scss',
  host: {
    class: 'card flush',
    role: 'region',
    tabindex: '0',
    '[attr.aria-label]': 'label()',
    // The edge that fades on other cards would hide the pinned columns.
    '[style.animation]': 'hasPinnedEnd() ? "none" : null',
    '(scroll)': 'drawMoreNearEnd()',
  },
})
export class ReportTable<Row> {
  readonly label = input.required<string>();
  readonly columns = input.required<readonly ReportColumn<Row>[]>();
  /** In the order to show: the owner applies `sort`, with `sortRows`. */
  readonly rows = input.required<readonly Row[]>();
  readonly sort = model(UNSORTED);
  readonly action = input<RowAction<Row>>();
  /** What a click on a row does, outside its controls. */
  readonly openRow = input<(row: Row) => unknown>();

  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #limit = linkedSignal({ source: this.rows, computation: () => ROWS_AT_A_TIME });
  private readonly cells = contentChildren(ReportCell);

  protected readonly isPhone = injectIsPhone();
  protected readonly drawnRows = computed(() => this.rows().slice(0, this.#limit()));
  protected readonly hasPinnedEnd = computed(
    () => !!this.action() || this.columns().some(({ pinned }) => pinned === 'end'),
  );
  protected readonly hasFooter = computed(() => this.columns().some(({ footer }) => footer !== undefined));

  constructor() {
    afterRenderEffect(() => {
      this.sort();
      this.scrollToTop();
    });
  }

  scrollToTop(): void {
    this.#host.scrollTop = 0;
  }

  protected templateOf({ key }: ReportColumn<Row>, part: 'cell' | 'header') {
    return this.cells().find((cell) => cell.reportCell() === key && cell.part() === part)?.template;
  }

  protected classOf({ kind, pinned }: ReportColumn<Row>): string {
    return [kind === 'figure' ? 'amount' : kind, pinned && `pinned-${pinned}`].filter(Boolean).join(' ');
  }

  protected rowClicked(row: Row, { target }: Event): void {
    if (!(target as Element).closest('.controls')) this.openRow()?.(row);
  }

  protected drawMoreNearEnd(): void {
    const { scrollHeight, scrollTop, clientHeight } = this.#host;
    if (scrollHeight - scrollTop - clientHeight > NEAR_END_PX || this.#limit() >= this.rows().length) return;
    this.#limit.update((limit) => limit + ROWS_AT_A_TIME);
  }
}
