import { type DestroyRef, DOCUMENT, inject, Injectable } from '@angular/core';

/** Some editors are no form: those beside a list, simple settings, the set-up of a store, and dialogs for a longer text. */
const EDITOR =
  'form, .detail-panel, simple-settings-layout, setup-wizard, mat-dialog-container :is(textarea, html-editor)';
/** A search, and the measures of a code to be copied, are no work that could be lost. */
const SEARCH = 'finder, [enterkeyhint="search"], share-cards';
/** They stand outside some forms, and do not submit others. */
const SAVE_BUTTON = '.page-actions button, :is(form, .dialog-actions) button.mat-mdc-unelevated-button';

const dialogAround = (element: Element) => element.closest('mat-dialog-container');

/** Knows whether something was typed into an editor, and whether that has been sent since. */
@Injectable({ providedIn: 'root' })
export class UnsentEntries {
  readonly #page = inject(DOCUMENT);
  /** The field typed into last in each dialog, and on the page: a half-filled editor may open a dialog of its own. */
  #entries = new Map<Element | null, { field: Element; isSent: boolean }>();

  watch(destroyRef: DestroyRef): void {
    const listening = new AbortController();
    destroyRef.onDestroy(() => listening.abort());
    const onEach = (name: string, place: string, react: (target: Element) => void) => {
      const listener = ({ target }: Event) => {
        if (target instanceof Element && target.closest(place) && !target.closest(SEARCH)) react(target);
      };
      this.#page.addEventListener(name, listener, { capture: true, signal: listening.signal });
    };
    onEach('input', EDITOR, (field) => this.#entries.set(dialogAround(field), { field, isSent: false }));
    onEach('submit', 'form', (form) => this.#send(form));
    onEach('click', SAVE_BUTTON, (button) => this.#send(button));
  }

  stateIn(place: Element): 'none' | 'unsent' | 'sent' {
    const entries = this.#entriesIn(place);
    if (!entries.length) return 'none';
    return entries.every(([, { isSent }]) => isSent) ? 'sent' : 'unsent';
  }

  /** Gives what puts the entries back as they are now. */
  remember(): () => void {
    const entries = new Map(this.#entries);
    return () => (this.#entries = entries);
  }

  forget(place: Element = this.#page.body): void {
    for (const [dialog, { field }] of this.#entries) {
      const holder = dialog ?? field;
      // A dialog that has closed would be kept in memory.
      if (!holder.isConnected || place.contains(holder)) this.#entries.delete(dialog);
    }
  }

  /** A dialog's form closes it once its entries are stored. While it stands, they are not. */
  #send(pressed: Element): void {
    const entry = this.#entries.get(dialogAround(pressed));
    if (entry) entry.isSent = !entry.field.closest('form')?.matches('.dialog, .ng-invalid');
  }

  #entriesIn(place: Element) {
    // The field itself may have left its dialog, as a phone number does that is removed again.
    return [...this.#entries].filter(([dialog, { field }]) => place.contains(dialog ?? field));
  }
}
