/*
 * Lets a customer answer with typed text that has to fit one segment. An edit made through
 * setMessage clears the too-long mark and, after a pause, asks the back-end for a segment count; a
 * count above 1 blocks sending. The back-end's own TooLong refusal sets the same mark, as a reply
 * can go out before its count is in.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { KIT } from '@shared/kit';
import { EMPTY, Subject, switchMap, timer } from 'rxjs';
import { NOT_SENT, PUBLIC_CALL, PublicThread } from './public-thread';
import { ThreadCard } from './thread-card';

const COUNT_AFTER_MS = 400;

/** Where a customer answers a text message, once and in one segment. */
@Component({
  selector: 'text-reply',
  imports: [KIT, ThreadCard],
  host: { class: 'page' },
  templateUrl: './text-reply-page.html',
})
export class TextReplyPage {
  readonly #http = inject(HttpServiceProvider);
  readonly #messageChanged = new Subject<string>();

  protected readonly conversation = new PublicThread('TextReplies');
  protected readonly message = signal('');
  protected readonly tooLong = signal(false);
  protected readonly errorText = signal('');
  protected readonly canSend = computed(
    () => !this.conversation.sending() && !this.tooLong() && !!this.message().trim(),
  );

  constructor() {
    // switchMap drops the waiting timer or request at the next edit, so a late count for old text
    // cannot mark the new one. Empty text only cancels. A null reply becomes 0 and leaves the mark
    // off.
    this.#messageChanged
      .pipe(
        switchMap((text) => (text ? this.#countSoon(text) : EMPTY)),
        takeUntilDestroyed(),
      )
      .subscribe(({ reply }) => this.tooLong.set(Number(reply) > 1));
  }

  protected setMessage(text: string): void {
    this.message.set(text);
    this.tooLong.set(false);
    this.#messageChanged.next(text);
  }

  protected async send(): Promise<void> {
    if (!this.canSend()) return;
    this.errorText.set('');
    const refusal = await this.conversation.send({ Message: this.message().trim() });
    // Clearing through setMessage also cancels a count that is still under way.
    if (refusal === undefined) this.setMessage('');
    else if (refusal === 'TooLong') this.tooLong.set(true);
    else this.errorText.set(NOT_SENT);
  }

  #countSoon(text: string) {
    const path = `QueuedTextMessages/GetMessageCount?${toQuery({ text })}`;
    return timer(COUNT_AFTER_MS).pipe(
      switchMap(() => this.#http.send<number>({ method: 'GET', path, ...PUBLIC_CALL })),
    );
  }
}
