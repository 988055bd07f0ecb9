/*
 * Subscribes to a company's realtime messages and routes each one by its functionId to a handler,
 * which parses the JSON payload where it needs one. Most of the effects go through the shared
 * state: records are updated in place and then announced through its subjects or refresh calls.
 * Messages are addressed to the company, so handlers for queue counts and text replies first
 * compare the store id with the current store. Contacts are compared by revision, and item changes
 * that arrive during loading wait until the list is there.
 */
import { inject, Injectable } from '@angular/core';
import { DesktopBridge } from '@core/desktop/desktop-bridge';
import { LogProvider } from '@core/log/log-provider';
import { AuthProvider } from '@core/session/auth-provider';
import { GlobalsProvider } from '@core/session/globals-provider';
import { StoreItems } from '@core/session/store-items';
import { StateProvider } from '@core/state/state-provider';
import type { PaymentAuthorizationMessage } from '@core/state/state-records';
import { ContactCache } from '@core/storage/contact-cache';
import { Utilities } from '@core/utilities/utilities';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { Item } from '@model/catalogue/item';
import type { Contact } from '@model/contact/contact';
import { filled } from '@model/entity';
import { NotificationType } from '@model/messaging/notification';
import { ModelFactory } from '@model/model-factory';
import type { Store } from '@model/store/store';
import { Realtime, type RealtimeMessage } from '@www/integrations/realtime/realtime';
import { RareMails } from '@www/messaging/email/rare-mails';
import { type Subscription, take } from 'rxjs';
import { NotificationsProvider } from '../notifications/notifications-provider';
import { refreshItems } from './item-refresh';

/** Lets the confirmation leave while there still is a token. */
const LOG_OUT_AFTER_MS = 2000;

interface QueueCount {
  storeId: string;
  count: number;
}

interface TextReply {
  storeId: string;
  contactName: string;
  message: string;
  queuedTextMessageId: string;
}

type Handler = (payload: string) => void;

/** A message of this kind without its payload is ignored. */
function withPayload<T>(handle: (payload: T) => void): Handler {
  return (text) => {
    // Null, zero and an empty text count as no payload, whereas an empty array or object is still
    // handed on.
    const payload = Utilities.parseJson<T>(text);
    if (payload) handle(payload);
  };
}

/** A contact is also announced when only their sales have changed. Their balances here may then be the newer ones. */
function isNews({ ContactId, Revision }: Contact, known: Contact | null | undefined): known is Contact {
  // The sign of the known revision is ignored: a known -4 or 4 is older than an incoming 5, but a
  // known 5 is not. A contact without a revision counts as 0 and so is never news. A true result
  // also tells the compiler that the known contact exists.
  return known?.ContactId === ContactId && Math.abs(known.Revision ?? 0) < (Revision ?? 0);
}

/** Hands each message of the company's realtime document to the part of the application that it concerns. */
@Injectable({ providedIn: 'root' })
export class RealtimeListener {
  readonly #authProvider = inject(AuthProvider);
  readonly #contactCache = inject(ContactCache);
  readonly #desktopBridge = inject(DesktopBridge);
  readonly #globalsProvider = inject(GlobalsProvider);
  readonly #logProvider = inject(LogProvider);
  readonly #mails = inject(RareMails);
  readonly #modelFactory = inject(ModelFactory);
  readonly #notificationsProvider = inject(NotificationsProvider);
  readonly #realtime = inject(Realtime);
  readonly #state = inject(StateProvider);
  readonly #storeItems = inject(StoreItems);
  readonly #utilitiesProvider = inject(UtilitiesProvider);

