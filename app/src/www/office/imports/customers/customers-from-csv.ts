/*
 * Gives the import wizard what it needs to bring in customers from a file, and runs the upload.
 * The records of the last build are kept, because the upload gets only the chosen contacts, while
 * LastImport also needs the cells they came from.
 */
import { Component, inject } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Contact } from '@model/contact/contact';
import {
  type ImportDefinition,
  type ImportProgress,
  type ImportRecord,
  ImportUnanswered,
} from '@shared/import-wizard/definition/import-definition';
import { sampleUrlOf } from '@shared/import-wizard/definition/sample-files';
import { ImportWizardComponent } from '@shared/import-wizard/import-wizard';
import { KIT } from '@shared/kit';
import { defer } from 'rxjs';
import { ContactImport } from './contact-import';
import { completeMapping, customerFields, requireName } from './customer-fields';
import { buildCustomerRecords } from './customer-records';
import { LastImport } from './last-import';

@Component({
  selector: 'customers-From-Csv',
  imports: [ImportWizardComponent, KIT],
  templateUrl: '../file-import-page.html',
  host: { class: 'page' },
})
export class CustomersFromCsv {
  readonly #contacts = inject(ContactImport);
  readonly #last = inject(LastImport);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  #records: ImportRecord<Contact>[] = [];

  /**
   * Has to stay below the injected fields, as building it already uses them.
   */
  protected readonly definition = this.#buildDefinition();

  #buildDefinition(): ImportDefinition<Contact> {
    const source = this.#contacts.source();
    return {
      title: 'Import customers',
      entityNamePlural: 'customers',
      sampleUrl: sampleUrlOf(this.#state, 'Customer'),
      fields: customerFields(source.extraFields),
      validateMapping: requireName,
      afterAutoMap: completeMapping,
      buildRecords: async (rows, dateFormat) => {
        this.#records = buildCustomerRecords(rows, dateFormat, source);
        await this.#contacts.warnOfStored(this.#records);
        // Leaves a duplicate reason that a row already has, and may give a row the id from an
        // import that stopped.
        await this.#last.recognize(this.#records);
        return this.#records;
      },
      // Nothing is sent until the wizard subscribes.
      importRecords: (contacts, onProgress) => defer(() => this.#importRecords(contacts, onProgress)),
    };
  }

  async #importRecords(contacts: Contact[], onProgress: ImportProgress): Promise<true> {
    // Stored before the first batch goes out, so that even a reload in the middle leaves the ids
    // to be found.
    await this.#last.begin(this.#records, contacts);
    const stop = await this.#contacts.upload(contacts, { retryOnFailure: true, onProgress });
    if (!stop) {
      // Reached only when no batch failed; otherwise the rows stay unfinished and are recognized
      // next time.
      await this.#last.finish();
      return true;
    }
    const message = `Import stopped: batch ${stop.batch} failed. ${stop.done} of ${contacts.length} imported - import the rest again.`;
    this.#toasts.toastError(message, 'OK', 0);
    throw stop.isUnanswered ? new ImportUnanswered() : new Error(message);
  }
}
