/*
 * Checks, row by row, whether registerActionsForTransaction offers a single action for a sale of
 * 10. A row lays its own fields over a default action and over the sale, so an empty object tests
 * the defaults. The surrounding state stays the same throughout, which leaves the row's fields as
 * the only cause of a different outcome.
 */
import { TransactionType } from '@core/state/transaction-type';
import { dayjs } from '@core/utilities/dates';
import { filled } from '@model/entity';
import { ActionType } from '@model/templates/action';
import { RecipientType } from '@model/templates/recipient-type';
import { TriggerAction as Trigger } from '@model/templates/trigger-action';
import { line, openShop } from '@model/transaction/testing/shop';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { describe, expect, it } from 'vitest';
import { registerActionsForTransaction } from './offered-actions';

/**
 * Taken from the function's own third parameter, so it follows any change of that signature.
 */
type State = Parameters<typeof registerActionsForTransaction>[2];

/**
 * Builds the sale's fields for one cash payment. Against the total of 10, paid(4, Status.LAYBY)
 * leaves 6 owing and is not payment in full, while paid(10, Status.LAYBY) settles it. With no
 * status given, the list is empty.
 */
const paid = (Amount: number, ...statuses: Status[]) => ({
  Payments: [{ Amount, PaymentMethodId: 'cash' }],
  TransactionStatuses: statuses.map((Status) => ({ Status })),
});
/**
 * An action carries its extra conditions as JSON text, so they are serialised here and not passed
 * as an object.
 */
const only = (options: object) => ({ ExtraData: JSON.stringify(options) });
const onPayment = { TriggerAction: Trigger.PAYMENT };
/**
 * RecipientId names one of the email templates in the state below, not a person. Only the
 * 'receipt' template depends on the customer's address; 'office' brings its own.
 */
const email = (RecipientId: string) => ({ Type: ActionType.EMAIL, RecipientId });

describe('the actions offered for a sale of 10', () => {
  // The columns are the name, the action's fields, the sale's fields and whether the action is
  // offered. Several rows come in pairs that differ in one point, such as the payment method
  // 'cash' against 'card', to show that this point decides.
  it.each<[string, object, object, boolean]>([
    ['new sale', {}, {}, true],
    ['new sale, for a saved one', {}, { isExisting: true }, false],
    ['edit, for a saved one', { TriggerAction: Trigger.EDIT_CONTINUE_TRANSACTION }, { isExisting: true }, true],
    ["today's customer", { TriggerAction: Trigger.NEW_CONTACT_TRANSACTION }, { Customer: {} }, true],
    [
      'an old customer',
      { TriggerAction: Trigger.NEW_CONTACT_TRANSACTION },
      { Customer: { InsertDateTime: dayjs().subtract(1, 'day') } },
      false,
    ],
    ['conversion, without one', { TriggerAction: Trigger.TRANSACTION_CONVERSION }, {}, false],
    ['payment by its method', { ...onPayment, ...only({ PaymentMethodId: 'cash' }) }, paid(4), true],
    ['payment by another', { ...onPayment, ...only({ PaymentMethodId: 'card' }) }, paid(4), false],
    ['paid in full, in part', { TriggerAction: Trigger.PAYMENT_IN_FULL }, paid(4, Status.LAYBY), false],
    ['layby paid off', { TriggerAction: Trigger.LAYBY_PAYMENT_IN_FULL }, paid(10, Status.LAYBY), true],
    [
      'account paid off, for a layby',
      { TriggerAction: Trigger.ON_ACCOUNT_PAYMENT_IN_FULL },
      paid(10, Status.LAYBY),
      false,
    ],
    ['another trigger', { TriggerAction: Trigger.TRANSACTION_DONE }, {}, false],
    [
      'a reminder, for what was taken back',
      only({ TransactionType: TransactionType.Invoice, ActionEvent: 1 }),
      { TransactionStatuses: [{ Status: Status.VOIDED }] },
      false,
    ],
    ['quotes only', only({ TransactionType: TransactionType.Quote }), {}, false],
    ['nothing to collect', { Type: ActionType.MARKALLCOLLECTED }, {}, false],
    ['mail, with no address', email('receipt'), {}, false],
    ['mail to the customer', email('receipt'), { Customer: { Email: 'a@b.example' } }, true],
    ['mail to a fixed address', email('office'), {}, true],
  ])('%s', (_name, action, fields, isOffered) => {
    // Opened anew for each row, so no action or sale carries over to the next.
    const shop = openShop();
    // The register lists an id that no store action has, and lists 'a' twice. An offered row must
    // still yield exactly one 'a', so unknown ids have to be skipped and repeated ones merged. The
    // cast allows a state with only the parts listed here.
    const state = {
      currentRegister: { RegisterActions: ['gone', 'a', 'a'] },
      Store: {
        Actions: [filled(shop.factory.createAction(), { ActionId: 'a', ...action })],
        EmailTemplates: [
          { EmailTemplateId: 'receipt', RecipientType: RecipientType.Default },
          { EmailTemplateId: 'office', RecipientType: RecipientType.Custom, Recipient: 'office@shop.example' },
        ],
      },
    } as State;
    // The false says that nothing is being converted, which is why the conversion row expects no
    // offer.
    const offered = registerActionsForTransaction(shop.sale([line(10)], fields), false, state);
    expect(offered.map(({ Id }) => Id)).toEqual(isOffered ? ['a'] : []);
  });
});
