/*
 * Shows the text messages of the current contact, either as paged rows or as a thread. Both views
 * draw on the one list inherited from MessageTab, so switching needs no separate set of messages.
 * The queue description tells the base class which controller and model to use.
 */
import { Component, computed, inject, input } from '@angular/core';
import type { QueuedTextMessage } from '@model/messaging/queued-message';
import { ModelFactory } from '@model/model-factory';
import { KIT } from '@shared/kit';
import { oldestFirst, TextThread } from '@www/messaging/thread/text-thread';
import { PagedTable } from '../paging/paged-table';
import { type MessageQueue, MessageTab } from './message-tab';

/** The current contact's text messages, as a table or as a conversation. */
@Component({
  selector: 'contact-text-messages',
  imports: [KIT, PagedTable, TextThread],
  host: { class: 'page' },
  templateUrl: './contact-text-messages.html',
  styleUrl: '../paging/paged-rows.scss',
})
export class ContactTextMessages extends MessageTab<QueuedTextMessage> {
  readonly conversationView = input(false);

  protected readonly queue: MessageQueue<QueuedTextMessage> = {
    controller: 'QueuedTextMessages',
    listName: 'TextMessages',
    create: inject(ModelFactory).createQueuedTextMessage,
    idOf: (message) => message.QueuedTextMessageId,
  };
  /**
   * The thread reads from old to new, so the order is recomputed whenever the loaded rows change.
   */
  protected readonly sortedMessages = computed(() => oldestFirst(this.list.rows()));

  protected override isPending(message: QueuedTextMessage): boolean {
    // A message with a Direction set is never pending; only the others are put to the base class's
    // test.
    return !message.Direction && super.isPending(message);
  }

  protected loadOlder(): void {
    // The thread extends backwards through the same paging as the table.
    void this.list.loadMore();
  }
}
