/*
 * Holds one switch for each quick action and sums them up in getters, so that a caller can ask
 * whether a group has anything to show. The getters compute on each read and follow later edits.
 */
import { Entity } from '../entity';

/** The quick actions that a register offers on a transaction. The getters tell which groups have any. */
export class QuickActionSettings extends Entity {
  Print = true;
  Email = true;
  TextMessage = true;
  HttpRequest = true;
  /**
   * Read once, at creation; a later change of the tracking setting does not reach this object.
   */
  MarkDone = this.services.stateProvider.enableProgressTracking;
  MarkCollected = this.services.stateProvider.enableCollectionTracking;
  Edit = true;
  SetExtraFields = true;
  Duplicate = true;
  ContinuePay = true;
  ConvertToInvoice = true;
  Confirm = true;
  ReturnRefund = true;
  Void = true;
  Delete = true;
  Outsource = this.services.stateProvider.enableProgressTracking;

  get communications(): boolean {
    return this.Print || this.Email || this.TextMessage || this.HttpRequest;
  }

  get actions(): boolean {
    return this.MarkDone || this.MarkCollected;
  }

  get edit(): boolean {
    return this.Edit || this.Duplicate || this.SetExtraFields;
  }

  get other(): boolean {
    return this.ContinuePay || this.Confirm || this.ReturnRefund || this.Void || this.Delete;
  }

  get any(): boolean {
    // Outsource belongs to none of the four groups, so it is tested by itself.
    return this.communications || this.actions || this.edit || this.other || this.Outsource;
  }
}
