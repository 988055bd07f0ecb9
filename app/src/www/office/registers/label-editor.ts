import { Directive, effect, inject, output, viewChild } from '@angular/core';
import { NgForm } from '@angular/forms';
import { MatDialogRef } from '@angular/material/dialog';

/** An editor that stands beside its list, where the page saves it, and in a dialog for a new label. */
@Directive()
export abstract class LabelEditor<T> {
  readonly onSave = output<T>();
  readonly onCancel = output();

  protected readonly dialog = inject(MatDialogRef, { optional: true });
  private readonly form = viewChild(NgForm);

  protected cancelClicked(): void {
    this.onCancel.emit();
    this.dialog?.close();
  }

  /** The dialog keeps its form to itself, so that the page goes on checking its own editor. */
  protected handFormTo(list: { form?: NgForm }): void {
    if (!this.dialog) effect(() => (list.form = this.form()));
  }

  protected submit(label: T): void {
    if (this.form()?.invalid) return;
    this.onSave.emit(label);
    this.dialog?.close();
  }
}
