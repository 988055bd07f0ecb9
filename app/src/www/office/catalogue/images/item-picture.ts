/*
 * Shows the picture it is given and reports a wish to change it, through the full-screen library
 * or by removal. It leaves the item alone: the parent component has to apply the emitted id and
 * save it.
 */
import { Component, inject, input, output, viewChild } from '@angular/core';
import { MatMenu } from '@angular/material/menu';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { LogProvider } from '@core/log/log-provider';
import type { Image } from '@model/catalogue/image';
import { KIT } from '@shared/kit';
import { ImageLibrary } from './image-library';

/** An item's picture, with the ways to choose another or to remove it. */
@Component({
  selector: 'item-picture',
  imports: [KIT],
  templateUrl: './item-picture.html',
  styleUrl: './item-picture.scss',
})
export class ItemPicture {
  readonly image = input<Image>();
  /** The `ImageId`, or null for no picture. */
  readonly imageSelected = output<string | null>();
  /**
   * Being required, it throws when read before the view has been created.
   */
  readonly imageMenu = viewChild.required(MatMenu);
  readonly #dialogs = inject(DialogProvider);
  readonly #log = inject(LogProvider);

  protected showImageLibrary(): void {
    const dialog = this.#dialogs.openFullScreen(ImageLibrary, { ariaLabel: 'Select item image' });
    dialog.componentInstance.onSelect.subscribe((imageId) => {
      // The first choice closes the library, so one opening is meant for one picture.
      dialog.close();
      this.#log.log(`Image Selected: ${imageId}`);
      this.imageSelected.emit(imageId);
    });
  }

  protected removeImage(): void {
    // Null tells a removal apart from a choice; closing the library without choosing emits
    // nothing.
    this.imageSelected.emit(null);
  }
}
