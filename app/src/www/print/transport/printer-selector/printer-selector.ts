/*
 * Asks for another printer when the named one cannot be used, both for prints and for the cash
 * drawer. The opener hands over the printers and the missing name as dialog data, and gets the
 * answer when the dialog closes.
 */
import { Component, inject } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';
import type { SystemPrinter } from '@core/desktop/desktop-channel';
import { KIT } from '@shared/kit';

export interface PrinterChoice {
  printers: SystemPrinter[];
  /** The one that is missing. */
  printerName: string;
  /** False for the cash drawer. */
  isPrint: boolean;
}

const PRINT_TEXTS = {
  problem: 'not found',
  question: 'Would you like to try one of the printers below?',
  button: 'Try printer',
};

const DRAWER_TEXTS = {
  problem: 'is not connected to your register',
  question: 'Would you like to try opening the drawer via one of the printers below?',
  button: 'Open drawer',
};

/** Closes with the display name of the chosen printer. */
@Component({
  selector: 'printer-selector',
  imports: [KIT],
  templateUrl: './printer-selector.html',
})
export class PrinterSelector {
  protected readonly choice = inject<PrinterChoice>(MAT_DIALOG_DATA);
  protected readonly dialog = inject<MatDialogRef<PrinterSelector, string>>(MatDialogRef);
  /**
   * Reads choice, so it has to stay below it: fields are set in the order they are written.
   */
  protected readonly texts = this.choice.isPrint ? PRINT_TEXTS : DRAWER_TEXTS;
}
