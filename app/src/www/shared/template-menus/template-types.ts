/*
 * Looks up what the configuration says about template types, for menus and message editors that
 * need a readable name or the tags to insert. Both public methods go through the same private
 * lookup, and a type without a definition contributes nothing instead of failing. Tags also depend
 * on the current state: its tracking switches and the company's extra fields.
 */
import { inject, Injectable } from '@angular/core';
import type { TemplateTypeDefinition } from '@core/configuration/configuration';
import { ConfigurationProvider } from '@core/configuration/configuration-provider';
import type { TemplateType } from '@core/configuration/template-type';
import { StateProvider } from '@core/state/state-provider';
import { NameValue } from '@core/utilities/name-value';
import { Utilities } from '@core/utilities/utilities';

/** The labels and tags of the template types. */
@Injectable({ providedIn: 'root' })
export class TemplateTypes {
  readonly #configuration = inject(ConfigurationProvider);
  readonly #state = inject(StateProvider);

  nameOf(types: readonly TemplateType[]): string {
    // An undefined label becomes an empty list, which `flatMap` drops, so no stray ' or ' appears.
    // Labels 'A' and 'B' give 'A or B', and no types give an empty string.
    return types.flatMap((type) => this.#definition(type)?.LABEL ?? []).join(' or ');
  }

  /** The type's tags that this brand has a use for, then those of the company's extra fields. */
  tagsOf(type: TemplateType | undefined): NameValue<string>[] {
    // Compared with `undefined` because type 0 is a real type and would fail a plain truth test.
    const definition = type === undefined ? undefined : this.#definition(type);
    if (!definition) return [];
    return [
      ...definition.TAGS.filter((tag) => this.#isOffered(tag)).map(
        (Name) => new NameValue({ Name, Value: `{${Name}}` }),
      ),
      ...Utilities.addExtraFieldTags(definition.KEY, this.#state.Company?.ExtraFields),
    ];
  }

  #definition(type: TemplateType): TemplateTypeDefinition | undefined {
    return Utilities.getTemplates(this.#configuration, [type]).at(0);
  }

  #isOffered(tag: string): boolean {
    // Matches anywhere in the tag and in either case. A tag that passes here must still pass the
    // booking test below.
    if (!this.#state.enableCollectionTracking && /delivery|pickup/i.test(tag)) return false;
    return this.#state.enableProgressTracking || !/booking/i.test(tag);
  }
}
