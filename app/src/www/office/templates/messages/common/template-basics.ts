/*
 * Shows the fields for a template's name and type, for use within an editor's form. The host
 * passes in the template, the labels and the types, and is told when the type changes.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { ConfigurationProvider } from '@core/configuration/configuration-provider';
import type { TemplateType } from '@core/configuration/template-type';
import { Utilities } from '@core/utilities/utilities';
import type { Template } from '@model/templates/template';
import { KIT } from '@shared/kit';
import { JOIN_ENCLOSING_FORM } from '@shared/records/enclosing-form';

/** A template's name and type. */
@Component({
  selector: 'template-basics',
  imports: [KIT],
  templateUrl: './template-basics.html',
  viewProviders: [JOIN_ENCLOSING_FORM],
  host: { class: 'form-grid' },
})
export class TemplateBasics {
  readonly template = input.required<Template>();
  readonly nameLabel = input.required<string>();
  readonly typeLabel = input.required<string>();
  /** The types on offer. */
  readonly types = input.required<readonly TemplateType[]>();
  /**
   * Carries no value, so a listener has to read the type from the template it passed in.
   */
  readonly typeChanged = output();

  readonly #configuration = inject(ConfigurationProvider);
  /**
   * Worked out from the configuration, and again when the host passes other types.
   */
  protected readonly templateTypes = computed(() => Utilities.getTemplates(this.#configuration, this.types()));
}
