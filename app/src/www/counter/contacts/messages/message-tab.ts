import { computed, Directive, inject, type OnInit } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { fillAll } from '@model/entity';
import { DeliveryStatus, type QueuedEmail, type QueuedTextMessage } from '@model/messaging/queued-message';
import { firstValueFrom } from 'rxjs';
import { ContactQueries } from '../contact-queries';
import { type Page, PAGE_SIZES, PagedRows, type Slice } from '../paging/paged-rows';

/** How one of the back-end's two queues is reached. */
export interface MessageQueue<Message> {
  controller: string;
  /** The reply's field, and the end of the query's name. */
  listName: 'Emails' | 'TextMessages';
  create: () => Message;
  idOf: (message: Message) => string;
}

/** What the store has queued for the current contact, newest first. */
@Directive()
export abstract class MessageTab<Message extends QueuedEmail | QueuedTextMessage> implements OnInit {
  protected abstract readonly queue: MessageQueue<Message>;

  protected readonly busy = inject(Busy);
  protected readonly http = inject(HttpServiceProvider);
  protected readonly toasts = inject(ToastProvider);
  readonly #queries = inject(ContactQueries);
  readonly #state = inject(StateProvider);

  protected readonly list = new PagedRows<Message>((slice) => this.#load(slice));
  /** The columns are chosen once, and stay when the window is resized. */
  protected readonly isWide = computed(() => (this.#state.currentViewSize ?? ViewSize.XS) > ViewSize.XS);

  constructor() {
    this.#state.contactSelected.pipe(takeUntilDestroyed()).subscribe(() => void this.list.reload(PAGE_SIZES[0]));
  }

  ngOnInit(): void {
    // The busy flag must not change while the page is being drawn.
    queueMicrotask(() => void this.list.reload());
  }

  protected isPending(message: Message): boolean {
    return message.DeliveryStatus === DeliveryStatus.Pending;
  }

  protected async deleteMessage(id: string): Promise<void> {
    const isIt = (message: Message) => this.queue.idOf(message) === id;
    const { kind, reply } = await firstValueFrom(
      this.http.send({ method: 'DELETE', path: `${this.queue.controller}/${id}` }),
    );
    if (kind === 'answered' && reply) {
      this.toasts.toast('Message deleted successfully');
      return this.list.remove(isIt);
    }
    // A message that has gone out and a call that failed give the same answer; only the list tells them apart.
    await this.list.refresh();
    const message = this.list.rows().find(isIt);
    if (!message) return;
    if (this.isPending(message)) this.toasts.toastError('Could not delete the message. Please try again.');
    else this.toasts.toast('Sorry this message has already been sent and cannot be deleted.');
  }

  async #load(slice: Slice): Promise<Page<Message> | null> {
    type Reply = Partial<Record<typeof listName, object[]>> & { TotalCount: number };
    const { listName, create } = this.queue;
    const query = { contactId: this.#state.currentContact?.ContactId, ...slice };
    const reply = await this.busy.during(this.#queries.ask<Reply>(`Contacts/Get${listName}`, query));
    return reply && { rows: fillAll(create, reply[listName]), totalCount: reply.TotalCount };
  }
}
