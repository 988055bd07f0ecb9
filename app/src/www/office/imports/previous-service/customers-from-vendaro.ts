/*
 * Fetches customers from the previous service with a key and a PIN, converts them to contacts and
 * uploads these in batches. When a batch fails, the run is kept in memory with the count already
 * stored, and the next import with the same key goes on from there instead of fetching again.
 * LastImport is told of the records before the upload begins and of the end only when no batch has
 * failed.
 */
import { Component, inject, signal } from '@angular/core';
import { LockHolds } from '@core/access/lock-holds';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { CHECK_CONNECTION } from '@core/http/call-outcome';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import type { Contact } from '@model/contact/contact';
import { KIT } from '@shared/kit';
import { firstValueFrom } from 'rxjs';
import { ContactImport } from '../customers/contact-import';
import { LastImport } from '../customers/last-import';
import { convertCustomer, type PreviousCustomer } from './previous-customers';

/** The customers that one key fetched, and how far their upload has come. */
interface Run {
  /**
   * Decides whether a stopped run may be resumed: another key means other customers.
   */
  apiKey: string;
  contacts: Contact[];
  /**
   * Customers of the reply that could not be converted.
   */
  leftOut: number;
  /**
   * Contacts already stored, and so the position at which the next upload starts.
   */
  done: number;
}

@Component({
  selector: 'customers-from-fendaro',
  imports: [KIT],
  templateUrl: './customers-from-vendaro.html',
  styles: 'ol { margin: 0; padding-inline-start: var(--space-5); font: var(--mat-sys-body-large); }',
  host: { class: 'page' },
})
export class CustomersFromVendaroComponent {
  readonly #busy = inject(Busy);
  readonly #contacts = inject(ContactImport);
  readonly #http = inject(HttpServiceProvider);
  readonly #last = inject(LastImport);
  readonly #lock = inject(LockHolds);
  readonly #log = inject(LogProvider);
  readonly #toasts = inject(ToastProvider);
  protected readonly state = inject(StateProvider);

  protected readonly apiKey = signal('');
  protected readonly pin = signal('');
  protected readonly customerImportProgress = signal(0);
  /** Started afresh, it would store its first batches, and their credit, a second time. */
  #unfinished?: Run;

  protected async importClientsFromVendaro(): Promise<void> {
    // A second press while something is running is ignored.
    if (this.state.IsBusy) return;
    await this.#lock.holdDuring(this.#busy.during(this.#import(this.apiKey())));
  }

  async #import(apiKey: string): Promise<void> {
    const run = this.#unfinished?.apiKey === apiKey ? this.#unfinished : await this.#fetch(apiKey);
    if (!run) return;
    const onProgress = (done: number, total: number) => {
      // 150 of 400 gives 38; a total of 0 counts as complete and avoids a division by zero.
      this.customerImportProgress.set(total ? Math.round((done / total) * 100) : 100);
      // The last step stays silent because the closing message follows it.
      if (done < total) this.#toasts.toast(`${done} customers imported...`);
    };
    // Automatic retries are off, as a batch whose reply was lost may have been stored already.
    const stop = await this.#contacts.upload(run.contacts, { from: run.done, retryOnFailure: false, onProgress });
    // A finished upload returns nothing, which also clears the kept run, so the same key then
    // fetches afresh.
    this.#unfinished = stop && { ...run, done: stop.done };
    if (!stop) await this.#last.finish();

    if (stop) {
      this.customerImportProgress.set(0);
      this.#log.log(`Customer import stopped on batch ${stop.batch}`);
      const message = `Import stopped: batch ${stop.batch} failed. ${stop.done} of ${run.contacts.length} customers were imported - import the rest again.`;
      this.#toasts.toastError(message, 'OK', 0);
    } else if (run.leftOut) {
      const message = `${run.contacts.length} customers imported. ${run.leftOut} could not be read and ${run.leftOut > 1 ? 'were' : 'was'} left out.`;
      this.#toasts.toastError(message, 'OK', 0);
    } else {
      this.#toasts.toast('All customers imported');
    }
  }

  async #fetch(apiKey: string): Promise<Run | undefined> {
    const path = 'Vendaro/ImportCustomersFromVendaro';
    const call = { method: 'POST', path, body: { apiKey, pin: this.pin() } } as const;
    // The body carries the key and the PIN, so the request is kept out of the log; failures are
    // reported by the lines below instead of by the HTTP service.
    const flags = { logRequest: false, reportFailure: false, waitsForAnswer: true };
    const outcome = await firstValueFrom(this.#http.send<PreviousCustomer[]>({ ...call, ...flags }));
    if (outcome.kind === 'notReached') this.#toasts.toastError(CHECK_CONNECTION);
    if (outcome.kind === 'refused' && typeof outcome.error === 'string') this.#toasts.toastError(outcome.error);
    // An empty list passes and makes a run without contacts; a missing reply ends here.
    if (outcome.kind !== 'answered' || !outcome.reply) return undefined;

    const source = this.#contacts.source();
    // A customer that cannot be converted is logged and skipped, so that it does not stop the
    // others. With 50 in the reply and 48 converted, leftOut becomes 2.
    const records = outcome.reply.flatMap((customer) => {
      try {
        return convertCustomer(customer, source);
      } catch (error) {
        this.#log.handleError(error);
        return [];
      }
    });
    // The page may have been left, or loaded anew, since an import stopped.
    await this.#last.recognize(records);
    const contacts = records.map(({ model }) => model);
    // Must come before the upload, which starts once this method has returned.
    await this.#last.begin(records, contacts);
    return { apiKey, contacts, leftOut: outcome.reply.length - records.length, done: 0 };
  }
}
