/*
 * Shows the store's images, and lets a user upload, edit, delete or pick one. Inside a dialog a
 * click emits the chosen id; on the tab it opens the image's editor instead. Uploading and loading
 * the full library put a new list into the store, saving and deleting end in a refresh, and all of
 * them raise a version count from which the sorted view is computed again. The held list is read
 * after each request has answered, so that changes made in the meantime are kept.
 */
import { Component, computed, inject, output, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { MatDialogRef } from '@angular/material/dialog';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { Image } from '@model/catalogue/image';
import { fillAll } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { KeptInView } from '@shared/directives/kept-in-view';
import { KIT } from '@shared/kit';
import { RecordWriter } from '@shared/records/record-writer';
import { ImageDetails } from './image-details';

const LONGEST_SIDE_PX = 200;

/** The pictures that items can carry: a tab that keeps them, and in a dialog the picker. */
@Component({
  selector: 'image-library',
  imports: [KeptInView, KIT],
  templateUrl: './image-library.html',
  styleUrl: './image-library.scss',
  host: { class: 'page' },
})
export class ImageLibrary {
  /** The chosen `ImageId`. */
  readonly onSelect = output<string>();

  protected readonly state = inject(StateProvider);
  /**
   * Null on the tab; selected() tells by it whether a click picks or edits.
   */
  protected readonly picker = inject(MatDialogRef, { optional: true });
  readonly #busy = inject(Busy);
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #http = inject(HttpServiceProvider);
  readonly #log = inject(LogProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #utilities = inject(UtilitiesProvider);
  readonly #writer = inject(RecordWriter);
  /**
   * Raised after each change of the images, so that the computed list runs again even if the
   * assignment to the store is not noticed by itself.
   */
  readonly #imagesVersion = signal(0);
  /** It comes last, and whoever doesn't see it uploads it again. */
  protected readonly uploaded = signal<Image | undefined>(undefined);
  readonly #itemsLoaded = toSignal(this.state.itemsLoaded);

  protected readonly images = computed(() => {
    this.#imagesVersion();
    this.#itemsLoaded();
    // Sorts a copy, so the store's own order stays. An image without an Id counts as 0: Ids 7,
    // none and 3 are shown as none, 3, 7.
    return this.#held.toSorted((a, b) => (a.Id ?? 0) - (b.Id ?? 0));
  });

  get #held(): Image[] {
    return this.state.Store?.Images ?? [];
  }

  protected selected(image: Image): void {
    if (this.picker) return this.onSelect.emit(image.ImageId);

    const dialog = this.#dialogs.openNarrowVarHeight(ImageDetails, { width: '350px' });
    const form = dialog.componentInstance;
    // The form edits what the writer opens, while deletion below uses the listed image and so
    // ignores unsaved input.
    form.currentImage.set(this.#writer.open(image));
    form.onSave.subscribe((edited) => void this.#save(edited));
    form.onDelete.subscribe(() => void this.#deleteImage(image));
    // These subscriptions come after the ones above, so the save or deletion has started when the
    // dialog closes. It does not wait for the result, which arrives as a toast.
    for (const done of [form.onSave, form.onDelete, form.onCancel]) done.subscribe(() => dialog.close());
  }

  protected async uploadPhotos(chooser: HTMLInputElement): Promise<void> {
    const file = chooser.files?.item(0);
    // Emptied, so that choosing the same file again is a change too.
    chooser.value = '';
    if (!file) return;
    this.#log.log(['File type:', file]);

    const upload = this.#utilities.uploadImage(this.#factory, file, LONGEST_SIDE_PX, true);
    // A rejected upload becomes null and ends in the error toast, instead of an unhandled
    // rejection.
    const image = await this.#busy.during(upload).catch(() => null);
    // A failed upload also clears the picture shown from an earlier one.
    this.uploaded.set(image ?? undefined);
    if (image) this.#refreshImages([...this.#held, image]);
    else this.#toasts.toastError('Could not upload this file. Please choose a picture and try again.');
  }

  protected async loadImageLibrary(): Promise<void> {
    const library = await this.#busy.during(this.#http.get<Pick<Image, 'ImageId'>[]>('Images'));
    // Without an answer the held images stay, and the library is not marked as loaded.
    if (!library) return;
    const heldIds = new Set(this.#held.map(({ ImageId }) => ImageId));
    const missing = library.filter(({ ImageId }) => !heldIds.has(ImageId));
    // Images already held are kept as they are, and only missing ones are created. With a, b and c
    // in the library and b held, the list becomes a, c, b; the view sorts it anyway.
    this.#refreshImages([...fillAll(this.#factory.createImage, missing), ...this.#held]);
    this.state.imageLibraryLoaded = true;
  }

  async #save(edited: Image): Promise<void> {
    const saved = await this.#writer.save(edited);
    // Refreshed after a failed save too; only the toast depends on success.
    this.#refreshImages();
    if (saved) this.#toasts.toast('Image saved successfully');
  }

  async #deleteImage(image: Image): Promise<void> {
    if (!(await this.#writer.delete(image, { refused: 'Image is in use and cannot be deleted.' }))) return;
    this.#refreshImages();
    this.#toasts.toast('Image deleted successfully');
  }

  /**
   * Without an argument the current list is copied, so the store gets a new array even if only an
   * image inside it has changed.
   */
  #refreshImages(images = [...this.#held]): void {
    if (this.state.Store) this.state.Store.Images = images;
    this.#imagesVersion.update((version) => version + 1);
  }
}
