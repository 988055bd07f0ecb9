/*
 * Keeps an index into the given pictures and derives the rest from it. The current picture follows
 * the index and the list, and the loaded flag falls back to false when that picture's address
 * changes. The index moves through `next` alone.
 */
import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { KIT } from '../kit';

export interface ViewedImage {
  ImageSource: string;
  Description: string;
}

/** A full-screen dialog that steps through pictures in a ring. */
@Component({
  selector: 'imageViewer',
  imports: [KIT],
  templateUrl: './image-viewer.html',
  styles: `
    .card {
      align-items: center;
    }
    .waiting {
      display: none;
    }
    img {
      display: block;
      max-inline-size: 100%;
      max-block-size: 70dvh;
    }
    .picture {
      min-inline-size: 0;
      padding: 0;
      border: 0;
      background: none;
      cursor: pointer;
    }
  `,
})
export class ImageViewer {
  readonly imageList = input<readonly ViewedImage[]>([]);
  readonly title = input('');

  protected readonly dialog = inject(MatDialogRef, { optional: true });
  readonly #currentIndex = signal(0);
  protected readonly current = computed(() => this.imageList().at(this.#currentIndex()));
  /** A step to the same address loads nothing, so only a new address hides the picture. */
  protected readonly imageLoaded = linkedSignal({
    source: computed(() => this.current()?.ImageSource),
    computation: () => false,
  });

  protected next(step: 1 | -1): void {
    const count = this.imageList().length;
    // Adding the count keeps a step back from the first picture out of the negatives: with 3
    // pictures, (0 - 1 + 3) % 3 is 2.
    this.#currentIndex.update((index) => (index + step + count) % count);
  }
}
