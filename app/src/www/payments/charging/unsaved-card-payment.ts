/** Why a sale that holds a charged card payment cannot be thrown away. */
export const UNSAVED_CARD_PAYMENT = 'This transaction has card payment(s). Refund them first or park the transaction.';
