/*
 * Gives two of the trials a button: one prepares the sample receipt for printing, the other
 * searches the contacts and logs what it finds. While the page is open it also logs the realtime
 * messages of the sample company. The remaining trials are inherited and have no control in this
 * template.
 */
import { Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ContactsApiProvider } from '@core/databases/contacts-api-provider';
import type { PrintLine } from '@model/templates/print-line';
import { KIT } from '@shared/kit';
import { Realtime } from '@www/integrations/realtime/realtime';
import { SAMPLE_COMPANY_ID, SAMPLE_SEARCH } from '../fixed-values';
import { prepareForWebPrint, SAMPLE_RECEIPT } from './samples';
import { TestOperations } from './test-operations';

/** Tries single services. Results go to the developer console. */
@Component({
  selector: 'test',
  imports: [KIT],
  template: `
    <div class="page-content">
      <svg id="barcode" height="0" aria-hidden="true" />
      <div><button matButton="filled" (click)="print()">Print</button></div>
      <div><button matButton="filled" (click)="findContacts()">Find contacts</button></div>
    </div>
  `,
  host: { class: 'page', role: 'main' },
})
export class TestPage extends TestOperations {
  readonly #contacts = inject(ContactsApiProvider);

  printLines: PrintLine[] = [];

  /**
   * super() comes first, and sets up the inherited services and fields. The subscription needs the
   * injection context of the constructor and ends with the page.
   */
  constructor() {
    super();
    inject(Realtime)
      .document(SAMPLE_COMPANY_ID)
      .pipe(takeUntilDestroyed())
      .subscribe((message) => console.log('Current data: ', message));
  }

  protected print(): void {
    // Parses the receipt anew each time, so texts already changed are not changed twice.
    this.printLines = prepareForWebPrint(SAMPLE_RECEIPT);
  }

  protected findContacts(): void {
    this.#contacts.findContacts(SAMPLE_SEARCH).subscribe((contacts) => console.log(contacts));
  }
}
