/*
 * Offers the layouts of the present store. They are read once as the dialog is created, so a later
 * change of store does not reach it.
 */
import { Component, inject, signal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { StateProvider } from '@core/state/state-provider';
import { KIT } from '@shared/kit';

/** Closes with the chosen `LayoutId`, or an empty text. */
@Component({
  selector: 'add-to-layout',
  imports: [KIT],
  templateUrl: './add-to-layout.html',
})
export class AddToLayout {
  protected readonly dialog = inject<MatDialogRef<AddToLayout, string>>(MatDialogRef);
  protected readonly layouts = inject(StateProvider).Store?.Layouts ?? [];
  /**
   * Starts on the first layout, and is undefined if there are none.
   */
  protected readonly selectedLayoutId = signal(this.layouts.at(0)?.LayoutId);
}
