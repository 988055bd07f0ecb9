/*
 * Adapts the shared TemplateList to print templates by giving it their route, wording, factory
 * method and records. It also holds the tab state, which the page around the editor sets and
 * reads.
 */
import { computed, Injectable, signal } from '@angular/core';
import type { PrintTemplate } from '@model/templates/print-template';
import { type TemplateKind, TemplateList } from '../messages/common/template-list';

@Injectable({ providedIn: 'root' })
export class PrintTemplateSettingsService extends TemplateList<PrintTemplate> {
  readonly kind: TemplateKind<PrintTemplate> = {
    route: 'settings/printtemplates',
    icon: 'print',
    pageTitle: 'Print templates',
    objectName: 'Print template',
    objectId: 'PrintTemplateId',
    noun: 'print',
    nameError: 'Enter print template name',
  };

  readonly activeTab = signal<'General' | 'Template'>('General');
  /**
   * The second link extends the first, so both follow the selected template.
   */
  readonly tabLinks = computed(() => {
    const link = this.linkTo(this.selected());
    return [
      { label: 'General', link },
      { label: 'Template', link: `${link}/template` },
    ];
  });

  protected readonly create = this.modelFactory.createPrintTemplate;
  /**
   * A function, so each call reads the current store; without a store the list is empty.
   */
  protected readonly records = () => this.state.Store?.PrintTemplates ?? [];
}
