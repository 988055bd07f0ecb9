import { computed, DestroyRef, Directive, inject, type OnInit, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NgForm } from '@angular/forms';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { routedId } from '@core/routing/routed-id';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import type { NameValue } from '@core/utilities/name-value';
import { parseList } from '@model/json-twins';
import type { Template } from '@model/templates/template';
import { KIT } from '@shared/kit';
import { showFault } from '@shared/records/show-fault';
import { TemplateTypes } from '@shared/template-menus/template-types';
import { EditorTabs } from './editor-tabs';
import { TemplateBasics } from './template-basics';
import { TemplateFilters } from './template-filters';
import type { TemplateList } from './template-list';
import { firstRepeated } from './template-rules';
import { TemplateSwitches } from './template-switches';

/** What every editor's form uses. */
export const EDITOR_PARTS = [EditorTabs, KIT, TemplateBasics, TemplateFilters, TemplateSwitches];

/** The ids that the attribute and category widgets have chosen. */
export interface Filters {
  attributes: string[];
  categories: string[];
}

/**
 * Edits a copy of the template whose `Id` is in the route. A form with tabs has one `ngModelGroup` for each, named as
 * the tab. All of them are checked before a save, and the first with a fault is shown.
 */
@Directive()
export abstract class TemplateEditor<T extends Template> implements OnInit {
  /** The copy, in a list: drawn with `@for`, the form starts anew for each template. Its widgets read their value once. */
  protected readonly shown = computed(() => [this.templates.editing()].filter(({ Id }) => Id));
  protected readonly tab = signal('General');
  protected readonly replacementTags = signal<NameValue<string>[]>([]);
  protected readonly tagNames = computed(() => this.replacementTags().map(({ Name }) => Name));
  protected readonly state = inject(StateProvider);
  protected readonly isPhone = computed(() => this.state.currentViewSize === ViewSize.XS);
  protected readonly isWide = computed(() => (this.state.currentViewSize ?? ViewSize.XS) > ViewSize.SM);
  protected readonly incompleteMessage: string = 'Please enter all the data before saving.';
  private readonly form = viewChild(NgForm);
  readonly #destroyRef = inject(DestroyRef);
  readonly #routedId = routedId();
  readonly #toasts = inject(ToastProvider);
  readonly #types = inject(TemplateTypes);

  protected abstract readonly templates: TemplateList<T>;

  ngOnInit(): void {
    this.#routedId.subscribe((id) => this.show(this.templates.edit(id)));
    this.templates.onSave.pipe(takeUntilDestroyed(this.#destroyRef)).subscribe(() => void this.save());
  }

  protected show(template: T): void {
    this.tab.set('General');
    this.updateTags(template);
  }

  protected updateTags({ Type }: T): void {
    this.replacementTags.set(this.#types.tagsOf(Type));
  }

  protected async save(): Promise<void> {
    const template = this.shown().at(0);
    if (!template || this.state.IsBusy || !this.isSafe(template)) return;

    const filters = {
      attributes: parseList<string>(template.Attributes),
      categories: parseList<string>(template.Categories),
    };
    const fault = this.#showInvalidFields() ? this.incompleteMessage : this.faultOf(template, filters);
    if (fault) {
      this.#toasts.toastError(fault);
      return;
    }
    await this.templates.save(template);
  }

  protected isSafe(_template: T): boolean {
    return true;
  }

  /** Why a template whose form is valid cannot be saved. */
  protected faultOf(_template: T, { attributes }: Filters): string | undefined {
    const repeated = firstRepeated(attributes);
    const name = this.state.Store?.Attributes.find(({ AttributeId }) => AttributeId === repeated)?.Name;
    return repeated && this.usedTwice('Attribute', name);
  }

  protected usedTwice(noun: string, name: string | undefined): string {
    return name ? `${noun} "${name}" used more than once.` : `${noun} used more than once.`;
  }

  /** Tells whether there are any. */
  #showInvalidFields(): boolean {
    const form = this.form()?.control;
    if (!form?.invalid) return false;
    form.markAllAsTouched();
    const isInvalid = (tab: string) => form.controls[tab].invalid;
    if (!form.get(this.tab())?.invalid) this.tab.set(Object.keys(form.controls).find(isInvalid) ?? this.tab());
    showFault();
    return true;
  }
}
