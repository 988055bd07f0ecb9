/*
 * Carries out one configured action, such as a print, a message or a marking, against one
 * transaction. `run` is the guarded way in: it drops steps that have no work left, asks for
 * confirmation and then hands over to `carryOut`, which looks the action type up in `#work` and
 * can also be called directly. Templates, questions and failure reports come from `ActionContext`.
 * Print and drawer steps end with a pause and messages are not waited for, while markings change
 * the order itself and may save it.
 */
import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import type { StoreUser } from '@model/access/store-user';
import { type Action, ActionType } from '@model/templates/action';
import type { Transaction } from '@model/transaction/transaction';
import { environment } from '@www/environments/environment';
import { PrintServiceProvider } from '@www/print/print-service-provider';
import { firstValueFrom, timer } from 'rxjs';
import { EmailServiceProvider } from '../email/email-service-provider';
import { HttpRequestServiceProvider } from '../http-requests/http-request-service-provider';
import type { SendOptions } from '../outbox';
import { TextMessageServiceProvider } from '../text-messages/text-message-service-provider';
import { ActionContext } from './action-context';
import { appliesTo, isMarking, isPaidByItsMethod, sendAtBase } from './action-rules';

/**
 * The user is already bound in by `#mark`, so whoever receives a `Mark` can apply it later, and to
 * another copy of the order than the one in the step.
 */
export type Mark = (order: Transaction) => void;

export interface StepOptions {
  /** The e-mail and text-message steps show no toasts. */
  silent: boolean;
  /** Who has brought it about, when others may be at the counter by now. */
  by?: StoreUser;
  /** Comes before whatever cannot be repeated. */
  beforeSending?: () => Promise<void>;
  /** Applies a marking to the order as it is stored by then, and saves it. False when that failed. */
  markStored?: (mark: Mark) => Promise<boolean>;
}

interface Step extends StepOptions {
  action: Action;
  transaction: Transaction;
}

/** Carries out one action against a transaction. */
@Injectable({ providedIn: 'root' })
export class TransactionSteps {
  readonly #busy = inject(Busy);
  readonly #context = inject(ActionContext);
  readonly #emailServiceProvider = inject(EmailServiceProvider);
  readonly #httpRequestServiceProvider = inject(HttpRequestServiceProvider);
  readonly #printServiceProvider = inject(PrintServiceProvider);
  readonly #stateProvider = inject(StateProvider);
  readonly #textMessageServiceProvider = inject(TextMessageServiceProvider);
  readonly #toastProvider = inject(ToastProvider);

