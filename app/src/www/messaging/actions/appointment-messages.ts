import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { type Dayjs, dayjs } from '@core/utilities/dates';
import { Utilities } from '@core/utilities/utilities';
import { DeliveryStatus, type QueuedEmail, type QueuedTextMessage } from '@model/messaging/queued-message';
import { type Action, ActionType } from '@model/templates/action';
import { type Told, toldOf } from '@model/transaction/told';
import type { Transaction } from '@model/transaction/transaction';
import { firstValueFrom } from 'rxjs';
import { Outbox } from '../outbox';
import { ActionContext } from './action-context';
import { hasHappened, sendAt } from './action-rules';
import { TransactionSteps } from './transaction-steps';

type Message = Partial<QueuedEmail & QueuedTextMessage>;

/** An action whose message was written by another time, or for another customer. */
interface Change {
  action: Action;
  then: number;
  now?: number;
}

const QUEUES = [
  { type: ActionType.EMAIL, controller: 'QueuedEmails', list: 'Emails', key: 'QueuedEmailId' },
  { type: ActionType.TEXTMESSAGE, controller: 'QueuedTextMessages', list: 'TextMessages', key: 'QueuedTextMessageId' },
] as const;
type Queue = (typeof QUEUES)[number];

const PAGE = 100;

/**
 * A message about an appointment waits for days. When the appointment moves, it is written anew, also if the old one has gone
 * out; when it ends, it goes.
 */
@Injectable({ providedIn: 'root' })
export class AppointmentMessages {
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
    const changes = (this.#state.Store?.Actions ?? []).flatMap((action): Change[] => {
      const [then, time] = [before, now].map(({ times }) => sendAt(action.ActionExtraData, times));
      const isOutdated = then && (then !== time || contactId !== now.customerId);
      return isOutdated ? [{ action, then, now: time }] : [];
    });
    for (const queue of QUEUES) {
      const ofQueue = changes.filter(({ action }) => action.Type === queue.type);
      if (!ofQueue.length || (await this.#replace(order, queue, contactId, ofQueue))) continue;
      const text = `The messages that wait for ${order.TransactionIds} could not be changed. Please check them on the customer's page.`;
      this.#toasts.toastError(text);
    }
    if (before.isReversed && !now.isReversed) await this.#remindAgain(order, before, now);
  }

  /** Whoever deletes the status "Returned" has the appointment back. What was to be sent by now has been. */
  async #remindAgain(order: Transaction, before: Told, now: Told): Promise<void> {
    const { Store, currentRegister } = this.#state;
    const actions = Store?.Actions.filter(({ ActionId }) => currentRegister?.RegisterActions.includes(ActionId)) ?? [];
    for (const action of actions) {
      if (!QUEUES.some(({ type }) => type === action.Type)) continue;
      const [then, time] = [before, now].map(({ times }) => sendAt(action.ActionExtraData, times));
      const isToCome = !then && time && sendTime(action, time).isAfter(dayjs());
      if (isToCome && hasHappened(action, order)) await this.#steps.run({ action, transaction: order, silent: false });
    }
  }

  /** False when the back-end did not answer. */
  async #replace(order: Transaction, queue: Queue, contactId: string, changes: Change[]): Promise<boolean> {
    const messages = await this.#messagesAbout(order, queue, contactId);
    const sent = messages?.filter((message) => message.DeliveryStatus !== DeliveryStatus.Pending) ?? [];
    const outdated = new Set<Change>();
    for (const message of messages ?? []) {
      const dueThen = changes.filter(({ action, then }) => isFor(message, action, then));
      const change =
        dueThen.find(({ action }) => isWrittenFrom(this.#templateOf(action), message.Copy)) ?? dueThen.at(0);
      if (!change) continue;
      if (!sent.includes(message)) {
        const { kind, reply: isRemoved } = await this.#send('DELETE', `${queue.controller}/${message[queue.key]}`);
        if (kind === 'notReached') return false;
        if (!isRemoved) continue;
      }
      outdated.add(change);
    }
    for (const { action, then, now: time } of outdated) {
      if (!time) continue;
      // Moved by mistake and put back, they would hear of it twice, or of the wrong hour last.
      const isKnown = sent.some((message) => isFor(message, action, then) || isFor(message, action, time));
      const isOver = (isKnown || dayjs(time).isBefore(dayjs())) && sendTime(action, time).isBefore(dayjs());
      if (!isOver) await this.#steps.carryOut({ action, transaction: order, silent: false });
    }
    return !!messages;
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

  #templateOf(action: Action): string | undefined {
    return (this.#context.textTemplate(action) ?? this.#context.emailTemplate(action))?.Template;
  }
}

function sendTime({ ActionExtraData: { Delay } }: Action, time: number): Dayjs {
  return Utilities.getDelay(Delay, dayjs(time));
}

function isFor({ DateToSend }: Message, action: Action, time: number): boolean {
  return sendTime(action, time).isSame(DateToSend, 'minute');
}

/** Whether the text has all that stands between the template's tags, in that order. */
function isWrittenFrom(template = '', copy = ''): boolean {
  let end = 0;
  return template.split(/\{[^{}]+\}/).every((part) => {
    const start = copy.indexOf(part, end);
    end = start + part.length;
    return start >= 0;
  });
}
