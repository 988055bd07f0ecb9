/*
 * Loads a help page by the permalink in the address and saves what was edited. A change of the
 * route's parameters runs load, which puts the record opened by the writer into currentPage and
 * picks the editing mode. After a save the address follows the permalink, which may have been
 * edited too.
 */
import { Location } from '@angular/common';
import { Component, DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import type { Page } from '@model/links/page';
import { ModelFactory } from '@model/model-factory';
import { AnchorClickDirective } from '@shared/directives/anchor-click-directive';
import { HtmlEditor } from '@shared/html-editor/html-editor';
import { KIT } from '@shared/kit';
import { LatestLoad } from '@shared/load-state/latest-load';
import { RecordWriter } from '@shared/records/record-writer';
import { helpAddress, PublishedPages } from '../published-pages';

@Component({
  selector: 'page-edit',
  imports: [AnchorClickDirective, HtmlEditor, KIT],
  templateUrl: './page-edit.html',
  host: { class: 'page', role: 'main' },
})
export class PageEdit {
  readonly #destroyRef = inject(DestroyRef);
  readonly #factory = inject(ModelFactory);
  readonly #pages = inject(PublishedPages);
  readonly #route = inject(ActivatedRoute);
  readonly #writer = inject(RecordWriter);
  protected readonly location = inject(Location);

  protected readonly currentPage = signal<Page | undefined>(undefined);
  protected readonly editMode = signal<'text' | 'html'>('text');
  protected readonly loads = new LatestLoad({ showsEveryFailure: true });
  protected readonly helpAddress = helpAddress;

  constructor() {
    this.#route.paramMap.pipe(takeUntilDestroyed()).subscribe(() => void this.load());
  }

  protected async load(): Promise<void> {
    // A missing permalink becomes empty, for which PublishedPages answers null without a call.
    const page = await this.loads.run(this.#pages.get(this.#route.snapshot.paramMap.get('permalink') ?? ''));
    if (!page) return;
    // A copy equal to the factory's default counts as not yet written. It opens in HTML mode, as
    // does a copy that contains an html tag.
    const isUnwritten = page.Copy === this.#factory.createPage().Copy;
    this.editMode.set(isUnwritten || page.Copy.includes('<html>') ? 'html' : 'text');
    this.currentPage.set(this.#writer.open(page));
  }

  protected async save(): Promise<void> {
    const page = this.currentPage();
    // The permalink needs a character other than dots and white space: "a.b" passes, ".." does
    // not. PublishedPages looks up no permalink made of dots alone, so such a page could not be
    // opened here again.
    if (!page || !/[^.\s]/.test(page.Permalink)) return;
    const failed = 'The page could not be saved.';
    const saved = await this.#writer.save(this.currentPage, { failed });
    // Once the component is destroyed, the address belongs to another screen and must not be
    // replaced.
    if (!saved || this.#destroyRef.destroyed) return;
    // Or a reload would ask for the page by its old permalink.
    this.location.replaceState(`/pages/${encodeURIComponent(saved.record.Permalink)}/edit`);
  }
}
