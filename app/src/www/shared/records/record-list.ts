import { computed, inject, linkedSignal, signal, untracked } from '@angular/core';
import type { NgForm } from '@angular/forms';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Entity } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { SidenavItem } from '../sidenav-selector/sidenav-item';
import { isSameRecord, keyOf } from './record-fields';
import { type DeleteOptions, RecordWriter, type Saved } from './record-writer';
import { type OfferedKind, RegisterOffer } from './register-offer';
import { showFault } from './show-fault';

/**
 * The state and the work of a list-and-detail page: its rows, the selection, the copy being edited,
 * saving and deleting. A page's service extends it and says which records, and how a row reads.
 */
export abstract class RecordList<T extends Entity> {
  protected readonly state = inject(StateProvider);
  protected readonly modelFactory = inject(ModelFactory);
  protected readonly writer = inject(RecordWriter);
  readonly #offer = inject(RegisterOffer);
  readonly #toasts = inject(ToastProvider);
  readonly #changes = signal(0);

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
    return record && untracked(() => this.writer.open(record));
  });
  readonly navItems = computed<SidenavItem<T>[]>(() => {
    this.#changes();
    return this.records().map((record) => ({ ...this.rowOf(record), object: record }));
  });
  /** Of an editor with tabs. */
  readonly tabIndex = linkedSignal({ source: this.selected, computation: () => 0 });
  /** The editor's form, which the editor hands over so that it is checked before a save. */
  form?: NgForm;
  protected readonly incompleteText: string = 'Please enter all required data';

  /** Those of the store or the company that get a row. */
  protected abstract records(): T[];
  protected abstract rowOf(record: T): Omit<SidenavItem<T>, 'object'>;

  /** Follows every successful save. */
  protected afterSave?(record: T): void;

  /** What a new record is, if the register must list it to offer it. */
  protected offeredAs?(record: T): OfferedKind;

  updateNavItems({ selectFirst = false } = {}): void {
    this.#changes.update((count) => count + 1);
    if (selectFirst) this.selected.set(this.navItems().at(0)?.object);
  }

  /** Tells whether the editor's form is valid, and shows the user when it is not. */
  checkForm(): boolean {
    if (!this.form?.invalid) return true;
    this.form.control.markAllAsTouched();
    this.#toasts.toastError(this.incompleteText);
    showFault((index) => this.tabIndex.set(index));
    return false;
  }

  /** Saves what is being edited, with these changes, once its form is valid. */
  async save(changes?: Partial<T>): Promise<Saved<T> | undefined> {
    return this.checkForm() ? this.#save(changes) : undefined;
  }

  /** Stores a new record. It is selected first, so that it stays in the editor when the save fails. */
  add(record: T): Promise<Saved<T> | undefined> {
    this.selected.set(record);
    this.editing.set(record);
    return this.#save();
  }

  async delete(record: T, options?: DeleteOptions): Promise<boolean> {
    const deleted = await this.writer.delete(record, options);
    // Whoever has gone on to another record meanwhile stays there.
    if (deleted) this.updateNavItems({ selectFirst: [record, undefined].includes(this.selected()) });
    return deleted;
  }

  async #save(changes?: Partial<T>): Promise<Saved<T> | undefined> {
    const edited = this.editing();
    if (!edited) return undefined;
    const store = this.state.Store;
    const saved = await this.writer.save(edited, { changes });
    if (saved && store === this.state.Store) {
      // Whoever has gone on to another record meanwhile stays there.
      const shown = this.editing();
      if (shown && isSameRecord(shown, saved.record)) {
        this.selected.set(saved.record);
        // As another copy, so that the editor starts afresh.
        this.editing.set(this.writer.edit(this.writer.open(saved.record, shown), {}));
      }
      this.afterSave?.(saved.record);
      const kind = saved.isNew && this.offeredAs?.(saved.record);
      if (kind) void this.#offer.offer(kind, keyOf(saved.record));
    }
    this.updateNavItems();
    return saved;
  }
}
