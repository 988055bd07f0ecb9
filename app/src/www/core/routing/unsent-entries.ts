import { type DestroyRef, DOCUMENT, inject, Injectable } from '@angular/core';

/** Some editors are no form: those beside a list, simple settings and the set-up of a store. */
const EDITOR = 'form, .detail-panel, simple-settings-layout, setup-wizard';
/** A search, and the measures of a code to be copied, are no work that could be lost. */
const SEARCH = 'finder, [enterkeyhint="search"], share-cards';
/** They stand outside some forms, and do not submit others. */
const SAVE_BUTTON = '.page-actions button, form button.mat-mdc-unelevated-button';

/** Knows whether something was typed into an editor, and whether that has been sent since. */
@Injectable({ providedIn: 'root' })
export class UnsentEntries {
  readonly #page = inject(DOCUMENT);
  #field: Element | undefined;
  #isSent = false;

  watch(destroyRef: DestroyRef): void {
    const listening = new AbortController();
    destroyRef.onDestroy(() => listening.abort());
    const onEach = (name: string, place: string, react: (target: Element) => void) => {
      const listener = ({ target }: Event) => {
        if (target instanceof Element && target.closest(place) && !target.closest(SEARCH)) react(target);
      };
      this.#page.addEventListener(name, listener, { capture: true, signal: listening.signal });
    };
    onEach('input', EDITOR, (field) => {
      this.#field = field;
      this.#isSent = false;
    });
    onEach('submit', 'form', () => this.#send());
    onEach('click', SAVE_BUTTON, () => this.#send());
  }

  stateIn(place: Element): 'none' | 'unsent' | 'sent' {
    if (!this.#field || !place.contains(this.#field)) return 'none';
    return this.#isSent ? 'sent' : 'unsent';
  }

  forget(): void {
    this.#field = undefined;
  }

  /** A dialog's form closes it once its entries are stored. While it stands, they are not. */
  #send(): void {
    this.#isSent = !this.#field?.closest('form')?.matches('.dialog, .ng-invalid');
  }
}
