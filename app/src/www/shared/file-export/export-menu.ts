/*
 * Offers two export formats behind one icon button and emits the choice. It writes no file itself:
 * the parent listens to the outputs and does the export.
 */
import { Component, input, output } from '@angular/core';
import { KIT } from '../kit';

@Component({
  selector: 'export-menu',
  imports: [KIT],
  template: `
    <button matIconButton tip="Export" [disabled]="disabled()" [matMenuTriggerFor]="formats">
      <mat-icon>save_alt</mat-icon>
    </button>
    <mat-menu #formats>
      <button mat-menu-item (click)="csv.emit()">CSV</button>
      <button mat-menu-item (click)="excel.emit()">Excel</button>
    </mat-menu>
  `,
})
export class ExportMenu {
  readonly disabled = input(false);
  readonly csv = output();
  readonly excel = output();
}
