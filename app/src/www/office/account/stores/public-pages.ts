/*
 * Joins the sections of PUBLIC_PAGES with the templates whose type matches theirs.
 */
import { Component, inject, input } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { Store } from '@model/store/store';
import { KIT } from '@shared/kit';
import { PUBLIC_PAGES } from './public-page-fields';

/** Which templates draw the pages that customers open from links. */
@Component({
  selector: 'public-pages',
  imports: [KIT],
  templateUrl: './public-pages.html',
  host: { class: 'stack' },
})
export class PublicPages {
  readonly store = input.required<Store>();

  /**
   * Read once, from the store in the shared state and not from the input. Without a store the
   * sections get empty lists. It must stay above sections, which uses it.
   */
  readonly #templates = inject(StateProvider).Store?.PageTemplates ?? [];
  protected readonly sections = PUBLIC_PAGES.map((section) => ({
    ...section,
    templates: this.#templates.filter(({ Type }) => Type === section.type),
  }));
}
