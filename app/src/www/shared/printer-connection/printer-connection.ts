/*
 * Offers the choice of a printer's interface and the field for its name, whose wording depends on
 * that choice. The list of interfaces is built once and shared by all instances.
 */
import { booleanAttribute, Component, input } from '@angular/core';
import { KIT } from '../kit';
import { JOIN_ENCLOSING_FORM } from '../records/enclosing-form';
import { printerInterfaces } from './printer-interfaces';

const INTERFACES = printerInterfaces('Receip Printer');

/** The two fields that say how a printer is reached. Edits the record in place. */
@Component({
  selector: 'printer-connection',
  imports: [KIT],
  templateUrl: './printer-connection.html',
  viewProviders: [JOIN_ENCLOSING_FORM],
  host: { class: 'form-grid' },
})
export class PrinterConnection {
  readonly printer = input.required<{ PrinterInterface: number; PrinterName?: string }>();
  readonly nameRequired = input(false, { transform: booleanAttribute });

  protected readonly interfaces = INTERFACES;

  protected nameField() {
    // `PrinterInterface` serves as the index: 2 picks the Ethernet entry, while 3 is past the end
    // and falls back to the first.
    return INTERFACES.at(this.printer().PrinterInterface) ?? INTERFACES[0];
  }
}
