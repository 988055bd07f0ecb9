/*
 * Holds the rules for what can be chosen for an action: its type, its trigger, the moment of
 * sending and the template, with the texts that go with them. The functions keep no state; they
 * work out their answer on each call from the arguments, often the action's type and the two
 * tracking switches. Progress tracking governs what has to do with marking as done, collection
 * tracking what has to do with collecting.
 */
import type { StateProvider } from '@core/state/state-provider';
import { TransactionType } from '@core/state/transaction-type';
import { type Action, ActionType } from '@model/templates/action';
import { isMessage } from '@model/templates/action-type';
import { PAYMENT_TRIGGERS, TriggerAction as Trigger } from '@model/templates/trigger-action';

// What the action editor offers, and when.

type Tracking = Pick<StateProvider, 'enableProgressTracking' | 'enableCollectionTracking'>;

const { OPENDRAWER, PRINT, EMAIL, TEXTMESSAGE, MARKALLDONE, MARKALLCOLLECTED, SENDHTTPREQUEST } = ActionType;

/** The triggers that can be limited to a type of transaction. */
export const TRANSACTION_TRIGGERS = [
  ...PAYMENT_TRIGGERS,
  Trigger.NEW_CONTACT_TRANSACTION,
  Trigger.ADD_NEW_TRANSACTION,
  Trigger.EDIT_CONTINUE_TRANSACTION,
  Trigger.ITEM_COLLECTION,
  Trigger.ALL_ITEMS_COLLECTION,
  Trigger.TRANSACTION_CONFIRMATION,
  Trigger.TRANSACTION_PROCESSED,
  Trigger.TRANSACTION_DONE,
  Trigger.TRANSACTION_COMPLETION,
];

/**
 * Five types without any tracking, seven with both kinds. The marks stand before SENDHTTPREQUEST,
 * which stays last.
 */
export function actionTypes({ enableProgressTracking, enableCollectionTracking }: Tracking): ActionType[] {
  const marks = [
    ...(enableProgressTracking ? [MARKALLDONE] : []),
    ...(enableCollectionTracking ? [MARKALLCOLLECTED] : []),
  ];
  return [OPENDRAWER, PRINT, EMAIL, TEXTMESSAGE, ...marks, SENDHTTPREQUEST];
}

/**
 * A group can depend on the tracking, on the type of action, or on neither. An email action gets
 * the loyalty points and the subscriptions, for example, while a MARKALLDONE action gets neither
 * of these, nor the register closure. The order of the groups is the order of the result.
 */
export function triggerGroups(type: ActionType, tracking: Tracking): { label: string; triggers: Trigger[] }[] {
  const { enableProgressTracking: progress, enableCollectionTracking: collection } = tracking;
  const isEmail = type === EMAIL;
  // The third entry is the condition for the whole group. A single trigger with a condition is
  // spread into its list instead, as the confirmation is: without progress tracking it drops out
  // and the rest of its group stays.
  const groups: [label: string, triggers: Trigger[], isOffered?: boolean][] = [
    ['Contacts/Customers', [Trigger.ADD_NEW_CONTACT, Trigger.NEW_CONTACT_TRANSACTION]],
    [
      'Transactions',
      [
        Trigger.ADD_NEW_TRANSACTION,
        Trigger.EDIT_CONTINUE_TRANSACTION,
        ...(progress ? [Trigger.TRANSACTION_CONFIRMATION] : []),
      ],
    ],
    ['Conversion', [Trigger.TRANSACTION_CONVERSION]],
    ['Payments', PAYMENT_TRIGGERS],
    ['Mark done / Process', [Trigger.TRANSACTION_PROCESSED, Trigger.TRANSACTION_DONE], progress],
    ['Collection', [Trigger.ITEM_COLLECTION, Trigger.ALL_ITEMS_COLLECTION], collection],
    ['Completion', [Trigger.TRANSACTION_COMPLETION]],
    ['Extra fields', [Trigger.EXTRA_FIELD_SET]],
    ['In-store credits', [Trigger.IN_STORE_CREDIT_ADDED]],
    ['Loyalty points', [Trigger.LOYALTY_POINTS_COLLECTED], isEmail],
    ['Bulk invoice', [Trigger.NEW_BULK_INVOICE]],
    ['Register closure', [Trigger.REGISTER_CLOSURE], type !== MARKALLDONE && type !== MARKALLCOLLECTED],
    ['Online pages', [Trigger.PUBLIC_TRANSACTION_PAYMENT_SUCCEEDED, Trigger.PUBLIC_INVOICE_PAYMENT_SUCCEEDED], isEmail],
    ['Text message replies', [Trigger.CUSTOMER_TEXT_REPLY], isMessage(type)],
    [
      'Payment processor',
      [
        Trigger.PAYMENT_PROCESSOR_BUTTON_REQUEST,
        Trigger.PAYMENT_PROCESSOR_BUTTON_RESULT,
        Trigger.PAYMENT_PROCESSOR_PAYMENT_SUCCESS,
        Trigger.PAYMENT_PROCESSOR_PAYMENT_FAIL,
      ],
    ],
    [
      'Subscriptions',
      [
        Trigger.SUBSCRIPTION_ADDED,
        Trigger.SUBSCRIPTION_PAYMENT_SUCCEEDED,
        Trigger.SUBSCRIPTION_ATTEMPT_FAILED,
        Trigger.SUBSCRIPTION_MAX_FAILED_ATTEMPT_REACHED,
      ],
      isEmail,
    ],
    ['Recurring transactions', [Trigger.RECURRING_TRANSACTION_CEATED], isEmail],
  ];
  // The default of true applies only where the condition was left out. A group with false becomes
  // an empty list, which `flatMap` removes.
  return groups.flatMap(([label, triggers, isOffered = true]) => (isOffered ? { label, triggers } : []));
}

