/*
 * Gives the help screens a common way to close and to set the window title, according to where
 * they stand. A dialog is recognised by its injected reference, the panel by the doNotNavigate
 * input, and anything else is a routed page.
 */
import { Location } from '@angular/common';
import { booleanAttribute, computed, DestroyRef, Directive, DOCUMENT, inject, input } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';

/** A help screen is a page of its own, or stands in place: in the shell's panel or in a dialog. */
@Directive({ host: { class: 'page' } })
export abstract class HelpScreen {
  readonly doNotNavigate = input(false, { transform: booleanAttribute });

  protected readonly state = inject(StateProvider);
  protected readonly dialog = inject(MatDialogRef, { optional: true });
  protected readonly isInPlace = computed(() => this.doNotNavigate() || !!this.dialog);
  protected readonly backIcon = computed(() => (this.isInPlace() ? 'close' : 'arrow_back'));

  readonly #location = inject(Location);
  readonly #window = inject(DOCUMENT);
  readonly #titleBefore = this.#window.title;
  #ownTitle?: string;

  constructor() {
    inject(DestroyRef).onDestroy(() => {
      // Only a title that this screen set is taken back; one that was changed since then stays. A
      // routed page restores nothing.
      if (this.isInPlace() && this.#window.title === this.#ownTitle) this.#window.title = this.#titleBefore;
    });
  }

  back(): void {
    if (this.dialog) {
      this.dialog.close();
    } else if (this.doNotNavigate()) {
      // An empty showHelp matches no case in the panel, which removes this screen.
      this.state.showHelp = '';
      this.state.viewSizeChange.next(this.state.currentViewSize ?? ViewSize.MD);
    } else {
      this.#location.back();
    }
  }

  protected setWindowTitle(title: string): void {
    this.#window.title = title;
    // Read back from the document, because browsers trim and collapse white space in a title and
    // the later comparison would otherwise fail.
    this.#ownTitle = this.#window.title;
  }
}
