import { computed, signal } from '@angular/core';
import type { PageEvent } from '@angular/material/paginator';
import type { LoadStatus } from '@shared/load-state/load-state';

export const PAGE_SIZES = [10, 25, 50, 100];

/** The query's keys, in the order that the back-end expects. */
export interface Slice {
  pageSize: number;
  skip: number;
}

export interface Page<Row> {
  rows: Row[];
  totalCount: number;
}

/** A list that the back-end hands out page by page. It keeps what was loaded, and each load supersedes those before. */
export class PagedRows<Row, Reply extends Page<Row> = Page<Row>> {
  readonly rows = signal<Row[]>([]);
  readonly pageIndex = signal(0);
  readonly pageSize = signal(PAGE_SIZES[0]);
  readonly totalCount = signal(0);
  readonly isLoading = signal(false);
  readonly lastReply = signal<Reply | undefined>(undefined);
  readonly hasFailed = signal(false);

  readonly shown = computed(() =>
    this.rows()
      .slice(this.pageIndex() * this.pageSize())
      .slice(0, this.pageSize()),
  );
  readonly hasMore = computed(() => this.rows().length < this.totalCount());
  readonly status = computed<LoadStatus>(() => {
    if (this.rows().length) return 'ready';
    if (this.isLoading()) return 'loading';
    return this.hasFailed() ? 'failed' : 'ready';
  });

  readonly #fetch: (slice: Slice) => Promise<Reply | null>;
  readonly #onFailure?: () => void;
  #loadToken = 0;

  constructor(fetch: (slice: Slice) => Promise<Reply | null>, onFailure?: () => void) {
    this.#fetch = fetch;
    this.#onFailure = onFailure;
  }

  /** Drops the rows and starts again from the first. */
  async reload(pageSize = this.pageSize()): Promise<void> {
    this.rows.set([]);
    this.lastReply.set(undefined);
    this.pageIndex.set(0);
    this.pageSize.set(pageSize);
    await this.loadMore();
  }

  async pageChanged({ pageIndex, pageSize }: Pick<PageEvent, 'pageIndex' | 'pageSize'>): Promise<void> {
    if (pageSize !== this.pageSize()) return this.reload(pageSize);
    const missing = (pageIndex + 1) * pageSize - this.rows().length;
    if (missing > 0 && this.hasMore() && !(await this.loadMore(Math.max(missing, pageSize)))) return;
    const lastPage = Math.max(0, Math.ceil(this.rows().length / pageSize) - 1);
    this.pageIndex.set(Math.min(pageIndex, lastPage));
  }

  /** Goes on after the rows held, so that rows added or removed here never make it pass one over. */
  loadMore(pageSize = this.pageSize()): Promise<boolean> {
    return this.#load({ pageSize, skip: this.rows().length });
  }

  /** Reads the rows held again, and stays on the page. */
  refresh(): Promise<boolean> {
    return this.#load({ pageSize: Math.max(this.rows().length, this.pageSize()), skip: 0 });
  }

  prepend(row: Row): void {
    this.rows.update((rows) => [row, ...rows]);
    this.totalCount.update((count) => count + 1);
  }

  /** The page closes the gap, from the back-end if need be. */
  async remove(isGone: (row: Row) => boolean): Promise<void> {
    this.rows.update((rows) => rows.filter((row) => !isGone(row)));
    await this.pageChanged({ pageIndex: this.pageIndex(), pageSize: this.pageSize() });
    if (!this.shown().length) this.pageIndex.update((index) => Math.max(0, index - 1));
  }

  async #load(slice: Slice): Promise<boolean> {
    const token = ++this.#loadToken;
    this.isLoading.set(true);
    const reply = await this.#fetch(slice);
    if (token !== this.#loadToken) return false;

    this.isLoading.set(false);
    this.hasFailed.set(!reply);
    if (!reply) {
      this.#onFailure?.();
      return false;
    }
    this.rows.update((rows) => (slice.skip ? [...rows, ...reply.rows] : reply.rows));
    this.totalCount.set(reply.totalCount);
    this.lastReply.set(reply);
    return true;
  }
}
