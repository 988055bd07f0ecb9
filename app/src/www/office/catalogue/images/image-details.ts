/*
 * Holds one image for editing and offers save, delete and cancel as outputs; storing, deleting and
 * closing the dialog are left to whoever opened it.
 */
import { Component, inject, model, output } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { Image } from '@model/catalogue/image';
import { KIT } from '@shared/kit';

@Component({
  selector: 'image-details',
  imports: [KIT],
  templateUrl: './image-details.html',
})
export class ImageDetails {
  readonly currentImage = model<Image>();
  readonly onSave = output<Image>();
  readonly onDelete = output<Image>();
  readonly onCancel = output();
  protected readonly state = inject(StateProvider);
}
