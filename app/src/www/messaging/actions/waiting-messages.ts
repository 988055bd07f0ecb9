import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { type Dayjs, dayjs } from '@core/utilities/dates';
import { isSameNumber } from '@core/utilities/international-number';
import { mailAddresses } from '@core/utilities/mail-addresses';
import { getDelay, isAhead } from '@core/utilities/times';
import type { User } from '@model/company/user';
import { DeliveryStatus, type QueuedEmail, type QueuedTextMessage } from '@model/messaging/queued-message';
import { type Action, ActionType } from '@model/templates/action';
import { type Told, toldOf } from '@model/transaction/told';
import type { Transaction } from '@model/transaction/transaction';
import { firstValueFrom } from 'rxjs';
import { Outbox } from '../outbox';
import type { StaffRecipient } from '../recipients/recipient-rules';
import { ActionContext } from './action-context';
import { hasHappened, startOf, waitsUponDone } from './action-rules';
import { TransactionSteps } from './transaction-steps';

type Message = Partial<QueuedEmail & QueuedTextMessage> & { StoreId?: string };

/** An action whose message was written by another time, or for somebody else. */
interface Change {
  action: Action;
  then?: number;
  /** None once the message would come too late. */
  now?: number;
  /** None may have been written yet. */
  isNew: boolean;
  /** Who was to do the work, if the action writes to them and not to the customer. */
  colleague?: User;
  /** Only that has changed: what others get stays. */
  isTakenOver: boolean;
}

const QUEUES = [
  { type: ActionType.EMAIL, controller: 'QueuedEmails', list: 'Emails', key: 'QueuedEmailId' },
  { type: ActionType.TEXTMESSAGE, controller: 'QueuedTextMessages', list: 'TextMessages', key: 'QueuedTextMessageId' },
] as const;
type Queue = (typeof QUEUES)[number];

const PAGE = 100;

/**
 * A message about an order can wait for days. When the appointment that it names moves, it is written anew, also if the old one
 * has gone out; when the goods that it asks for or announces are handed over, or the order ends, it goes.
 */
@Injectable({ providedIn: 'root' })
export class WaitingMessages {
  readonly #context = inject(ActionContext);
  readonly #http = inject(HttpServiceProvider);
  readonly #log = inject(LogProvider);
  readonly #outbox = inject(Outbox);
  readonly #state = inject(StateProvider);
  readonly #steps = inject(TransactionSteps);
  readonly #toasts = inject(ToastProvider);
  #lastInLine: Promise<void> = Promise.resolve();

  /**
   * To be called once a change is stored. It waits for what is still being written, or sent again because its reply was lost:
   * it would not find that.
   * @param before what the messages were written by, and `now` what they are to say: nothing once the order is gone
   */
  follow(order: Transaction, before: Told, now = toldOf(order)): Promise<void> {
    const work = () => this.#outbox.idle().then(() => this.#follow(order, before, now));
    return (this.#lastInLine = this.#lastInLine.then(work).catch((error: unknown) => this.#log.handleError(error)));
  }

  async #follow(order: Transaction, before: Told, now: Told): Promise<void> {
    const contactId = before.customerId;
    if (!contactId) return;
    const actions = this.#state.Store?.Actions ?? [];
    const changes = actions.flatMap((action) => this.#changeOf(action, order, before, now) ?? []);
    // Another store that did the work asks the customer to come by actions of its own.
    const workroom =
      now.isCollected && order.OutsourcedStoreId !== this.#state.Store?.StoreId && order.OutsourcedStoreId;
    const isOver = ({ StoreId }: Message) => !!now.isGone || (!!workroom && StoreId === workroom);
    for (const queue of QUEUES) {
      const isOfQueue = ({ Type }: Action) => Type === queue.type;
      const ofQueue = changes.filter(({ action }) => isOfQueue(action));
      if (!ofQueue.length && !workroom && !(now.isGone && actions.some(isOfQueue))) continue;
      const messages = await this.#messagesAbout(order, queue, contactId);
      const outdated = messages && (await this.#remove(messages, queue, ofQueue, isOver));
      if (outdated) await this.#write(order, messages, ofQueue, outdated);
      else void this.#tellFailure(order).catch((error: unknown) => this.#log.handleError(error));
    }
  }

  #changeOf(action: Action, order: Transaction, before: Told, now: Told): Change | undefined {
    const [then, time] = [before, now].map((told) => startOf(action, told));
    const isSame = then === time && before.customerId === now.customerId;
    const [colleague, next] = [before, now].map((told) => this.#colleague(action, told));
    const isTakenOver = isSame && !!colleague && !!next && colleague !== next;
    if (isSame && !isTakenOver) return undefined;
    const isInTime = canBeSent(action, time);
    // Somebody has deleted the status "Returned", or taken a hand-over back.
    const isBack = (before.isReversed && !now.isReversed) || (before.isCollected && !now.isCollected);
    const wasTooLate = isAhead(action.ActionExtraData.Delay) && !canBeSent(action, then);
    const isNew = isInTime && (isBack || wasTooLate) && this.#hasRun(action, order);
    return then || isNew
      ? { action, then, now: isInTime ? time : undefined, isNew, colleague, isTakenOver }
      : undefined;
  }

  #colleague(action: Action, { staff }: Told): User | undefined {
    const userId = staff?.[this.#template(action)?.RecipientType as StaffRecipient];
    // They may have left the store since.
    return this.#state.Company?.Users.find((user) => user.UserId === userId);
  }

  #hasRun(action: Action, order: Transaction): boolean {
    return !!this.#state.currentRegister?.RegisterActions.includes(action.ActionId) && hasHappened(action, order);
  }

  async #tellFailure({ TransactionIds }: Transaction): Promise<void> {
    await this.#state.staffAreBack();
    const text = `The messages that wait for ${TransactionIds} could not be changed. Please check them on the customer's page.`;
    this.#toasts.toastError(text);
  }

