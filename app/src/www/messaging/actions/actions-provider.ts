import { inject, Injectable } from '@angular/core';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Contact } from '@model/contact/contact';
import type { Invoice } from '@model/invoice/invoice';
import type { RegisterClosure } from '@model/register/register-closure';
import { type Action, ActionType } from '@model/templates/action';
import { TriggerAction } from '@model/templates/trigger-action';
import type { Transaction } from '@model/transaction/transaction';
import { PrintServiceProvider } from '@www/print/print-service-provider';
import { filter, firstValueFrom, type Observable, Subject, timer } from 'rxjs';
import { EmailServiceProvider } from '../email/email-service-provider';
import { HttpRequestServiceProvider } from '../http-requests/http-request-service-provider';
import { TextMessageServiceProvider } from '../text-messages/text-message-service-provider';
import { ActionContext } from './action-context';
import { leavesSavingToCaller } from './action-rules';
import { type StepOptions, TransactionSteps } from './transaction-steps';

/** Gives a caller time to listen to `allActionsProcessed` after starting a run. */
const END_OF_RUN_MS = 50;

export interface RunOptions extends Partial<StepOptions> {
  /** Called once, when the run is over. */
  onDone?: () => void;
}

/** Runs the store's automated actions. The screen that owns an event calls it afterwards. */
@Injectable({ providedIn: 'root' })
export class ActionsProvider {
  readonly #context = inject(ActionContext);
  readonly #email = inject(EmailServiceProvider);
  readonly #logProvider = inject(LogProvider);
  readonly #print = inject(PrintServiceProvider);
  readonly #requests = inject(HttpRequestServiceProvider);
  readonly #stateProvider = inject(StateProvider);
  readonly #steps = inject(TransactionSteps);
  readonly #text = inject(TextMessageServiceProvider);

  /** Each run over a transaction ends with one emission of that transaction. */
  readonly allActionsProcessed = new Subject<Transaction>();

  processAllRegisterTransactionActionsByTrigger(
    trigger: TriggerAction,
    transaction: Transaction,
    onDone?: () => void,
  ): boolean {
    // Extra-field actions are picked by the field's name, which only their caller knows.
    const ids = trigger === TriggerAction.EXTRA_FIELD_SET ? [] : this.#registerActionIds;
    return this.processTransactionActions(transaction, ids, [trigger], { onDone });
  }

  /**
   * Runs the listed actions of these triggers, one after another. True means that the run may change the transaction
   * without saving it: the caller then saves it in `onDone`, never earlier.
   */
  processTransactionActions(
    transaction: Transaction,
    actionIds: readonly string[],
    triggers: readonly TriggerAction[],
    options: RunOptions = {},
  ): boolean {
    const actions = this.#select(actionIds, triggers);
    void this.#run(actions, transaction, options);
    return !options.markStored && actions.some(leavesSavingToCaller);
  }

  processContactActions(
    actionIds: readonly string[],
    contact: Contact,
    trigger: TriggerAction,
    { silent = false } = {},
  ): void {
    for (const action of this.#select(actionIds, [trigger])) {
      const options = { delay: action.ActionExtraData.Delay, silent };
      this.#ifPrint(action, (template) => void this.#print.printContact(contact, template));
      this.#ifEmail(action, (template) => this.#email.emailContact(contact, template, options));
      this.#ifText(action, (template) => void this.#text.textMessageContact(contact, template, options));
      if (this.#context.requestTemplate(action)) {
        this.#ifRequest(action, () => this.#requests.sendContactHttpRequest(contact, action.RecipientId));
      }
    }
  }

  processRegisterClosureActions(closure: RegisterClosure): void {
    for (const action of this.#ofRegister(TriggerAction.REGISTER_CLOSURE)) {
      const delay = action.ActionExtraData.Delay;
      this.#ifPrint(action, (template) => this.#print.printClosureReport(closure, template));
      this.#ifEmail(action, (template) => this.#email.emailClosureReport(closure, template, { delay }));
      this.#ifRequest(action, () => this.#requests.sendRegisterClosureHttpRequest(closure, action.RecipientId));
    }
  }

  processNewBulkInvoiceActions(invoice: Invoice): void {
    for (const action of this.#ofRegister(TriggerAction.NEW_BULK_INVOICE)) {
      const delay = action.ActionExtraData.Delay;
      this.#ifEmail(action, (template) => this.#email.emailBulkInvoice(invoice, template, { delay }));
    }
  }

  processSubscriptionActions(transaction: Transaction): void {
    for (const action of this.#ofRegister(TriggerAction.SUBSCRIPTION_ADDED)) {
      const delay = action.ActionExtraData.Delay;
      this.#ifEmail(action, (template) => this.#email.emailTransaction(transaction, template, { delay }).subscribe());
    }
  }

  processInStoreCreditActions(contact: Contact, amount: number, notes = ''): void {
    const given = { newCredit: amount, creditReason: notes };
    for (const action of this.#ofRegister(TriggerAction.IN_STORE_CREDIT_ADDED)) {
      this.#ifPrint(action, (template) => void this.#print.printContact(contact, template, given));
    }
  }

  getConfirmation(action: Action): Observable<boolean> {
    return this.#context.confirm(action);
  }

  /** A step that throws does not end the run: its caller may be waiting to save a sale. */
  async #run(actions: Action[], transaction: Transaction, { onDone, ...options }: RunOptions): Promise<void> {
    // A customer at the kiosk must not be shown the text credit, nor be led to buy more.
    const silent = !!options.silent || !this.#stateProvider.isWithStaff;
    for (const action of actions) {
      await this.#steps
        .run({ ...options, action, transaction, silent })
        .catch((error) => this.#logProvider.handleError(error));
    }
    await firstValueFrom(timer(END_OF_RUN_MS));
    this.allActionsProcessed.next(transaction);
    onDone?.();
  }

  readonly #ifPrint = this.#whenOfType(ActionType.PRINT, (action) => this.#context.printTemplate(action));
  readonly #ifEmail = this.#whenOfType(ActionType.EMAIL, (action) => this.#context.emailTemplate(action));
  readonly #ifText = this.#whenOfType(ActionType.TEXTMESSAGE, (action) => this.#context.textTemplate(action));

  /** Outside transaction runs no action waits for another, and one without its template is passed over unasked. */
  #whenOfType<Template>(type: ActionType, templateOf: (action: Action) => Template | undefined) {
    return (action: Action, act: (template: Template) => void): void => {
      const template = action.Type === type && templateOf(action);
      if (template) this.#onYes(action, () => act(template));
    };
  }

  #ifRequest(action: Action, send: () => Promise<boolean>): void {
    if (action.Type === ActionType.SENDHTTPREQUEST)
      this.#onYes(action, () => void this.#context.sendRequest(action, send));
  }

  #onYes(action: Action, act: () => void): void {
    this.getConfirmation(action).pipe(filter(Boolean)).subscribe(act);
  }

  get #registerActionIds(): string[] {
    return this.#stateProvider.currentRegister?.RegisterActions ?? [];
  }

  #ofRegister(trigger: TriggerAction): Action[] {
    return this.#select(this.#registerActionIds, [trigger]);
  }

  #select(ids: readonly string[], triggers: readonly TriggerAction[]): Action[] {
    const actions = this.#stateProvider.Store?.Actions ?? [];
    return ids
      .flatMap((id) => actions.find(({ ActionId }) => ActionId === id) ?? [])
      .filter((action) => triggers.includes(action.TriggerAction));
  }
}
