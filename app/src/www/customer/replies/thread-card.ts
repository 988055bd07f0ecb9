import { afterRenderEffect, Component, computed, type ElementRef, input, viewChild } from '@angular/core';
import { dayjs } from '@core/utilities/dates';
import { KIT } from '@shared/kit';
import { type Bubble, MessageBubbles } from '@www/messaging/thread/message-bubbles';
import type { PublicThread } from './public-thread';

/** The card of both public reply pages. Its content stands under the conversation. */
@Component({
  selector: 'thread-card',
  imports: [KIT, MessageBubbles],
  templateUrl: './thread-card.html',
  styleUrl: './thread-card.scss',
})
export class ThreadCard {
  readonly conversation = input.required<PublicThread>();
  readonly reader = input.required<'store' | 'customer'>();
  readonly heading = input.required<string | undefined>();
  readonly loadingText = input.required<string>();

  private readonly area = viewChild<ElementRef<HTMLElement>>('area');

  protected readonly bubbles = computed(() =>
    (this.conversation().thread()?.messages ?? []).map(({ direction, copy, dateSent }, key): Bubble => ({
      key,
      isOwn: this.reader() === (direction ? 'customer' : 'store'),
      copy,
      caption: dayjs(dateSent).format('D MMM, h:mm A'),
    })),
  );

  constructor() {
    // Follows the count alone, so that a poll which brings nothing new leaves the reader where they are.
    const messageCount = computed(() => this.bubbles().length);
    afterRenderEffect(() => {
      const area = this.area()?.nativeElement;
      if (area && messageCount()) area.scrollTop = area.scrollHeight;
    });
  }
}
