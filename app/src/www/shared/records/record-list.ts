import { computed, inject, linkedSignal, signal, untracked } from '@angular/core';
import type { NgForm } from '@angular/forms';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { type Entity, filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { SidenavItem } from '../sidenav-selector/sidenav-item';
import { changedValues, laterEdits } from './later-edits';
import { type DeleteOptions, giveKey, RecordWriter, type Saved } from './record-writer';

/**
 * The state and the work of a list-and-detail page: its rows, the selection, the copy being edited,
 * saving and deleting. A page's service extends it and says which records, and how a row reads.
 */
export abstract class RecordList<T extends Entity> {
  protected readonly state = inject(StateProvider);
  protected readonly modelFactory = inject(ModelFactory);
  readonly #writer = inject(RecordWriter);
  readonly #toasts = inject(ToastProvider);
  readonly #changes = signal(0);
  readonly #beingSaved = new Set<T>();

  /** Does not survive a switch of store. Selecting, even the same record again, drops unsaved edits. */
  readonly selected = linkedSignal<unknown, T | undefined>({
    source: computed(() => this.state.Store),
    computation: () => undefined,
    equal: () => false,
  });
  /** What the editor changes; the list changes only through a save. */
  readonly editing = linkedSignal(() => {
    const record = this.selected();
    // Making a copy reads the session, and a change there must not drop what is being typed.
    return record && untracked(() => this.copyOf(record));
  });
  readonly navItems = computed<SidenavItem<T>[]>(() => {
    this.#changes();
    return this.listed().map((record) => ({ ...this.rowOf(record), object: record }));
  });
  /** The editor's form, which the editor hands over so that it is checked before a save. */
  form?: NgForm;
  protected readonly incompleteText: string = 'Please enter all required data';

  /** The store's or the company's own list, not a copy. */
  protected abstract records(): T[];
  protected abstract create(): T;
  protected abstract rowOf(record: T): Omit<SidenavItem<T>, 'object'>;

  /** Follows every successful save, such as to offer a new record to the register. */
  protected afterSave?(saved: Saved<T>): void;

  /** The records that get a row. */
  protected listed(): T[] {
    return this.records();
  }

  /** What is sent for an edited record. Override it to write JSON texts from their parsed twins. */
  protected draftOf(edited: T): T {
    return this.copyOf(edited);
  }

  copyOf(record: T): T {
    return filled(this.create(), record);
  }

  updateNavItems({ selectFirst = false } = {}): void {
    this.#changes.update((count) => count + 1);
    if (selectFirst) this.selected.set(this.navItems().at(0)?.object);
  }

  /** Tells whether the editor's form is valid, and shows the user when it is not. */
  checkForm(): boolean {
    if (!this.form?.invalid) return true;
    this.form.control.markAllAsTouched();
    this.#toasts.toastError(this.incompleteText);
    return false;
  }

  /** Saves what is being edited, once its form is valid. */
  async save(): Promise<Saved<T> | undefined> {
    return this.checkForm() ? this.#saveEditingCopy() : undefined;
  }

  /** Stores a new record. It is selected first, so that it stays in the editor when the save fails. */
  add(record: T): Promise<Saved<T> | undefined> {
    giveKey(record);
    this.selected.set(record);
    return this.#saveEditingCopy();
  }

  async delete(record: T, options?: DeleteOptions): Promise<boolean> {
    const deleted = await this.#writer.delete(record, this.records(), options);
    // Whoever has gone on to another record meanwhile stays there.
    if (deleted) this.updateNavItems({ selectFirst: [record, undefined].includes(this.selected()) });
    return deleted;
  }

  async #saveEditingCopy(): Promise<Saved<T> | undefined> {
    const edited = this.editing();
    // A second tap on Save must not store a new record twice.
    if (!edited || this.#beingSaved.has(edited)) return undefined;

    const store = this.state.Store;
    const typedMeanwhile = laterEdits(edited);
    const before = this.copyOf(this.selected() ?? edited);
    const unedited = this.draftOf(this.copyOf(before));
    this.#beingSaved.add(edited);
    const saved = await this.#writer
      .save(this.draftOf(edited), { list: this.records(), create: () => this.create(), unedited })
      .finally(() => this.#beingSaved.delete(edited));
    if (saved && store === this.state.Store) {
      const shown = this.editing();
      // Whoever has gone on to another record meanwhile stays there. One that was opened again shows what was saved.
      if (shown && (shown === edited || this.selected() === saved.record)) {
        const typed = shown === edited ? typedMeanwhile() : changedValues(shown, before);
        this.selected.set(saved.record);
        Object.assign(this.editing() ?? {}, typed);
      }
      this.afterSave?.(saved);
    }
    this.updateNavItems();
    return saved;
  }
}
