import { inject, Injectable, signal } from '@angular/core';
import { MAT_DIALOG_DATA } from '@angular/material/dialog';
import { StateProvider } from '@core/state/state-provider';
import type { Payment } from '@model/transaction/payment';
import type { Transaction } from '@model/transaction/transaction';
import { AmountToPay } from '../tender/amount-to-pay';
import type { SettlementData } from './settlement-request';
import { type Exit, hasCollection } from './settlement-rules';

/** How far one settlement has come, and what its dialog therefore shows. */
@Injectable()
export class SettlementState {
  readonly data = inject<SettlementData>(MAT_DIALOG_DATA);
  readonly #role = inject(StateProvider).currentStoreUser?.Role;
  readonly #transaction = signal(this.data.transaction, { equal: () => false });

  readonly amount = new AmountToPay(() => this.transaction.TotalDue);
  readonly #hadCollection = hasCollection(this.data);
  /** Its customer has heard so. */
  readonly wasCompleted = this.data.transaction.IsCompleted;
  previousPayments = [...this.transaction.Payments];
  readonly canEditPaymentDate = !!this.#role?.canEditTransactionPayment;
  readonly noPermission = this.amount.due > 0 && !this.#role?.canMarkTransactionPaid;

  readonly exit = signal<Exit | undefined>(undefined);
  /** A payment or a save is under way. */
  readonly busy = signal(false);
  /** The last save failed. */
  readonly unsaved = signal(false);
  readonly settlementSaved = signal(false);

  /** The working transaction; every change is made on it and announced with `redraw`. */
  get transaction(): Transaction {
    return this.#transaction();
  }

  redraw(): void {
    this.#transaction.set(this.data.transaction);
  }

  get windowPayments(): Payment[] {
    return this.transaction.Payments.slice(this.previousPayments.length);
  }

  get tendered(): boolean {
    return this.windowPayments.length > 0;
  }

  /** What another till has taken back meanwhile is not handed over. */
  get hasCollection(): boolean {
    return this.#hadCollection && !this.transaction.isWithdrawn;
  }

  get showCollection(): boolean {
    return this.hasCollection && !this.exit();
  }

  get showComplete(): boolean {
    const mayOwe = this.noPermission || (this.transaction.IsLayby && !this.tendered);
    return this.showCollection && (this.amount.due <= 0 || mayOwe);
  }

  get showTender(): boolean {
    return this.amount.due > 0 && !this.noPermission && !this.exit();
  }

  get partialLaybyInstalment(): boolean {
    return this.tendered && !this.exit() && this.transaction.IsLayby;
  }

  get pending(): boolean {
    return (this.tendered || !!this.exit()) && !this.settlementSaved();
  }

  /** Nobody would miss it if the window died now. A sale with a charged card comes back by itself. */
  get holdsUnsavedMoney(): boolean {
    return this.tendered && this.pending && !this.transaction.HasUnsavedCardPayment;
  }

  get showCancel(): boolean {
    return !this.settlementSaved();
  }

  /** The pay page is no way round the right to take payments. */
  get showMoreOptions(): boolean {
    const onlyCollects = this.data.mode === 'collect' && this.amount.due <= 0;
    return !this.tendered && !this.exit() && !onlyCollects && !this.noPermission;
  }

  get canFinish(): boolean {
    return this.settlementSaved() || this.unsaved() || this.partialLaybyInstalment;
  }

  get finishLabel(): string {
    if (this.unsaved()) return 'Save';
    return this.partialLaybyInstalment ? 'Save instalment' : 'Finish';
  }

  get canRemoveTenders(): boolean {
    return !this.settlementSaved() && !this.unsaved();
  }
}
