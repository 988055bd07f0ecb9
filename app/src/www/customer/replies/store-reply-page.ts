/*
 * Lets the store answer a conversation with either a chosen template or typed text. The
 * conversation object fetches the thread and posts the reply, while the page holds the form's
 * signals and turns a refusal code into a sentence to show.
 */
import { Component, computed, signal } from '@angular/core';
import { KIT } from '@shared/kit';
import { estimateCredits } from '@www/messaging/thread/text-reply';
import { NOT_SENT, PublicThread } from './public-thread';
import { ThreadCard } from './thread-card';

const REFUSALS = new Map([
  [
    'Blocked',
    'The message could not be sent - check your text message balance and account verification, then try again from the app.',
  ],
  ['NoRecipient', 'This customer has no phone number enabled for text messages.'],
  ['Empty', 'Please type a message first.'],
]);

/** Where the store answers a customer's reply once, without signing in. */
@Component({
  selector: 'store-reply',
  imports: [KIT, ThreadCard],
  host: { class: 'page' },
  templateUrl: './store-reply-page.html',
})
export class StoreReplyPage {
  protected readonly conversation = new PublicThread('TextReplies/sr');
  protected readonly message = signal('');
  /** Empty for a message of one's own. */
  protected readonly templateId = signal('');
  protected readonly addReplyLink = signal(true);
  protected readonly errorText = signal('');

  /**
   * Spaces alone do not count as text, so "  " without a template keeps sending off.
   */
  protected readonly canSend = computed(
    () => !this.conversation.sending() && !!(this.templateId() || this.message().trim()),
  );
  /**
   * With a template chosen the typed text is not sent, so the estimate is 0 whatever the box
   * holds.
   */
  protected readonly credits = computed(() =>
    this.templateId() ? 0 : estimateCredits(this.message(), { addReplyLink: this.addReplyLink() }),
  );

  protected async send(): Promise<void> {
    if (!this.canSend()) return;
    this.errorText.set('');
    const refusal = await this.conversation.send({
      Message: this.templateId() ? null : this.message().trim(),
      TemplateId: this.templateId() || null,
      AddReplyLink: this.addReplyLink(),
    });
    // Undefined also covers a thread that was answered before. A failure's empty text has no entry
    // in the table and ends in NOT_SENT.
    if (refusal === undefined) this.message.set('');
    else this.errorText.set(REFUSALS.get(refusal) ?? NOT_SENT);
  }
}
