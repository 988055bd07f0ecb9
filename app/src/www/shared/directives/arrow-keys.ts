import { afterEveryRender, Directive, ElementRef, inject, input } from '@angular/core';

/** Makes a grid of buttons one stop for the Tab key, so that what stands beside it is the next. The arrow keys lead inside. */
@Directive({
  selector: '[arrowKeys]',
  host: { '(focusin)': 'stopAt($event.target)', '(keydown)': 'move($event)' },
})
export class ArrowKeys {
  /** How many buttons stand in a row. */
  readonly arrowKeys = input.required<number>();

  readonly #grid = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  #used: EventTarget | null = null;

  constructor() {
    afterEveryRender({ write: () => this.stopAt(this.#used) });
  }

  protected stopAt(used: EventTarget | null): void {
    this.#used = used;
    const buttons = this.#buttons();
    // A grid that scrolls draws only the tiles near the view.
    const stop =
      buttons.find((button) => button === used) ??
      buttons.find((button) => button.matches('[aria-current]')) ??
      buttons.at(0);
    for (const button of buttons) button.tabIndex = button === stop ? 0 : -1;
  }

  protected move(event: KeyboardEvent): void {
    const columns = this.arrowKeys();
    const steps = new Map(Object.entries({ ArrowLeft: -1, ArrowRight: 1, ArrowUp: -columns, ArrowDown: columns }));
    const step = steps.get(event.key);
    // With Alt they lead back and forward in the browser.
    if (!step || event.altKey) return;
    event.preventDefault();
    const buttons = this.#buttons();
    buttons[buttons.findIndex((button) => button === event.target) + step]?.focus();
  }

  #buttons = () => [...this.#grid.querySelectorAll('button')];
}
