/*
 * Adapts the shared template list to the store's page templates. Unlike the other kinds here, a
 * page can be referred to from elsewhere in the store, so deleting one goes through an extra check
 * after the user has confirmed.
 */
import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { markup } from '@model/tags/markup';
import type { PageTemplate } from '@model/templates/page-template';
import { type TemplateKind, TemplateList } from '../common/template-list';
import { whyPageIsNeeded } from './page-references';

const REFUSAL_MS = 8000;

@Injectable({ providedIn: 'root' })
export class PageTemplateSettingsService extends TemplateList<PageTemplate> {
  readonly kind: TemplateKind<PageTemplate> = {
    route: 'settings/pagetemplates',
    icon: 'pages',
    pageTitle: 'Page templates',
    objectName: 'Page template',
    objectId: 'PageTemplateId',
    noun: 'page',
    nameError: 'Enter page template name',
  };

  protected readonly create = this.modelFactory.createPageTemplate;
  /**
   * Read from the store on each call; empty while there is no store.
   */
  protected readonly records = () => this.state.Store?.PageTemplates ?? [];
  readonly #toasts = inject(ToastProvider);

  /**
   * Names the page in the question, where the shared wording does not. In the text the name goes
   * through the `markup` tag, and the dialog gets the resulting `html`.
   */
  protected override deleteQuestion({ Name }: PageTemplate) {
    return {
      title: `Delete "${Name}"`,
      text: markup`Are you sure you want to delete the page template "${Name}"?`.html,
      yes: 'Yes delete',
    };
  }

  /**
   * The shared `delete` calls this once the question has been answered, so it judges the
   * references as they are at that moment. A refusal has to be shown here, because `delete` then
   * just returns without a word.
   */
  protected override mayDelete({ PageTemplateId }: PageTemplate): boolean {
    const refusal = this.state.Store && whyPageIsNeeded(PageTemplateId, this.state.Store);
    if (refusal) this.#toasts.toastError(refusal, 'OK', REFUSAL_MS);
    return !refusal;
  }
}
