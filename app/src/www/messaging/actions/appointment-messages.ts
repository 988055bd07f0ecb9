import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { dayjs } from '@core/utilities/dates';
import { Utilities } from '@core/utilities/utilities';
import { DeliveryStatus, type QueuedEmail, type QueuedTextMessage } from '@model/messaging/queued-message';
import { type Action, ActionType } from '@model/templates/action';
import type { Transaction } from '@model/transaction/transaction';
import { firstValueFrom } from 'rxjs';
import { Outbox } from '../outbox';
import { ActionContext } from './action-context';
import { appointmentOf } from './action-rules';
import { TransactionSteps } from './transaction-steps';

type Message = Partial<QueuedEmail & QueuedTextMessage>;
/** The times that the messages about an order count from, by the actions that send them. */
export type Appointments = Record<string, string>;

const QUEUES = [
  { type: ActionType.EMAIL, controller: 'QueuedEmails', list: 'Emails', key: 'QueuedEmailId' },
  { type: ActionType.TEXTMESSAGE, controller: 'QueuedTextMessages', list: 'TextMessages', key: 'QueuedTextMessageId' },
] as const;
type Queue = (typeof QUEUES)[number];

const NEWEST = { pageSize: 100, skip: 0 };

/** A message about an appointment waits for days. When the appointment moves, it is written anew; when it ends, it goes. */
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

  timesOf(order: Transaction): Appointments {
    if (order.isWithdrawn) return {};
    return Object.fromEntries(
      (this.#state.Store?.Actions ?? []).flatMap(({ ActionId, ActionExtraData }) => {
        const time = appointmentOf(ActionExtraData, order);
        return time ? [[ActionId, time.startOf('minute').toISOString()]] : [];
      }),
    );
  }

  /**
   * To be called once the change is stored. Nobody needs to wait for it. The next change waits, or it would not find what
   * is still being written for this one.
   */
  follow(order: Transaction, before: Appointments = {}, now = this.timesOf(order)): Promise<void> {
    const work = () => this.#follow(order, before, now).then(() => this.#outbox.idle());
    return (this.#lastInLine = this.#lastInLine.then(work).catch((error: unknown) => this.#log.handleError(error)));
  }

  async #follow(order: Transaction, before: Appointments, now: Appointments): Promise<void> {
    const changed = this.#state.Store?.Actions.filter(({ ActionId: id }) => before[id] && before[id] !== now[id]) ?? [];
    for (const queue of QUEUES) {
      const actions = changed.filter(({ Type }) => Type === queue.type);
      const isFollowed = !actions.length || (await this.#replace(order, queue, { actions, before, now }));
      if (isFollowed) continue;
      const text = `The messages that wait for ${order.TransactionIds} could not be changed. Please check them on the customer's page.`;
      this.#toasts.toastError(text);
    }
  }

  /** False when the back-end did not answer. */
  async #replace(
    order: Transaction,
    { controller, list, key }: Queue,
    { actions, before, now }: { actions: Action[]; before: Appointments; now: Appointments },
  ): Promise<boolean> {
    const contactId = order.Customer?.ContactId;
    if (!contactId) return true;
    const path = `Contacts/Get${list}?${toQuery({ contactId, ...NEWEST })}`;
    const { reply } = await this.#send<Record<typeof list, Message[]>>('GET', path);
    const waiting = reply?.[list].filter(
      (message) => message.TransactionId === order.TransactionId && message.DeliveryStatus === DeliveryStatus.Pending,
    );

    const outdated = new Set<Action>();
    for (const message of waiting ?? []) {
      const dueThen = actions.filter(({ ActionId, ActionExtraData: { Delay } }) =>
        Utilities.getDelay(Delay, dayjs(before[ActionId])).isSame(message.DateToSend, 'minute'),
      );
      const action = dueThen.find((one) => isWrittenFrom(this.#templateOf(one), message.Copy)) ?? dueThen.at(0);
      if (!action) continue;
      const { kind, reply: isRemoved } = await this.#send('DELETE', `${controller}/${message[key]}`);
      if (kind === 'notReached') return false;
      if (isRemoved) outdated.add(action);
    }
    for (const action of outdated) {
      const time = now[action.ActionId];
      const sendAt = Utilities.getDelay(action.ActionExtraData.Delay, dayjs(time));
      const isOver = !time || (dayjs(time).isBefore(dayjs()) && sendAt.isBefore(dayjs()));
      if (!isOver) await this.#steps.carryOut({ action, transaction: order, silent: false });
    }
    return !!waiting;
  }

  #send<Reply>(method: 'GET' | 'DELETE', path: string) {
    return firstValueFrom(this.#http.send<Reply>({ method, path, isRepeatable: true, reportFailure: false }));
  }

  #templateOf(action: Action): string | undefined {
    return (this.#context.textTemplate(action) ?? this.#context.emailTemplate(action))?.Template;
  }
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
