import { Component, input } from '@angular/core';
import { MatPaginator, type PageEvent } from '@angular/material/paginator';
import { KIT } from '@shared/kit';
import { PAGE_SIZES, type PagedRows } from './paged-rows';

type Paging = Pick<
  PagedRows<unknown>,
  'status' | 'shown' | 'isLoading' | 'pageIndex' | 'pageSize' | 'totalCount' | 'pageChanged' | 'reload'
>;

/** The frame of a paged table: its states, its scrolling area and its paginator. The table is its content. */
@Component({
  selector: 'paged-table',
  imports: [KIT, MatPaginator],
  host: { class: 'page' },
  templateUrl: './paged-table.html',
  styles: `
    .rows {
      flex: 1;
      overflow: auto;
    }
    mat-paginator {
      border-block-start: var(--app-border);
    }
  `,
})
export class PagedTable {
  readonly list = input.required<Paging>();
  readonly emptyIcon = input.required<string>();
  readonly emptyText = input.required<string>();

  protected readonly pageSizes = PAGE_SIZES;

  protected async pageChanged(event: PageEvent, paginator: MatPaginator, area: HTMLElement): Promise<void> {
    await this.list().pageChanged(event);
    // The paginator has moved on by itself, also when the page could not be loaded.
    paginator.pageIndex = this.list().pageIndex();
    area.scrollTop = 0;
  }
}
