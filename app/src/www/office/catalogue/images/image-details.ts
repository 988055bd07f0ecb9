import { Component, inject, model, output } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatInputModule } from '@angular/material/input';
import { StateProvider } from '@core/state/state-provider';
import type { Image } from '@model/catalogue/image';
import { BackToolbar } from '@shared/back-toolbar/back-toolbar';

@Component({
  selector: 'image-details',
  imports: [BackToolbar, FormsModule, MatButton, MatInputModule],
  templateUrl: './image-details.html',
})
export class ImageDetails {
  readonly currentImage = model<Image>();
  readonly onSave = output<Image>();
  readonly onDelete = output<Image>();
  readonly onCancel = output();
  protected readonly state = inject(StateProvider);
}
