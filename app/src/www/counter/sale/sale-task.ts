import type { StateProvider } from '@core/state/state-provider';

/** The edit, refund, conversion or bundle that the cart is being used for; none while a new sale is rung up. */
export function saleTask(state: StateProvider) {
  const { editAction, convertingTransaction, currentBundleItem, currentTransaction } = state;
  const isReturn = !!currentTransaction?.returnedSale;
  if (!editAction && !isReturn && !convertingTransaction && !currentBundleItem) return undefined;
  return {
    title: isReturn ? 'Ret/Ref' : editAction,
    line: currentBundleItem ? 'Bundle' : currentTransaction?.TransactionIds,
  };
}
