import { TransactionType } from '@core/state/transaction-type';
import { assignCopy } from '@core/storage/assign-copy';
import { Utilities } from '@core/utilities/utilities';
import { Entity, filled } from '../entity';
import { parseRecord } from '../json-twins';
import { Delay } from '../settings/delay';
import { ActionType } from './action-type';
import { TriggerAction } from './trigger-action';

export { ActionType };

/** When, and for which sales, an action runs. */
export class ActionExtraData {
  Delay = new Delay();
  /** The printer whose drawer opens. */
  PrinterName = '';
  /** From when the delay counts: 0 now; 1 and 2 are dates of the sale, by its type. */
  ActionEvent = 0;
  PrinterInterface = 0;
  TransactionType = TransactionType.All;
  /** -1 any sale, 0 only those not outsourced, 1 only outsourced ones. */
  OutsourcingStatus = -1;
  /** Empty for any method. */
  PaymentMethodId = '';
  /** A reply runs the action only when it answers a message of this action. */
  ReplyToActionId: string | null = null;
  /** A reply runs the action only when it holds one of these words. */
  Keywords: string[] | null = null;
  ExtraFieldName?: string;

  get KeywordsText(): string {
    return this.Keywords?.join(', ') ?? '';
  }

  set KeywordsText(text: string) {
    const words = text
      .split(',')
      .map((word) => word.trim())
      .filter(Boolean);
    this.Keywords = words.length > 0 ? words : null;
  }

  updateFrom(source: object | null | undefined): void {
    assignCopy(this, source);
    this.Delay = new Delay().copyFrom(this.Delay);
  }
}

/** Something that happens by itself when an event occurs at a register that lists it. */
export class Action extends Entity {
  override Controller = 'Actions';
  declare ActionId: string;
  declare Name: string;
  StoreId?: string;
  TriggerAction = TriggerAction.ADD_NEW_TRANSACTION;
  Type = ActionType.OPENDRAWER;
  /** The id of the template, whose kind follows from `Type`. */
  RecipientId?: string | null;
  /** The user is asked first. */
  Confirmation?: boolean;
  /** Where actions are offered as a list to tick, this one starts ticked. */
  Enforce = false;
  ExtraData?: string;
  ActionExtraData = new ActionExtraData();

  override get inseparable() {
    return [['Delay']];
  }

  override writeTexts(): void {
    this.ExtraData = Utilities.stringify(this.ActionExtraData);
  }

  protected override rebuild(source: object): void {
    this.copyFrom(source);
    // The back-end finds an action by its key; the number in the path is always 1.
    if (this.ActionId) this.Id = 1;
    const options = this.isRebuilt ? this.ActionExtraData : parseRecord(this.ExtraData);
    this.ActionExtraData = filled(new ActionExtraData(), options);
    if (this.isRebuilt) this.ExtraData = Utilities.stringify(this.ActionExtraData);
  }
}
