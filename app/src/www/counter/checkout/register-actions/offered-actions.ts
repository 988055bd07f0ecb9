/*
 * Works out which of the register's configured actions to offer for a transaction that has been
 * saved. An action must fit the transaction type, meet the condition of its trigger, not remind in
 * vain and have something to do. What is left becomes plain rows, all selected at first. The
 * result depends on the arguments alone: nothing is run or changed here.
 */
import type { StateProvider } from '@core/state/state-provider';
import { TransactionType } from '@core/state/transaction-type';
import { type Action, ActionType } from '@model/templates/action';
import type { EmailTemplate } from '@model/templates/email-template';
import { RecipientType } from '@model/templates/recipient-type';
import { TriggerAction as Trigger } from '@model/templates/trigger-action';
import type { Transaction } from '@model/transaction/transaction';
import { isPaidByItsMethod, remindsInVain } from '@www/messaging/actions/action-rules';

export interface OfferedAction {
  /** The `ActionId`. */
  Id: string;
  /** The action is enforced: it cannot be switched off. */
  BooleanValue: boolean;
  Selected: boolean;
}

interface Occasion {
  sale: Transaction;
  converting: boolean;
  paymentMatches: boolean;
}

/**
 * The same triggers have a condition in `APPLIES`. That map is partial, so the type check does not
 * notice a trigger that is added here alone, and its actions would not be offered.
 */
export const SETTLEMENT_TRIGGERS = [
  Trigger.ADD_NEW_TRANSACTION,
  Trigger.NEW_CONTACT_TRANSACTION,
  Trigger.EDIT_CONTINUE_TRANSACTION,
  Trigger.TRANSACTION_CONVERSION,
  Trigger.ON_ACCOUNT_PAYMENT_IN_FULL,
  Trigger.PAYMENT_IN_FULL,
  Trigger.PAYMENT,
  Trigger.LAYBY_PAYMENT_IN_FULL,
] as const;

const isPaidInFull = ({ sale, paymentMatches }: Occasion) => sale.IsPaidOrCompleted && paymentMatches;

/**
 * A trigger without an entry gives undefined, which the filter treats as not applying. Several
 * conditions can hold at once: a new sale on account, paid in full by a matching method, meets the
 * new, on-account, in-full and payment triggers together.
 */
const APPLIES: Partial<Record<Trigger, (occasion: Occasion) => boolean>> = {
  [Trigger.ADD_NEW_TRANSACTION]: ({ sale }) => !sale.isExisting,
  // The customer counts as new when inserted on the calendar day of the transaction. Without a
  // customer the chain gives undefined, which `!!` turns into false.
  [Trigger.NEW_CONTACT_TRANSACTION]: ({ sale }) =>
    !sale.isExisting && !!sale.Customer?.InsertDateTime.isSame(sale.TransactionDateTime, 'day'),
  [Trigger.EDIT_CONTINUE_TRANSACTION]: ({ sale }) => !!sale.isExisting,
  [Trigger.TRANSACTION_CONVERSION]: ({ converting }) => converting,
  [Trigger.ON_ACCOUNT_PAYMENT_IN_FULL]: (occasion) => occasion.sale.IsOnAccount && isPaidInFull(occasion),
  [Trigger.LAYBY_PAYMENT_IN_FULL]: (occasion) => occasion.sale.IsLayby && isPaidInFull(occasion),
  [Trigger.PAYMENT_IN_FULL]: isPaidInFull,
  [Trigger.PAYMENT]: ({ sale, paymentMatches }) => sale.Payments.length > 0 && paymentMatches,
};

/** The register's actions that apply to a transaction that was just saved, in the register's order. */
export function registerActionsForTransaction(
  sale: Transaction,
  converting: boolean,
  { currentRegister, Store }: Pick<StateProvider, 'currentRegister' | 'Store'>,
): OfferedAction[] {
  const applies = (action: Action) => {
    const options = action.ActionExtraData;
    return (
      [TransactionType.All, sale.TransactionType].includes(options.TransactionType) &&
      !remindsInVain(action, sale) &&
      APPLIES[action.TriggerAction]?.({ sale, converting, paymentMatches: isPaidByItsMethod(options, sale, Store) })
    );
  };

  // The set drops repeated ids and keeps the first position: 3, 1, 3 gives 3, 1. An id that the
  // store no longer knows becomes an empty list and disappears, and without a register the result
  // is empty.
  return [...new Set(currentRegister?.RegisterActions)]
    .flatMap((id) => Store?.Actions.find(({ ActionId }) => ActionId === id) ?? [])
    .filter((action) => applies(action) && hasSomethingToDo(action, sale, Store?.EmailTemplates ?? []))
    .map(({ ActionId, Enforce }) => ({ Id: ActionId, BooleanValue: Enforce, Selected: true }));
}

function hasSomethingToDo({ Type, RecipientId }: Action, sale: Transaction, templates: EmailTemplate[]): boolean {
  if (Type === ActionType.MARKALLCOLLECTED) return sale.CollectionTracking;
  if (Type === ActionType.MARKALLDONE) return sale.ProgressTracking;
  // Only an email for a customer without an address needs the template check that follows.
  if (Type !== ActionType.EMAIL || sale.Customer?.Email) return true;
  // For an email action `RecipientId` is compared with template ids. If no template is found, the
  // action is not offered.
  const template = templates.find(({ EmailTemplateId }) => EmailTemplateId === RecipientId);
  return !!template && hasOwnRecipient(template, sale);
}

function hasOwnRecipient(template: EmailTemplate, sale: Transaction): boolean {
  const recipients: Partial<Record<RecipientType, unknown>> = {
    [RecipientType.Custom]: template.Recipient,
    [RecipientType.DeliveryBy]: sale.DeliveryBy,
    [RecipientType.PickupBy]: sale.PickupBy,
    [RecipientType.AllocatedTo]: sale.TransactionDetails.some((line) => line.BookingWith),
  };
  return !!recipients[template.RecipientType ?? RecipientType.Default];
}
