/*
 * Lists the customer replies that nobody has seen yet and opens the conversation of the selected
 * one. The list is loaded once on creation, and the shell's notifications are brought into line
 * with it. Dismissing a reply marks it seen on the server, then removes it from the list and from
 * the notifications.
 */
import { Component, inject, signal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { KIT } from '@shared/kit';
import { ContactDialogs } from '@www/counter/contacts/contact-dialogs';
import { ContactTypeToNamePipe } from '@www/counter/contacts/contact-type-to-name-pipe';
import type { TextReply } from '@www/messaging/thread/text-reply';
import { NotificationsProvider } from '../notifications/notifications-provider';
import { ReplyAnswers } from './reply-answers';
import { ReplyConversation } from './reply-conversation';

/** The store's inbox for the answers of its customers. */
@Component({
  selector: 'text-replies',
  imports: [ContactTypeToNamePipe, KIT, ReplyConversation],
  host: { class: 'dialog' },
  templateUrl: './text-replies-dialog.html',
  styleUrl: './text-replies-dialog.scss',
})
export class TextRepliesDialog {
  protected readonly dialog = inject(MatDialogRef, { optional: true });
  readonly #answers = inject(ReplyAnswers);
  readonly #contacts = inject(ContactDialogs);
  readonly #http = inject(HttpServiceProvider);
  readonly #notifications = inject(NotificationsProvider);

  protected readonly replies = signal<TextReply[]>([]);
  protected readonly loading = signal(true);
  /** The reply whose conversation is open. */
  protected readonly selected = signal<TextReply | undefined>(undefined);

  constructor() {
    // Read before the request starts, so a reply that is announced while the request runs is not
    // among those compared with its result.
    const counted = this.#notifications.replies();
    this.#http.get<TextReply[]>('TextReplies/unseen').subscribe((replies) => {
      // A failed request says nothing about what has been answered, so the notifications stay and
      // only the list is empty.
      if (replies) this.#notifications.dropAnswered(counted, replies);
      this.loading.set(false);
      this.replies.set(replies ?? []);
      // A single reply needs no choosing and is opened at once.
      if (replies?.length === 1) this.selected.set(replies[0]);
    });
  }

  protected hasOthers(reply: TextReply): boolean {
    return this.replies().some((other) => other !== reply);
  }

  /**
   * An arrow function, so that it keeps its instance when passed on as a plain function, as
   * dismissAll does.
   */
  protected readonly dismiss = (reply: TextReply): void => {
    // A reply that has already left the list is not marked a second time, for example when its
    // answer is confirmed after it was dismissed.
    if (!this.replies().includes(reply)) return;
    const path = `TextReplies/markseen/${reply.QueuedTextMessageId}`;
    // A failure only brings the reply back at the next log-in.
    this.#http.send({ method: 'POST', path, retryOnFailure: false }).subscribe();
    this.replies.update((replies) => replies.filter((other) => other !== reply));
    this.#notifications.removeNotification(reply.QueuedTextMessageId);
  };

  /** One that has come since the list was opened is still to be read. */
  protected dismissAll(): void {
    // Each dismissal puts a new array into the signal, so this loop goes on undisturbed over the
    // one it began with.
    this.replies().forEach(this.dismiss);
    this.dialog?.close();
  }

  protected dismissAndClose(reply: TextReply): void {
    this.dismiss(reply);
    this.dialog?.close();
  }

  protected async viewContact({ ContactId }: TextReply): Promise<void> {
    const contact = await this.#answers.loadContact(ContactId);
    // loadContact has already shown the failure, so there is nothing more to do without a contact.
    if (contact) await this.#contacts.showPage(contact);
  }
}
