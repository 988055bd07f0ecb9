/*
 * Edits a register's cash drawer connection, with a name, label and hint that depend on the kind
 * of interface.
 */
import { Component, input } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { MatInputModule } from '@angular/material/input';
import { MatSelectModule } from '@angular/material/select';
import type { Register } from '@model/register/register';
import { PART_OF_FORM } from '../../editor-form';

/** An interface's number is its position. */
const INTERFACES = [
  { name: 'USB / Serial / Local', label: 'Printer name', hint: 'i.e. Receipt Printer' },
  { name: 'Network / Shared', label: 'Network / Shared name', hint: String.raw`i.e. \\computername\PrinterShareName` },
  { name: 'Ethernet', label: 'IP Address', hint: 'i.e. 192.168.1.30' },
];

@Component({
  selector: 'drawer-printer-tab',
  imports: [FormsModule, MatInputModule, MatSelectModule],
  viewProviders: PART_OF_FORM,
  templateUrl: './drawer-printer-tab.html',
  host: { class: 'stack' },
})
export class DrawerPrinterTab {
  readonly register = input.required<Register>();
  protected readonly interfaces = INTERFACES;

  /**
   * Worked out at each read, so it follows a change made inside the same register object. A stored
   * 1 gives "Network / Shared"; a missing number, or one beyond the list such as 5, gives the
   * first entry.
   */
  protected get chosen() {
    return INTERFACES[this.register().CashDrawerConnectedToPrinterInterface ?? 0] ?? INTERFACES[0];
  }
}
