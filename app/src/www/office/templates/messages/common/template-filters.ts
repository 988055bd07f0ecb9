/*
 * Shows the attribute and category choices for a template whose type lists transaction lines, and
 * hides the whole card for the others. Both selectors bind two-way to fields of the object passed
 * in, so a change lands in that template at once and waits there to be saved.
 */
import { Component, computed, input } from '@angular/core';
import type { TemplateType } from '@core/configuration/template-type';
import type { Template } from '@model/templates/template';
import { AttributesSelector } from '../widgets/attributes-selector';
import { CategoriesSelector } from '../widgets/categories-selector';
import { TYPES_WITH_LINES } from './template-rules';

/** Which lines a template shows, and which of their attributes. Its content is the caption. */
@Component({
  selector: 'template-filters',
  imports: [AttributesSelector, CategoriesSelector],
  template: `
    @if (hasLines()) {
      @let edited = template();
      <h2 class="card-title"><ng-content /></h2>
      <attributes-selector [(attributesJson)]="edited.Attributes" />
      <categories-selector [(categoriesJson)]="edited.Categories" />
    }
  `,
  host: { class: 'card', '[hidden]': '!hasLines()' },
})
export class TemplateFilters {
  readonly template = input.required<Template>();
  readonly type = input.required<TemplateType>();

  /**
   * Follows the `type` input, not the template's own field. Customer, for example, is not in the
   * list, so the card is hidden, but nothing here clears the stored choices.
   */
  protected readonly hasLines = computed(() => TYPES_WITH_LINES.includes(this.type()));
}
