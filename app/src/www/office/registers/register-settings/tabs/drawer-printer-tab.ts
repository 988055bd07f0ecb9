/*
 * Shows the printer and cash drawer settings of a register and works out which printer interface
 * is the chosen one.
 */
import { Component, input } from '@angular/core';
import type { Register } from '@model/register/register';
import { KIT } from '@shared/kit';
import { printerInterfaces } from '@shared/printer-connection/printer-interfaces';
import { JOIN_ENCLOSING_FORM } from '@shared/records/enclosing-form';

const INTERFACES = printerInterfaces('Receipt Printer');

@Component({
  selector: 'drawer-printer-tab',
  imports: [KIT],
  viewProviders: [JOIN_ENCLOSING_FORM],
  templateUrl: './drawer-printer-tab.html',
  host: { class: 'stack' },
})
export class DrawerPrinterTab {
  readonly register = input.required<Register>();
  protected readonly interfaces = INTERFACES;

  protected get chosen() {
    // The stored value is a position in the list. A missing value counts as 0, and one beyond the
    // end falls back to the first interface.
    return INTERFACES[this.register().CashDrawerConnectedToPrinterInterface ?? 0] ?? INTERFACES[0];
  }
}
