import { LiveAnnouncer } from '@angular/cdk/a11y';
import { CdkDrag, type CdkDragDrop } from '@angular/cdk/drag-drop';
import { afterNextRender, Directive, EnvironmentInjector, inject, input } from '@angular/core';

const STEPS: Partial<Record<string, number>> = { ArrowUp: -1, ArrowLeft: -1, ArrowDown: 1, ArrowRight: 1 };

/** Makes the grip of a `cdkDrag` row a stop for the keyboard, whose arrow keys drop the row one place further. */
@Directive({
  selector: '[moveByKeys]',
  host: {
    role: 'button',
    tabindex: '0',
    'data-grip': '',
    // An icon hides itself from screen readers unless told otherwise.
    '[attr.aria-hidden]': 'false',
    'aria-description': 'Use the arrow keys',
    '[attr.aria-label]': '"Move " + moveByKeys()',
    '(keydown)': 'move($event)',
  },
})
export class MoveByKeys {
  /** The row's name. */
  readonly moveByKeys = input.required<unknown>();

  readonly #announcer = inject(LiveAnnouncer);
  readonly #injector = inject(EnvironmentInjector);
  readonly #row = inject(CdkDrag);

  protected move(event: KeyboardEvent): void {
    const step = STEPS[event.key];
    if (!step) return;
    event.preventDefault();
    event.stopPropagation();

    const list = this.#row.dropContainer;
    const rows = list.getSortedItems();
    const previousIndex = rows.indexOf(this.#row);
    const currentIndex = previousIndex + step;
    if (this.#row.disabled || currentIndex < 0 || currentIndex >= rows.length) return;

    // A row loses the focus when it is moved, or drawn anew.
    const gripAt = (index: number) =>
      list.getSortedItems().at(index)?.element.nativeElement.querySelector<HTMLElement>('[data-grip]');
    afterNextRender(() => gripAt(currentIndex)?.focus(), { injector: this.#injector });
    list.dropped.emit({ previousIndex, currentIndex } as CdkDragDrop<unknown>);
    void this.#announcer.announce(`Position ${currentIndex + 1} of ${rows.length}`);
  }
}
