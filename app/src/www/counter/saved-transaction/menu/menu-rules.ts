/*
 * Works out which actions one situation allows, without changing anything. Ownership, reversal and
 * payment are settled first, and the returned flags combine them with the rights of the role. A
 * flag may be undefined rather than false when the role lacks a right, so callers test only
 * whether it is truthy.
 */
import { TransactionType } from '@core/state/transaction-type';
import type { Capabilities } from '@model/access/capabilities';
import type { Register } from '@model/register/register';
import type { Transaction } from '@model/transaction/transaction';

/** All that decides what may be done with a transaction. */
export interface MenuSituation {
  sale: Transaction;
  role: Capabilities;
  register: Register | undefined;
  storeId: string | undefined;
  storeCount: number;
  isOnline: boolean;
  storeName: (storeId: string | null | undefined) => string;
}

export type MenuRules = ReturnType<typeof rulesOf>;

/** Which actions are available. The three layouts add only their own conditions to these. */
export function rulesOf({ sale, role, register, storeId, storeCount }: MenuSituation) {
  // With no current store, `storeId` is undefined, and a sale that has a store counts as
  // another's.
  const belongsToDifferentStore = sale.StoreId !== storeId;
  const isOwn = !belongsToDifferentStore;
  // The store that does outsourced work may mark it; every other change stays with the owner.
  const canAction = isOwn || sale.OutsourcedStoreId === storeId;
  const stands = !sale.isReversed;
  const isInvoice = sale.TransactionType === TransactionType.Invoice;

  // Leaves out the role and the progress, which `markDone` adds. The quick icons need this wider
  // answer to stay in view.
  const tracksProgress = canAction && !sale.isWithdrawn && sale.ProgressTracking;
  const tracksCollection = canAction && !sale.isWithdrawn && sale.CollectionTracking;
  // A total of 0 passes even when the sale is paid or completed, but `isPayable` still asks for an
  // amount due or a layby.
  const isUnsettled = !sale.IsPaidOrCompleted || sale.TotalPriceXQuantityXAmount === 0;
  // False without a register, which is what lets `pay` read `register.QuickActionSettings` after
  // it. Keep this test ahead of that read.
  const takesPayment = isOwn && stands && !!register?.RegisterPaymentMethods.length;
  const isPayable = sale.IsParked || (isInvoice && isUnsettled && (sale.TotalDue !== 0 || sale.IsLayby));

  return {
    belongsToDifferentStore,
    tracksProgress,
    tracksCollection,
    markDone: tracksProgress && !sale.IsDone && role.canMarkAllDone,
    markCollected: tracksCollection && sale.awaitsCollection && role.canMarkAllCollected,
    allDone: sale.ProgressTracking && sale.IsDone,
    allCollected: sale.CollectionTracking && sale.FullyCollected,
    edit: isOwn && role.canEditTransaction && (!sale.IsVoided || role.canEditVoided) && !sale.IsReturned,
    extraFields: !!register?.RegisterExtraFields.length,
    duplicate: isOwn && stands && !sale.IsParked,
    pay: takesPayment && isPayable && sale.Confirmed && register.QuickActionSettings.ContinuePay,
    gridPay: takesPayment && isInvoice && isUnsettled && (sale.IsOnAccount || sale.IsParked || sale.IsLayby),
    convert: isOwn && !isInvoice && sale.TransactionType !== TransactionType.DropDelivery,
    confirm: isOwn && !sale.Confirmed,
    refund: isOwn && stands && sale.IsPaidOrCompleted && role.canRefund,
    void: isOwn && (stands || sale.isVoidUnfinished) && !sale.IsParked && role.canVoid,
    delete: isOwn && role.canDeleteTransaction,
    outsource: isOwn && storeCount > 1 && role.canOutsource && !sale.OutsourcedStoreId,
    returnOutsourced: role.canOutsource && !!sale.OutsourcedStoreId,
  };
}
