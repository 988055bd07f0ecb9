import { inject, Injectable } from '@angular/core';
import type { Contact } from '@model/contact/contact';
import { fillAll, filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Register } from '@model/register/register';
import { Subject } from 'rxjs';
import { ContactsApiProvider } from '../databases/contacts-api-provider';
import { IndexedDbProvider } from '../databases/indexed-db-provider';
import { ConnectionStatusProvider } from '../http/connection-status-provider';
import { LogProvider } from '../log/log-provider';
import { StateProvider } from '../state/state-provider';

/**
 * Those whose terms a sale goes by without anybody having looked them up: the customer groups, and the customer whom the
 * register gives to each new sale. No price waits for them, so they are read ahead, whenever they may have changed unheard.
 */
@Injectable({ providedIn: 'root' })
export class StandingCustomers {
  readonly #backend = inject(ContactsApiProvider);
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #database = inject(IndexedDbProvider);
  readonly #factory = inject(ModelFactory);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);
  #asked = 0;
  #taken = 0;

  /** The register's usual customer, once their terms are known. A cart may have been opened before. */
  readonly usualKnown = new Subject<Contact>();

  /** What cannot be read now stays as it is known. Never rejects. */
  async read(): Promise<void> {
    const before = this.#usual();
    try {
      await Promise.all([this.#readGroups(), this.findUsual(this.#state.currentRegister)]);
    } catch (error) {
      this.#log.handleError(error);
    }
    const usual = this.#usual();
    if (usual && !before) this.usualKnown.next(usual);
  }

  /** Gives the register the contact that its `DefaultCustomerId` names, unless another was chosen meanwhile. */
  async findUsual(register: Register | undefined): Promise<void> {
    const contactId = register?.DefaultCustomerId;
    const contact = contactId && (await this.#find(contactId));
    if (!contact || register.DefaultCustomerId !== contactId) return;
    register.DefaultCustomer = contact.IsDeleted ? null : filled(this.#factory.createContact(), contact);
  }

  /** A new device has the store before it has the customers. */
  async #find(contactId: string) {
    const held = await this.#database.findContactById(contactId);
    const mayBeOnItsWay = this.#state.Company?.CacheContacts && this.#connection.IsOnline;
    return held ?? (mayBeOnItsWay ? this.#backend.findContactsById(contactId) : undefined);
  }

  async #readGroups(): Promise<void> {
    const { currentStoreUser: user, Store: store } = this.#state;
    const turn = ++this.#asked;
    const ofAllStores = user?.Role.canAccessCustomersFromOtherStores;
    const rows = await this.#database.getAllContactGroups(ofAllStores ? undefined : store?.StoreId);
    if (!rows || turn < this.#taken || store !== this.#state.Store) return;
    this.#taken = turn;
    this.#state.contactGroups = fillAll(this.#factory.createContact, rows).filter(({ IsDeleted }) => !IsDeleted);
  }

  #usual(): Contact | undefined {
    const { contactGroups, currentRegister } = this.#state;
    const usual = currentRegister?.DefaultCustomer;
    const groupId = usual?.ContactGroupId;
    return usual && (!groupId || contactGroups.some(({ ContactId }) => ContactId === groupId)) ? usual : undefined;
  }
}
