/*
 * Merges queued contact edits with the rows the back-end holds now, using the `unedited` copy kept
 * in each queued row as the common base. The result has one row for each queued one, in the same
 * order and without that copy.
 */
import { inject, Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { HttpServiceProvider } from '../http/http-service-provider';
import { CONTACT_LIST_KEYS } from '../databases/contact-rows';
import { merge } from '../utilities/merge';
import type { StoredRow } from './row';

type ContactRow = StoredRow & { ContactId?: string };

/** Contacts that were changed offline, while another device changed them too: what was edited here holds, and nothing else. */
@Injectable({ providedIn: 'root' })
export class LateContacts {
  readonly #http = inject(HttpServiceProvider);

  async rebase(queued: ContactRow[]): Promise<StoredRow[]> {
    const ids = queued.flatMap(({ ContactId, unedited }) => (unedited && ContactId) || []);
    const stored = ids.length ? await this.#read(ids) : [];
    return queued.map(({ unedited, ...edited }) => {
      const newest = stored.find(({ ContactId }) => ContactId === edited.ContactId);
      // With no base or no stored row there is nothing to merge, so the edit goes on whole.
      if (!unedited || !newest) return edited;
      const { Revision, SyncStatus } = edited;
      const merged = merge<StoredRow>({ opened: unedited, edited, stored: newest }, { listKeys: CONTACT_LIST_KEYS });
      return { ...merged, Revision, SyncStatus };
    });
  }

  async #read(ids: string[]): Promise<ContactRow[]> {
    const call = { method: 'POST', path: 'Contacts/FindContactByIdArray', body: ids, retryOnFailure: false } as const;
    const { kind, reply } = await firstValueFrom(this.#http.send<ContactRow[]>(call));
    // An empty list is a valid answer. A failed read must throw, or its contacts would pass as not
    // stored and go on unmerged.
    if (kind === 'answered' && Array.isArray(reply)) return reply;
    throw new Error('The queued contacts could not be held against the stored ones');
  }
}
