/*
 * Turns queued messages into chat bubbles. The component keeps the order it is given, so a caller
 * that wants them chronological passes them through `oldestFirst` beforehand.
 */
import { Component, computed, inject, input } from '@angular/core';
import { dayjs } from '@core/utilities/dates';
import { DeliveryStatus, type QueuedTextMessage } from '@model/messaging/queued-message';
import { KIT } from '@shared/kit';
import { DatePipe } from '@shared/pipes/date-pipe';
import { type Bubble, MessageBubbles } from './message-bubbles';

export function oldestFirst(messages: readonly QueuedTextMessage[]): QueuedTextMessage[] {
  // `toSorted` returns a new array and leaves the input alone. A difference of 0 between the send
  // dates falls through to `LastModified`, where a missing value counts as 1970 and so comes
  // first.
  return messages.toSorted(
    (a, b) => dayjs(a.DateToSend).diff(b.DateToSend) || dayjs(a.LastModified ?? 0).diff(b.LastModified ?? 0),
  );
}

/** The conversation with a customer, from the store's side. */
@Component({
  selector: 'text-thread',
  imports: [KIT, MessageBubbles],
  template: `
    @if (bubbles().length) {
      <message-bubbles [bubbles]="bubbles()" />
    } @else {
      <empty-state icon="sms" heading="No text messages yet." />
    }
  `,
})
export class TextThread {
  readonly messages = input<readonly QueuedTextMessage[]>([]);

  readonly #dates = inject(DatePipe);

  protected readonly bubbles = computed(() =>
    this.messages().map((message): Bubble => {
      // A message without a direction counts as the store's own, and only those can be marked as
      // pending.
      const isOwn = !message.Direction;
      const note = isOwn && message.DeliveryStatus === DeliveryStatus.Pending ? ' · pending' : '';
      const caption = this.#dates.transform(message.DateToSend, 'datetime') + note;
      return { key: message.QueuedTextMessageId, isOwn, copy: message.Copy ?? '', caption };
    }),
  );
}
