/*
 * Backs the form that edits one action of the store. The action comes in as an input and is
 * changed directly, while the helpers from the options module decide what can be chosen.
 * `triggerActionChanged` sets the values that depend on the trigger, and spares the stored type
 * and timing when an action is merely opened. While the form exists, `ActionSettingsService` holds
 * a reference to it.
 */
import { Component, effect, inject, input, output, untracked, viewChild } from '@angular/core';
import { NgForm } from '@angular/forms';
import { StateProvider } from '@core/state/state-provider';
import { TransactionType } from '@core/state/transaction-type';
import { ownPaymentMethods } from '@model/payment-method/store-methods';
import { TransactionTypePipe } from '@model/pipes/transaction-type-pipe';
import { type Action, ActionType } from '@model/templates/action';
import { PAYMENT_TRIGGERS, TriggerAction } from '@model/templates/trigger-action';
import { TranslatePipe } from '@ngx-translate/core';
import { DelayPicker } from '@shared/dates/delay-picker/delay-picker';
import { KIT } from '@shared/kit';
import { PrinterConnection } from '@shared/printer-connection/printer-connection';
import {
  actionTypes,
  canBeDelayed,
  completionTip,
  sendAtOptions,
  templateChoice,
  TRANSACTION_TRIGGERS,
  triggerGroups,
  triggerTextKey,
} from './action-options';
import { ActionSettingsService } from './action-settings-service';

/** Edits an action in place. A field that is hidden keeps its value. */
@Component({
  selector: 'action-details',
  imports: [DelayPicker, KIT, PrinterConnection, TransactionTypePipe, TranslatePipe],
  templateUrl: './action-details.html',
})
export class ActionDetails {
  readonly currentAction = input<Action>();
  readonly onSave = output<Action>();

  protected readonly state = inject(StateProvider);
  /**
   * A template reaches only the members of its component, so the imported helpers are handed to it
   * here.
   */
  protected readonly offered = {
    actionTypes,
    canBeDelayed,
    PAYMENT_TRIGGERS,
    sendAtOptions,
    templateChoice,
    triggerGroups,
    triggerTextKey,
  };
  protected readonly ActionType = ActionType;
  protected readonly TriggerAction = TriggerAction;
  /**
   * Worked out once, when the component is created: a later change of the tracking settings shows
   * only in a new instance.
   */
  protected readonly tip = completionTip(this.state);
  private readonly form = viewChild(NgForm);

  constructor() {
    const actions = inject(ActionSettingsService);
    // The form is there only once the view is drawn, so an effect follows the query. The cleanup
    // runs before each rerun and on destroy, so the service does not hold on to the form of a
    // closed editor.
    effect((onCleanup) => {
      actions.form = this.form();
      onCleanup(() => (actions.form = undefined));
    });
    // Meant to run for a new action only. `untracked` keeps whatever `triggerActionChanged` reads
    // from becoming a dependency, which would otherwise run it again in the middle of an edit.
    effect(() => {
      const action = this.currentAction();
      if (action) untracked(() => this.triggerActionChanged(action, { initial: true }));
    });
  }

  protected triggerActionChanged(action: Action, { initial = false } = {}): void {
    const options = action.ActionExtraData;
    // Where nobody can choose a type, it is for all. No invoice is ever unconfirmed.
    const isForInvoices =
      this.showTransactionTypeSelect(action) && action.TriggerAction !== TriggerAction.TRANSACTION_CONFIRMATION;
    // A payment trigger gives Invoice. TRANSACTION_CONFIRMATION gives All although it is in the
    // list, and so does ADD_NEW_CONTACT, which is not.
    const type = isForInvoices ? TransactionType.Invoice : TransactionType.All;
    // Opening an action must not alter what was stored. After a change of trigger the timing goes
    // back to 0, at the trigger itself, because codes 1 and 2 mean something else for each type of
    // transaction.
    if (!initial) Object.assign(options, { TransactionType: type, ActionEvent: 0 });
    if (options.ExtraFieldName) return;
    const needsField = action.TriggerAction === TriggerAction.EXTRA_FIELD_SET;
    // Starts with the company's first extra field, or with an empty name if there is none. A name
    // that is already set never gets here.
    options.ExtraFieldName = needsField ? (this.state.Company?.ExtraFields.at(0)?.Name ?? '') : '';
  }

  protected showTransactionTypeSelect(action: Action): boolean {
    return TRANSACTION_TRIGGERS.includes(action.TriggerAction);
  }

  /** A template of another kind, or one that was deleted, counts as none, so that a choice is asked for. */
  protected chosenTemplate({ RecipientId }: Action, templates: { id: string }[]): string | undefined {
    return templates.find(({ id }) => id === RecipientId)?.id;
  }

  protected paymentMethods() {
    return ownPaymentMethods(this.state.Store);
  }

  /**
   * The edited action is left out by its id. Undefined without a store.
   */
  protected textMessageActions(edited: Action): Action[] | undefined {
    return this.state.Store?.Actions.filter(
      ({ Type, ActionId }) => Type === ActionType.TEXTMESSAGE && ActionId !== edited.ActionId,
    );
  }
}