  /**
   * A type without an entry is no error: `run` stops at its `in` check, and `carryOut` finds
   * nothing to call.
   */
  readonly #work: Partial<Record<ActionType, (step: Step) => void | Promise<unknown>>> = {
    [ActionType.PRINT]: (step) => this.#print(step),
    [ActionType.OPENDRAWER]: (step) => this.#openDrawer(step),
    [ActionType.EMAIL]: (step) => this.#email(step),
    [ActionType.TEXTMESSAGE]: (step) => this.#text(step),
    [ActionType.MARKALLDONE]: (step) => this.#markAllDone(step),
    [ActionType.MARKALLCOLLECTED]: (step) => this.#markAllCollected(step),
    [ActionType.SENDHTTPREQUEST]: (step) => this.#sendRequest(step),
  };

  /** Resolves when the next action may start. */
  async run(step: Step): Promise<void> {
    // Both checks come before the question, so nobody is asked to confirm a step that would do
    // nothing.
    const isNeeded = step.action.Type in this.#work && !isDoneAlready(step);
    if (!isNeeded || !appliesTo(step.action, step.transaction)) return;
    if (!(await firstValueFrom(this.#context.confirm(step.action)))) return;
    // Comes after the question, so a declined step never triggers `beforeSending`. If that promise
    // rejects, `run` rejects too and the action is not carried out.
    if (!isMarking(step.action)) await step.beforeSending?.();
    await this.carryOut(step);
  }

  /** Without its question, and whatever the transaction is by now. */
  async carryOut(step: Step): Promise<void> {
    await this.#work[step.action.Type]?.(step);
  }

  /**
   * The pause starts once `printTransaction` has settled, and also follows when no template was
   * found.
   */
  async #print({ action, transaction }: Step): Promise<unknown> {
    const template = this.#context.printTemplate(action);
    if (template) await this.#printServiceProvider.printTransaction(transaction, template);
    return pauseForPrinter();
  }

  #openDrawer({ action: { ActionExtraData: options }, transaction, by }: Step): Promise<unknown> {
    // Never for a customer who is alone at the kiosk.
    const { currentStoreUser, isWithStaff, Store } = this.#stateProvider;
    // The current user comes first here, and `by` fills in when there is none; `#mark` takes them
    // the other way round.
    if (isWithStaff && isPaidByItsMethod(options, transaction, Store)) {
      this.#printServiceProvider.openDrawer(options.PrinterName, options.PrinterInterface, currentStoreUser ?? by);
    }
    return pauseForPrinter();
  }

  /**
   * Returns without waiting for the message, so the next action may start at once. A later failure
   * goes to `reportFailure` and does not reject `run`; a template that is gone is reported and
   * skipped in the same spirit.
   */
  #email(step: Step): void {
    const { action, transaction, silent } = step;
    const template = this.#context.emailTemplate(action);
    if (!template) {
      this.#context.reportSkipped(
        `Automated email skipped: email template ${action.RecipientId} no longer exists.`,
        'An automated email was skipped: its email template no longer exists. Check the register actions.',
        silent,
      );
      return;
    }
    this.#emailServiceProvider
      .emailTransaction(transaction, template, sendOptions(step))
      .subscribe({ error: (error) => this.#context.reportFailure('email', action, error) });
  }

  /**
   * Works like `#email`: it does not hold up the run, and its errors end in `reportFailure`.
   */
  #text(step: Step): void {
    const { action, transaction, silent } = step;
    const template = this.#context.textTemplate(action);
    if (!template) {
      this.#context.reportSkipped(
        `Automated text message skipped: template ${action.RecipientId} no longer exists.`,
        'An automated text message was skipped: its template no longer exists. Check the register actions.',
        silent,
      );
      return;
    }
    this.#textMessageServiceProvider
      .textMessageTransaction(transaction, template, sendOptions(step))
      .subscribe({ error: (error) => this.#context.reportFailure('text message', action, error) });
  }

  /**
   * The request is passed as a function, so the context decides when it is made. Unlike the
   * messages, its promise is returned and the next action waits for it.
   */
  #sendRequest({ action, transaction, silent }: Step): Promise<void> {
    const send = () => this.#httpRequestServiceProvider.sendTransactionHttpRequest(transaction, action.RecipientId);
    return this.#context.sendRequest(action, send, silent);
  }

  #markAllDone(step: Step): Promise<void> {
    return this.#mark(step, (order, user) => order.markProcessed(100, '', null, user));
  }

  #markAllCollected(step: Step): Promise<void> {
    return this.#mark(step, (order, user) => {
      order.markCollected('', user);
      // Goes over the whole list, not just what `markCollected` may have added. `||=` leaves a
      // status that already names somebody as it is.
      for (const status of order.TransactionStatuses) status.StatusBy ||= user?.UserId;
    });
  }

  async #mark(step: Step, change: (order: Transaction, user?: StoreUser) => void): Promise<void> {
    // Settled before any waiting, because `markStored` may apply the mark when somebody else has
    // become the current user.
    const user = step.by ?? this.#stateProvider.currentStoreUser;
    const mark: Mark = (order) => change(order, user);
    // `??` looks at whether `markStored` was given, not at its answer: a promise that yields false
    // leads to the toast, not to a second try in hand.
    const isSaved = await (step.markStored?.(mark) ?? this.#markInHand(step, mark));
    if (!isSaved) this.#toastProvider.toastError(`"${step.action.Name}" could not be saved.`);
  }

  async #markInHand({ action, transaction }: Step, mark: Mark): Promise<boolean> {
    mark(transaction);
    // Without a confirmation the order is changed in memory and reported as a success; this class
    // does not save it then.
    if (!action.Confirmation) return true;
    const outcome = await this.#busy.during(transaction.saveWithOutcome({ cloudOnly: true }));
    if (outcome.kind !== 'answered') return false;
    // Takes over what the back-end answered, so the order in hand matches the stored one.
    transaction.updateFrom(outcome.reply);
    return true;
  }
}

/**
 * Types other than the two markings give false, so a print or a message is repeated whenever its
 * action runs again.
 */
function isDoneAlready({ action, transaction }: Step): boolean {
  if (action.Type === ActionType.MARKALLDONE) return transaction.IsDone;
  return action.Type === ActionType.MARKALLCOLLECTED && transaction.IsCollectedByCustomer;
}

function sendOptions({ action: { ActionExtraData: options }, transaction, silent }: Step): SendOptions {
  // The base is read from the transaction as the step runs, so a message carried out after an
  // appointment has moved counts its delay from the new state.
  return { delay: options.Delay, base: sendAtBase(options, transaction), silent };
}

/** A printer drops a job that arrives while it is busy with the last one. */
function pauseForPrinter(): Promise<unknown> {
  // In milliseconds. Two printing steps in a row therefore take at least two seconds in the mobile
  // app and one second elsewhere.
  return firstValueFrom(timer(environment.isMobileApp ? 1000 : 500));
}
