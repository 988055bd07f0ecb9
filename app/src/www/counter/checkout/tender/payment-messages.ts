/**
 * Fixed texts for payments that are refused or fail, readonly through `as const`.
 */
export const PAYMENT_MESSAGES = {
  OFFLINE: 'Cannot use this payment method when offline.',
  UNSUCCESSFUL: 'Payment unsuccessful',
  STORE_CREDIT_NEEDS_CUSTOMER: 'Select a customer before paying with in-store credit.',
} as const;