  /**
   * Must stay above the handler map, which reads this field while the instance is being built. Two
   * message names share it.
   */
  readonly #announcePayment = withPayload<PaymentAuthorizationMessage>((result) =>
    this.#state.PaymentAuthorization.next(result),
  );

  readonly #handlers = new Map<string, Handler>([
    ['authorization', this.#announcePayment],
    ['iframPaymentSuccessful', this.#announcePayment],
    ['updateContact', withPayload<object>((row) => this.#updateContact(row))],
    ['updateItems', withPayload<Partial<Item>[]>((rows) => this.#updateItems(rows))],
    ['updateQueue', withPayload<QueueCount>((queue) => this.#updateQueue(queue))],
    ['textReply', withPayload<TextReply>((reply) => this.#announceReply(reply))],
    ['checkVersion', () => this.#reportVersion(`${this.#state.appName} version info`)],
    ['checkMinimumSoftwareVersion', () => this.#checkMinimumVersion()],
    ['logout', () => this.#logOut()],
    ['reload', () => this.#desktopBridge.channel?.sendSync({ name: 'reloadWindows', payload: '' })],
  ]);

  /**
   * Whoever calls this owns the subscription and has to end it. A second call without that would
   * handle each message twice.
   */
  setupRealtimeListenner(companyId: string): Subscription {
    return this.#realtime.messages(companyId).subscribe((message) => this.#handle(message));
  }

  #handle({ functionId, payload }: RealtimeMessage): void {
    // The handlers log what they have parsed: the log cannot mask the secrets inside a JSON text.
    this.#logProvider.log(`Realtime data arrived: ${functionId}`);
    try {
      // A functionId without an entry is logged above and otherwise ignored.
      this.#handlers.get(functionId)?.(payload);
    } catch (error) {
      // Only what a handler throws synchronously ends up here. Work that it starts without
      // waiting, such as sending a mail, has to deal with its own failures.
      this.#logProvider.handleError(error);
    }
  }

  #updateContact(row: object): void {
    this.#logProvider.log(['updating contact. Contact updated to: ', row]);
    // The row becomes a full contact first, because the cache, the state and the subscribers of
    // contactUpdated all receive this same object.
    const contact = filled(this.#modelFactory.createContact(), row);
    this.#globalsProvider.updateContactGroups(contact);
    this.#updateCurrentContact(contact);
    this.#state.contactUpdated.next(contact);

    const customer = this.#state.currentTransaction?.Customer;
    // With cached contacts, the cache receives every announced contact, newer or not. Without a
    // cache, the customer of the current sale is updated right here, and only if the revision is
    // higher.
    if (this.#state.Company?.CacheContacts) {
      void this.#contactCache.receive(contact);
    } else if (isNews(contact, customer)) {
      customer.updateFrom(contact);
      this.#state.refreshTransaction();
    }
  }

  #updateCurrentContact(contact: Contact): void {
    const current = this.#state.currentContact;
    if (!isNews(contact, current)) return;
    // Only the balances are taken over, so other fields of the open contact keep their values. The
    // revision goes with them, which makes a repeated message count as old.
    const { TotalPoints, InStoreCredits, Revision } = contact;
    Object.assign(current, { TotalPoints, InStoreCredits, Revision });
    this.#state.refreshContact();
  }

  #updateItems(rows: Partial<Item>[]): void {
    this.#logProvider.log(['Items updated to: ', rows]);
    const store = this.#state.Store;
    if (!store) return;
    // An empty list cannot be refreshed, so the rows either wait for the load or are dropped.
    if (!store.Items.length) return this.#updateLoadedItems(store, rows);
    refreshItems(store, rows, this.#modelFactory);
    this.#state.itemsLoaded.next(store.Items);
    // Evaluated after the refresh: a row of this store that still has no item is new here. Rows of
    // other stores never count, and several new ones lead to a single call of completeLater.
    const isNew = ({ ItemId, StoreId }: Partial<Item>) => StoreId === store.StoreId && !store.getItem(ItemId);
    if (rows.some(isNew)) this.#storeItems.completeLater(store);
  }

  /** The list that is on its way may have been read before the change. */
  #updateLoadedItems(store: Store, rows: Partial<Item>[]): void {
    // When no load is running, there is no list to correct and the rows are dropped.
    if (!this.#state.IsLoadingItemsAndImages) return;
    // take(1) is essential, because #updateItems emits itemsLoaded itself and would otherwise set
    // this off again without end.
    this.#state.itemsLoaded.pipe(take(1)).subscribe(() => {
      // The store may have been switched during the wait, and the rows were meant for the earlier
      // one. The length check keeps an empty load from making the rows wait again.
      if (store === this.#state.Store && store.Items.length) this.#updateItems(rows);
    });
  }

  #updateQueue({ storeId, count }: QueueCount): void {
    // A count of 0 passes too, so an emptied queue is announced like any other.
    if (storeId === this.#state.Store?.StoreId) this.#state.serviceQueueUpdate.next(count);
  }

  #announceReply({ storeId, contactName, message, queuedTextMessageId }: TextReply): void {
    if (storeId !== this.#state.Store?.StoreId) return;
    // The message id goes along because the replies dialog later removes the notification by that
    // id.
    this.#notificationsProvider.addNotification(
      NotificationType.CustomerReply,
      `${contactName}: ${message}`,
      `${contactName} replied: ${message}`,
      queuedTextMessageId,
    );
  }

  #reportVersion(subject: string): void {
    const { appName, Store, version } = this.#state;
    const report = `${appName} version for ${Store?.Name} is: ${version}`;
    this.#confirm(subject, report);
  }

  #confirm(subject: string, report: string): void {
    // Nobody waits for the mail, so the caller goes on whether or not it can be sent.
    void this.#mails.send((mails) => mails.sendRealtimeMessageConfirmation(subject, report));
  }

  #checkMinimumVersion(): void {
    this.#utilitiesProvider.checkMinimumSoftwareVersion();
    this.#reportVersion('Minimum software version checked');
  }

  #logOut(): void {
    // The text is put together now, while the store is still known; the log-out follows after the
    // delay even if the confirmation fails.
    const report = `Log out message for ${this.#state.Store?.Name} received. Trying to log out...`;
    this.#confirm('Log out message received', report);
    setTimeout(() => void this.#authProvider.logOut(), LOG_OUT_AFTER_MS);
  }
}
