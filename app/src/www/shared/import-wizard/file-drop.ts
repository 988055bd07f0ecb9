/*
 * Turns a chosen or a dropped file into one emitted File, the first of the list, and emits nothing
 * when the list is empty or missing.
 */
import { Component, output, signal } from '@angular/core';
import { KIT } from '../kit';

/** Takes one file, chosen or dropped. */
@Component({
  selector: 'file-drop',
  imports: [KIT],
  templateUrl: './file-drop.html',
  styleUrl: './file-drop.scss',
})
export class FileDrop {
  readonly picked = output<File>();
  protected readonly dragOver = signal(false);

  protected fileSelected(chooser: HTMLInputElement): void {
    this.#pickFirst(chooser.files);
    // Otherwise the same file, mended meanwhile, could not be chosen again.
    chooser.value = '';
  }

  protected onDragOver(event: DragEvent): void {
    // Without this the browser refuses the drop, and no drop event comes.
    event.preventDefault();
    this.dragOver.set(true);
  }

  protected onDragLeave(): void {
    this.dragOver.set(false);
  }

  protected onDrop(event: DragEvent): void {
    event.preventDefault();
    // No dragleave follows a drop, so the mark must be cleared here too.
    this.dragOver.set(false);
    this.#pickFirst(event.dataTransfer?.files);
  }

  #pickFirst(files: FileList | null | undefined): void {
    const file = files?.item(0);
    if (file) this.picked.emit(file);
  }
}
