import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatDialogRef } from '@angular/material/dialog';
import { MatSelectModule } from '@angular/material/select';
import { StateProvider } from '@core/state/state-provider';
import { BackToolbar } from '@shared/back-toolbar/back-toolbar';

/** Closes with the chosen `LayoutId`, or an empty text. */
@Component({
  selector: 'add-to-layout',
  imports: [BackToolbar, MatButton, MatSelectModule],
  templateUrl: './add-to-layout.html',
})
export class AddToLayout {
  protected readonly dialog = inject<MatDialogRef<AddToLayout, string>>(MatDialogRef);
  protected readonly layouts = inject(StateProvider).Store?.Layouts ?? [];
  protected readonly selectedLayoutId = signal(this.layouts.at(0)?.LayoutId);
}