  /** Gives the changes whose messages were found. Undefined when the back-end did not answer. */
  async #remove(
    messages: Message[],
    { type, controller, key }: Queue,
    changes: Change[],
    isOver: (message: Message) => boolean,
  ): Promise<Set<Change> | undefined> {
    const outdated = new Set<Change>();
    const actions = this.#state.Store?.Actions.filter(({ Type }) => Type === type) ?? [];
    for (const message of messages) {
      const dueThen = changes.filter(
        ({ action, then, colleague, isTakenOver }) =>
          this.#isFor(message, action, then) && (!isTakenOver || this.#isTo(colleague, message)),
      );
      // Its template may have been edited since. What another action has written for the same minute stays.
      const isKnown = actions.some((action) => this.#isFrom(action, message));
      const possible = isKnown ? dueThen.filter(({ action }) => this.#isFrom(action, message)) : dueThen;
      const change = this.#writerOf(message, possible);
      // What is due by now, such as the receipt, still goes out.
      if (!change && !(isOver(message) && dayjs(message.DateToSend).isAfter(dayjs()))) continue;
      if (message.DeliveryStatus === DeliveryStatus.Pending) {
        const { kind, reply: isRemoved } = await this.#send('DELETE', `${controller}/${message[key]}`);
        if (kind === 'notReached') return undefined;
        if (!isRemoved) continue;
      }
      if (change) outdated.add(change);
    }
    return outdated;
  }

  /** The customer and the colleague may get the same words. */
  #writerOf(message: Message, possible: Change[]): Change | undefined {
    const isTheirs = ({ colleague }: Change) => this.#isTo(colleague, message);
    return possible.find(isTheirs) ?? possible.find(({ colleague }) => !colleague) ?? possible.at(0);
  }

  async #write(order: Transaction, messages: Message[], changes: Change[], outdated: Set<Change>): Promise<void> {
    for (const change of changes) {
      const { action, now: time, isNew } = change;
      if (!time) continue;
      const step = { action, transaction: order, silent: false };
      const known = messages.filter((message) => this.#isFor(message, action, time));
      const sent = known.filter(({ DeliveryStatus: status }) => status !== DeliveryStatus.Pending);
      // Moved within the day, they would hear of each hour, and of the wrong one last when it is put back.
      const isTold = sent.some((message) => this.#isFrom(action, message));
      if (outdated.has(change) && !isTold) await this.#steps.carryOut(step);
      else if (isNew && !known.length) await this.#steps.run(step);
    }
  }

  /** However many messages the customer has had since. Undefined when the back-end did not answer. */
  async #messagesAbout(
    { TransactionId }: Transaction,
    { list }: Queue,
    contactId: string,
  ): Promise<Message[] | undefined> {
    const messages: Message[] = [];
    for (let skip = 0; ; skip += PAGE) {
      const path = `Contacts/Get${list}?${toQuery({ contactId, pageSize: PAGE, skip })}`;
      const { reply } = await this.#send<Record<typeof list, Message[]>>('GET', path);
      const page = reply?.[list];
      if (!page) return undefined;
      messages.push(...page.filter((message) => message.TransactionId === TransactionId));
      if (page.length < PAGE) return messages;
    }
  }

  #send<Reply>(method: 'GET' | 'DELETE', path: string) {
    return firstValueFrom(this.#http.send<Reply>({ method, path, isRepeatable: true, reportFailure: false }));
  }

  #isFor(message: Message, action: Action, time: number | undefined): boolean {
    if (!time) return false;
    const planned = sendTime(action, time);
    if (!waitsUponDone(action)) return planned.isSame(message.DateToSend, 'minute');
    return !planned.isAfter(message.DateToSend, 'minute') && this.#isFrom(action, message);
  }

  #isFrom(action: Action, { Copy }: Message): boolean {
    return isWrittenFrom(this.#template(action)?.Template, Copy);
  }

  #isTo(user: User | undefined, { Recipient = '' }: Message): boolean {
    if (!user) return false;
    const { Email, Phone } = user;
    const isTheirs = isSameNumber(Phone ?? '', Recipient, this.#state.Store?.CountryCode);
    return isTheirs || mailAddresses(Email).join(',') === Recipient;
  }

  #template(action: Action) {
    return this.#context.textTemplate(action) ?? this.#context.emailTemplate(action);
  }
}

function sendTime({ ActionExtraData: { Delay } }: Action, time: number): Dayjs {
  return getDelay(Delay, dayjs(time));
}

/** A reminder until its moment. What is sent on the day itself, such as a driver's morning text, also later that day. */
function canBeSent(action: Action, time: number | undefined): boolean {
  if (!time) return false;
  const isAwaited = !isAhead(action.ActionExtraData.Delay) && dayjs(time).isAfter(dayjs());
  return isAwaited || sendTime(action, time).isAfter(dayjs());
}

/** Whether the text has all that stands between the template's tags, in that order. */
function isWrittenFrom(template: string | undefined, copy = ''): boolean {
  let end = 0;
  return !!template?.split(/\{[^{}]+\}/).every((part) => {
    const start = copy.indexOf(part, end);
    end = start + part.length;
    return start >= 0;
  });
}
