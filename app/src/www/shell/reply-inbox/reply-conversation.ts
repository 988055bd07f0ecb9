/*
 * Shows the text messages exchanged with one contact and sends answers to the selected reply. The
 * thread is loaded in pages from the newest backwards and merged into one signal, which the
 * counters and the button for older messages derive from. Both ways of answering run through the
 * same private step: it blocks the composer, tells the owner of the reply about a success, and
 * reloads the newest page a little later.
 */
import {
  afterNextRender,
  Component,
  computed,
  DestroyRef,
  type ElementRef,
  inject,
  Injector,
  input,
  type OnInit,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { TemplateType } from '@core/configuration/template-type';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { StateProvider } from '@core/state/state-provider';
import { fillAll } from '@model/entity';
import type { QueuedTextMessage } from '@model/messaging/queued-message';
import { ModelFactory } from '@model/model-factory';
import type { TextMessageTemplate } from '@model/templates/text-message-template';
import { withReplyLink } from '@shared/entry-form/reply-link';
import { KIT } from '@shared/kit';
import { estimateCredits, type TextReply } from '@www/messaging/thread/text-reply';
import { oldestFirst, TextThread } from '@www/messaging/thread/text-thread';
import { firstValueFrom, timer } from 'rxjs';
import { ReplyAnswers } from './reply-answers';

const THREAD_PAGE_SIZE = 30;
const RELOAD_AFTER_SEND_MS = 1500;

/** The conversation that one reply belongs to, with the means to answer it. */
@Component({
  selector: 'reply-conversation',
  imports: [KIT, TextThread],
  host: { class: 'dialog' },
  templateUrl: './reply-conversation.html',
  styles: `
    .composer {
      gap: var(--space-2);
      padding: var(--space-3) var(--space-4);
      border-block-start: var(--app-border);
    }
  `,
})
export class ReplyConversation implements OnInit {
  readonly reply = input.required<TextReply>();
  /** Lives as long as the dialog, so that an answer which is queued after this view has gone still counts. */
  readonly onAnswered = input.required<(reply: TextReply) => void>();
  readonly dismissed = output();

  readonly #answers = inject(ReplyAnswers);
  readonly #destroyRef = inject(DestroyRef);
  readonly #factory = inject(ModelFactory);
  readonly #http = inject(HttpServiceProvider);
  readonly #injector = inject(Injector);
  readonly #state = inject(StateProvider);
  private readonly area = viewChild.required<ElementRef<HTMLElement>>('area');

  protected readonly thread = signal<QueuedTextMessage[]>([]);
  protected readonly threadLoading = signal(false);
  protected readonly sending = signal(false);
  protected readonly composeText = signal('');
  protected readonly addReplyLink = signal(true);
  readonly #threadTotal = signal(0);
  /**
   * The offset of the oldest page loaded so far. Reloading the newest page leaves it alone.
   */
  #threadSkip = 0;

  /**
   * With a total of 70 and pages of 30, this holds at 30 and 60 messages and ends at 70.
   */
  protected readonly canLoadOlder = computed(() => this.thread().length < this.#threadTotal());
  protected readonly canCustomReply = computed(() => !!this.#state.currentStoreUser?.Role?.canSendCustomTextMessages);
  /**
   * Follows the link switch as well as the text, because the link takes up room in the message.
   */
  protected readonly credits = computed(() =>
    estimateCredits(this.composeText(), { addReplyLink: this.addReplyLink() }),
  );
  /** They are filled from the transaction, so a reply without one has none. */
  protected readonly replyTemplates = computed(() => {
    const templates = this.reply().TransactionId ? this.#state.Store?.TextMessageTemplates : [];
    return templates?.filter(({ Type }) => Type === TemplateType.Transaction) ?? [];
  });

  ngOnInit(): void {
    void this.#showNewest();
  }

  protected async loadOlder(): Promise<void> {
    const skip = this.#threadSkip + THREAD_PAGE_SIZE;
    // The offset moves from 0 to 30 to 60 only after a page has arrived, so a failed attempt asks
    // for the same page next time.
    if (await this.#loadThread(skip)) this.#threadSkip = skip;
  }

  protected sendCustom(): Promise<void> {
    // The link is added to the outgoing text only; the field keeps what was typed, so a second
    // attempt does not add it twice.
    const text = this.addReplyLink() ? withReplyLink(this.composeText()) : this.composeText();
    return this.#send(this.#answers.sendCustom(this.reply(), text));
  }

  protected sendWith(template: TextMessageTemplate): Promise<void> {
    return this.#send(this.#answers.sendWith(this.reply(), template));
  }

  /** An answer that was not queued stays in the field, and the reply stays unseen. */
  async #send(answering: Promise<boolean>): Promise<void> {
    this.sending.set(true);
    // The sending flag is cleared on rejection too. In that case the error travels on, and the
    // lines below are not reached.
    if (!(await answering.finally(() => this.sending.set(false)))) return;
    this.composeText.set('');
    // Called even when the view has been closed meanwhile, as the answer has been queued all the
    // same.
    this.onAnswered()(this.reply());
    // The pause gives the new message time to appear in the thread. The timer stops when the view
    // goes.
    timer(RELOAD_AFTER_SEND_MS)
      .pipe(takeUntilDestroyed(this.#destroyRef))
      .subscribe(() => void this.#showNewest());
  }

  async #showNewest(): Promise<void> {
    // The view may have been destroyed during the load, and then there is neither an area to
    // scroll nor an injector to render with.
    if (!(await this.#loadThread(0)) || this.#destroyRef.destroyed) return;
    const area = this.area().nativeElement;
    // The new messages have no height before they are rendered, so scrolling at once would stop
    // short of the end.
    afterNextRender(() => (area.scrollTop = area.scrollHeight), { injector: this.#injector });
  }

  async #loadThread(skip: number): Promise<boolean> {
    const contactId = this.reply().ContactId;
    // A reply without a contact has no thread; the loading flag is not touched.
    if (!contactId) return false;
    this.threadLoading.set(true);
    const query = toQuery({ contactId, pageSize: THREAD_PAGE_SIZE, skip });
    const page = await firstValueFrom(
      this.#http.get<{ TextMessages?: object[]; TotalCount: number }>('Contacts/GetTextMessages', query),
    );
    this.threadLoading.set(false);
    // A failed load leaves the messages and the total as they are.
    if (!page?.TextMessages) return false;

    this.#threadTotal.set(page.TotalCount);
    const messages = [...this.thread(), ...fillAll(this.#factory.createQueuedTextMessage, page.TextMessages)];
    // Pages can overlap when messages arrive between two loads. Keyed by id, the later copy wins:
    // 30 known messages and a page of 30 with 29 of them make 31. Sorting comes last because the
    // map keeps the order of insertion.
    const byId = new Map(messages.map((message) => [message.QueuedTextMessageId, message]));
    this.thread.set(oldestFirst([...byId.values()]));
    return true;
  }
}
