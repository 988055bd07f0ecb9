import { inject, Injectable } from '@angular/core';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { type CallOutcome, outcomeOfReply } from '@core/http/call-outcome';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { ContactCache } from '@core/storage/contact-cache';
import type { Row } from '@core/storage/row';
import type { Contact } from '@model/contact/contact';
import { ModelFactory } from '@model/model-factory';
import { type ImportRecord, ImportUnanswered } from '@shared/import-wizard/definition/import-definition';
import { firstValueFrom } from 'rxjs';
import { isGuid } from '../items/known-items';
import { customerExtraFields } from './customer-fields';
import type { ContactSource } from './customer-records';

const BATCH_SIZE = 250;
const STORED_ALREADY = 'Already in your records. Importing it will create a second customer.';

interface BatchReply {
  Collection?: Row<Contact>[];
  Revision?: number;
}

interface UploadOptions {
  /** How many of the contacts are imported already. */
  from?: number;
  retryOnFailure: boolean;
  onProgress: (done: number, total: number) => void;
}

/** Where an upload stopped: the failed batch, counted from 1, and the number of contacts before it. */
interface Stop {
  batch: number;
  done: number;
  /** No answer came, so nothing is known to be wrong with the contacts. */
  isUnanswered?: true;
}

/** Brings new contacts into the company, from a file or from the previous service. */
@Injectable({ providedIn: 'root' })
export class ContactImport {
  readonly #cache = inject(ContactCache);
  readonly #db = inject(IndexedDbProvider);
  readonly #factory = inject(ModelFactory);
  readonly #http = inject(HttpServiceProvider);
  readonly #keys = inject(LocalStorageProvider);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);

  source(): ContactSource {
    const { Company, currentStoreUser, Store } = this.#state;
    const { createContact } = this.#factory;
    return {
      createContact,
      extraFields: customerExtraFields(Company),
      userId: currentStoreUser?.UserId,
      countryCode: Store?.CountryCode,
    };
  }

  /** Warns of the rows that came from the company's own list, and would make second customers. */
  async warnOfStored(records: readonly ImportRecord<Contact>[]): Promise<void> {
    const byId = Map.groupBy(records, ({ cells }) => cells['ContactId']?.toLowerCase() ?? '');
    const ids = [...byId.keys()].filter(isGuid);
    if (!ids.length) return;
    const found = await firstValueFrom(this.#http.postObject<Row<Contact>[]>('Contacts/FindContactByIdArray', ids));
    if (!found) throw new ImportUnanswered();
    for (const { ContactId, IsDeleted } of found)
      for (const record of (!IsDeleted && byId.get(ContactId.toLowerCase())) || [])
        record.duplicateReason = STORED_ALREADY;
  }

  /** Sends one batch after the other, and gives nothing when all are stored. */
  async upload(
    contacts: Contact[],
    { from = 0, retryOnFailure, onProgress }: UploadOptions,
  ): Promise<Stop | undefined> {
    const storeId = this.#state.Store?.StoreId;
    let done = from;
    do {
      const batch = contacts.slice(done, done + BATCH_SIZE);
      // Another window may log in elsewhere meanwhile, and these customers must not follow it.
      const isOurs = await this.#keys.isLoggedInTo(storeId);
      const outcome = isOurs ? await this.#cache.holdDuring(this.#send(batch, retryOnFailure)) : 'refused';
      if (outcome !== 'answered')
        return { batch: done / BATCH_SIZE + 1, done, ...(outcome === 'notReached' && { isUnanswered: true }) };
      done += batch.length;
      onProgress(done, contacts.length);
    } while (done < contacts.length);
    this.#log.log('All customers imported');
    return undefined;
  }

  /** The back-end has the batch once this is 'answered'. */
  async #send(batch: Contact[], retryOnFailure: boolean): Promise<CallOutcome['kind']> {
    const reply = await firstValueFrom(this.#http.importContacts<BatchReply>(batch, retryOnFailure));
    if (!reply) return 'notReached';
    const { kind } = outcomeOfReply(reply, 'POST');
    if (kind === 'answered')
      await this.#storeImportedBatch(reply).catch((error: unknown) => this.#log.handleError(error));
    return kind;
  }

  async #storeImportedBatch({ Collection, Revision }: BatchReply): Promise<void> {
    if (!this.#state.Company?.CacheContacts || !Collection?.length) return;
    await this.#db.bulkPut('Contacts', Collection);
    await this.#db.advanceRevision('Contacts', Revision, Collection);
  }
}
