import { afterEveryRender, Directive, ElementRef, inject, input } from '@angular/core';

/** Makes a grid of tiles one stop for the Tab key, so that the cart is the next. The arrow keys lead from tile to tile. */
@Directive({
  selector: '[arrowKeys]',
  host: { '(focusin)': 'stopAt($event.target)', '(keydown)': 'move($event)' },
})
export class ArrowKeys {
  /** How many tiles stand in a row. */
  readonly arrowKeys = input.required<number>();

  readonly #grid = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  #stop: EventTarget | null = null;

  constructor() {
    afterEveryRender({ write: () => this.stopAt(this.#stop) });
  }

  protected stopAt(tile: EventTarget | null): void {
    const tiles = this.#tiles();
    // A grid that scrolls draws only the tiles near the view.
    this.#stop = tiles.find((one) => one === tile) ?? tiles.at(0) ?? null;
    for (const one of tiles) one.tabIndex = one === this.#stop ? 0 : -1;
  }

  protected move(event: KeyboardEvent): void {
    const columns = this.arrowKeys();
    const steps = new Map(Object.entries({ ArrowLeft: -1, ArrowRight: 1, ArrowUp: -columns, ArrowDown: columns }));
    const step = steps.get(event.key);
    // With Alt they lead back and forward in the browser.
    if (!step || event.altKey) return;
    event.preventDefault();
    const tiles = this.#tiles();
    tiles[tiles.findIndex((tile) => tile === event.target) + step]?.focus();
  }

  #tiles = () => [...this.#grid.querySelectorAll<HTMLElement>('.tile')];
}