export function triggerTextKey(trigger: Trigger): string {
  // For this one trigger the enum's name differs from the name in the key, so it is mapped by
  // hand. For the others the enum's reverse mapping gives the name, so renaming a member also
  // changes the key that is looked up.
  const name = trigger === Trigger.RECURRING_TRANSACTION_CEATED ? 'RECURRING_TRANSACTION_CREATED' : Trigger[trigger];
  return `SETTINGS.ACTIONS.TRIGGERACTIONS.${name}`;
}

/** What makes a transaction complete: "(done + collected + paid)". */
export function completionTip({ enableProgressTracking, enableCollectionTracking }: Tracking): string {
  // A switch that is off leaves a falsy entry, which the filter below removes. With collection
  // tracking alone the result is "(collected + paid)".
  const steps = [enableProgressTracking && 'done', enableCollectionTracking && 'collected', 'paid'];
  return `(${steps.filter(Boolean).join(' + ')})`;
}

/** The values of `ActionEvent` for a type of transaction. */
export function sendAtOptions(type: TransactionType, tracking: Tracking): { code: number; text: string }[] {
  // The codes need not follow on from each other: a drop delivery has no 1, so that 2 means the
  // delivery here as it does for pickup and delivery. A type that is missing here can only be sent
  // at the trigger.
  const dates: Partial<Record<TransactionType, Record<number, string>>> = {
    [TransactionType.Invoice]: tracking.enableProgressTracking
      ? { 1: 'Send at due date', 2: 'Send at allocation date/time' }
      : {},
    [TransactionType.Quote]: { 1: 'Send at expiration date/time' },
    [TransactionType.Booking]: { 1: 'Send at booking date/time' },
    [TransactionType.PickupDelivery]: { 1: 'Send at pickup date/time', 2: 'Send at delivery date/time' },
    [TransactionType.DropDelivery]: { 2: 'Send at delivery date/time' },
  };
  // Code 0 is there for every type, and spreading an undefined entry adds nothing. An invoice with
  // progress tracking gets 0, 1 and 2; without it, only 0.
  const texts = { 0: type === TransactionType.All ? 'At trigger action' : 'Send at trigger action', ...dates[type] };
  // `Object.entries` gives whole-number keys in rising order, so 0 comes first, but it gives them
  // as strings, hence `Number`.
  return Object.entries(texts).map(([code, text]) => ({ code: Number(code), text }));
}

/** The templates from which an action of this type takes one. */
export function templateChoice(type: ActionType, store: StateProvider['Store']) {
  // Each kind of template keeps its id in a field of its own, and `idOf` evens that out. Without a
  // store the list is empty but the choice is still there; undefined is kept for types that take
  // no template.
  const choice = <T extends { Name: string }>(label: string, templates: T[] | undefined, idOf: (of: T) => string) => ({
    label,
    templates: (templates ?? []).map((template) => ({ id: idOf(template), name: template.Name })),
  });
  switch (type) {
    case PRINT:
      return choice('Print using', store?.PrintTemplates, (of) => of.PrintTemplateId);
    case EMAIL:
      return choice('Email using', store?.EmailTemplates, (of) => of.EmailTemplateId);
    case TEXTMESSAGE:
      return choice('Text message using', store?.TextMessageTemplates, (of) => of.TextMessageTemplateId);
    case SENDHTTPREQUEST:
      return choice('Call API using', store?.HttpRequestTemplates, (of) => of.HttpRequestTemplateId);
    // Opening the drawer and the two marks end up here.
    default:
      return undefined;
  }
}

export function canBeDelayed({ Type, TriggerAction }: Pick<Action, 'Type' | 'TriggerAction'>): boolean {
  // This rests on the numeric order of the enum: each trigger numbered below
  // PUBLIC_TRANSACTION_PAYMENT_SUCCEEDED can wait. The number given to a new trigger therefore
  // decides whether it can be delayed. EXTRA_FIELD_SET is named, so it can wait whatever its
  // number is.
  const waits =
    TriggerAction < Trigger.PUBLIC_TRANSACTION_PAYMENT_SUCCEEDED || TriggerAction === Trigger.EXTRA_FIELD_SET;
  return isMessage(Type) && waits;
}
