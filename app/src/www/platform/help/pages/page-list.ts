/*
 * Lists the help pages by title and lets the user add or delete them. The pages signal is filled
 * from storage by load. Adding saves a new page and goes on to its editor, while deleting takes
 * the page out of the signal without another load.
 */
import { Component, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import type { Row } from '@core/storage/row';
import { StorageProvider } from '@core/storage/storage-provider';
import { escapeHtml } from '@core/utilities/escape-html';
import { fillAll } from '@model/entity';
import type { Page } from '@model/links/page';
import { ModelFactory } from '@model/model-factory';
import { orderBy } from '@model/pipes/order-by';
import { AnchorClickDirective } from '@shared/directives/anchor-click-directive';
import { KIT } from '@shared/kit';
import { LatestLoad } from '@shared/load-state/latest-load';
import { RecordWriter } from '@shared/records/record-writer';
import { helpAddress } from '../published-pages';

@Component({
  selector: 'app-pageList',
  imports: [AnchorClickDirective, KIT],
  templateUrl: './page-list.html',
  host: { class: 'page', role: 'main' },
})
export class PageList {
  readonly #factory = inject(ModelFactory);
  readonly #router = inject(Router);
  readonly #storage = inject(StorageProvider);
  readonly #writer = inject(RecordWriter);

  protected readonly pages = signal<Page[]>([]);
  protected readonly loads = new LatestLoad();
  protected readonly helpAddress = helpAddress;

  constructor() {
    void this.load();
  }

  protected async load(): Promise<void> {
    const rows = await this.loads.run(this.#storage.getCollection<Row<Page>[]>('pages', '', ''));
    // Anything but an array leaves the list as it was. The rows are filled into pages made by the
    // factory before they are sorted.
    if (Array.isArray(rows)) this.pages.set(orderBy(fillAll(this.#factory.createPage, rows), 'Title'));
  }

  protected async add(): Promise<void> {
    // The page is saved with its defaults before anything is typed, because the editor loads it by
    // permalink from the back-end.
    const saved = await this.#writer.save(this.#factory.createPage(), { failed: 'The page could not be added.' });
    if (saved) await this.#router.navigate(['/pages', saved.record.Permalink, 'edit']);
  }

  protected async delete(page: Page): Promise<void> {
    // Escaped, so that a title with < or & adds no markup to the question.
    const text = `Are you sure you want to delete "${escapeHtml(page.Title)}" page?`;
    const failed = 'The page could not be deleted.';
    const confirm = { title: 'Delete page', text, yes: 'Yes, delete page' };
    // The page leaves the list only after the writer reports success. It is found by PageId, so
    // this also works if the list was loaded again in the meantime.
    if (await this.#writer.delete(page, { confirm, failed, refused: failed }))
      this.pages.update((pages) => pages.filter(({ PageId }) => PageId !== page.PageId));
  }
}
