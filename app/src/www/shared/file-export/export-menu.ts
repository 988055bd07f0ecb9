import { Component, input, output } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatMenuModule } from '@angular/material/menu';
import { MatTooltip } from '@angular/material/tooltip';

@Component({
  selector: 'export-menu',
  imports: [MatIcon, MatIconButton, MatMenuModule, MatTooltip],
  template: `
    <button
      matIconButton
      type="button"
      aria-label="Export"
      matTooltip="Export"
      [disabled]="disabled()"
      [matMenuTriggerFor]="formats"
    >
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
