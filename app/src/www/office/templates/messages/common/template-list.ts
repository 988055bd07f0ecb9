import { computed, inject, linkedSignal, signal, untracked } from '@angular/core';
import { Router } from '@angular/router';
import { DialogProvider, type Question } from '@core/dialogs/dialog-provider';
import { joinRoute } from '@core/routing/join-route';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { ModelFactory } from '@model/model-factory';
import type { Template } from '@model/templates/template';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import { TemplateTypeToNamePipe } from '@shared/pipes/template-type-to-name-pipe';
import { askUntilStored } from '@shared/records/ask-until-stored';
import { waiting } from '@shared/records/record-fields';
import { RecordWriter } from '@shared/records/record-writer';
import { sameId } from '@shared/records/same-id';
import type { SidenavItem } from '@shared/sidenav-selector/sidenav-item';
import { Subject } from 'rxjs';

export interface TemplateKind<T> {
  /** The list page; a template's editor is at "edit/<Id>" below it. */
  route: string;
  icon: string;
  pageTitle: string;
  objectName: string;
  objectId: keyof T;
  /** As in "New email template". */
  noun: string;
  /** Shown while a new template has no name. */
  nameError: string;
}

/** The store's templates of one kind, for their list page and the editor in its outlet. */
export abstract class TemplateList<T extends Template> {
  /** The page's Save button asks the open editor to save. */
  readonly onSave = new Subject<void>();
  readonly onSaved = new Subject<void>();
  /** The store's own entry of the template in the editor. Selecting, even the same one again, drops unsaved edits. */
  readonly selected = signal<T | undefined>(undefined, { equal: () => false });
  /** What the editor changes; an empty template when none is selected. */
  readonly editing = linkedSignal(() => {
    const template = this.selected();
    return untracked(() => (template ? this.#writer.open(template) : this.create()));
  });
  readonly navItems = computed<SidenavItem<T>[]>(() => {
    this.#changes();
    return this.records().map((object) => ({
      object,
      icon: this.kind.icon,
      title: object.Name,
      subTitle: this.#typeName.transform(object.Type),
    }));
  });

  protected readonly state = inject(StateProvider);
  protected readonly modelFactory = inject(ModelFactory);
  readonly #changes = signal(0);
  readonly #dialogs = inject(DialogProvider);
  readonly #entryForm = inject(EntryFormDialogProvider);
  readonly #router = inject(Router);
  readonly #typeName = inject(TemplateTypeToNamePipe);
  readonly #writer = inject(RecordWriter);

  abstract readonly kind: TemplateKind<T>;
  /** The store's own list, not a copy. */
  protected abstract records(): T[];
  protected abstract create(): T;

  updateNavItems({ openFirst = false } = {}): void {
    this.#changes.update((count) => count + 1);
    // The address that is left leads here again, so the Back button must not return to it.
    if (openFirst) void this.open(this.records().at(0), { replaceUrl: true });
  }

  linkTo(template: T | undefined): string {
    return joinRoute(this.state.appRoot, this.kind.route, template && `edit/${template.Id}`);
  }

  /** On a phone, Back from the list would otherwise only mark the template before, once for each that was opened. */
  open(template: T | undefined, { replaceUrl = this.state.currentViewSize === ViewSize.XS } = {}): Promise<boolean> {
    if (!template) this.selected.set(undefined);
    return this.#router.navigateByUrl(this.linkTo(template), { replaceUrl });
  }

  /** Selects the template with this `Id` and gives the copy to edit. */
  edit(id: string | null): T {
    this.selected.set(this.records().find(({ Id }) => sameId(Id, id)));
    return this.editing();
  }

  /** Tells whether a template was added. */
  async addNew(): Promise<boolean> {
    const { nameError, objectId } = this.kind;
    const isAdded = await askUntilStored<string, true>(
      (name) =>
        this.#entryForm.showDialog(this.newTitle(), 'Template name', 'text', '', nameError, name, 'Save', 'Cancel'),
      async (Name, key) => (await this.save(Object.assign(this.create(), { Name, [objectId]: key }))) || undefined,
    );
    return !!isAdded;
  }

  async duplicate(source: T): Promise<boolean> {
    await this.open(source);
    return this.save(source.remade({ ...source, Name: `${source.Name} copy`, [this.kind.objectId]: '' }));
  }

  async save(template: T): Promise<boolean> {
    const address = this.#address();
    const isWaiting = waiting(this.editing);
    const saved = await this.#writer.save(template);
    if (!saved) {
      // It may have been deleted elsewhere.
      this.updateNavItems();
      return false;
    }
    this.editing.update((shown) => this.#writer.open(saved.record, shown));
    this.onSaved.next();
    if (saved.isNew && isWaiting() && this.#address() === address) await this.open(saved.record);
    return true;
  }

  async delete(template: T): Promise<void> {
    if (!(await this.#dialogs.confirm(this.deleteQuestion(template)))) return;
    if (!this.records().includes(template) || !this.mayDelete(template)) return;
    const failed = `Error deleting ${this.kind.noun} template. Please try again.`;
    const address = this.#address();
    const isGone = await this.#writer.delete(template, { failed, refused: failed });
    if (isGone) this.updateNavItems({ openFirst: this.#address() === address });
  }

  /** Where the user is or is going. Whoever has gone on by the time of a reply stays there. */
  #address(): string {
    return this.#router.currentNavigation()?.extractedUrl.toString() ?? this.#router.url;
  }

  protected newTitle(): string {
    return `New ${this.kind.noun} template`;
  }

  protected deleteQuestion(_template: T): Question {
    const { noun } = this.kind;
    return {
      title: `Confirm delete ${noun} template`,
      text: `Are you sure you want to delete this ${noun} template?`,
      yes: 'Yes delete',
    };
  }

  /** An override that refuses tells the user why. */
  protected mayDelete(_template: T): boolean {
    return true;
  }
}
