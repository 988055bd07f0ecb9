// The refusals that a booking wizard and the back-end share.

export const ACCOUNT_CLOSED = 'This account no longer exists.';
export const TIME_TAKEN = 'That time is no longer available.';
export const OFFER_CHANGED = 'The services or their prices have changed. Please check your booking.';
export const MUST_BE_PAID = 'This booking must be paid in advance.';
export const AMOUNT_CHANGED = 'The amount due has changed. Please reload the page.';
export const ALREADY_PAID = 'This booking has already been paid.';
export const NEGATIVE_TOTAL = 'The total of a booking cannot be negative. Please change what you have selected.';
/**
 * The limit that `takesTooLong` tests is 1440 minutes for all services together, or the longest
 * single service where that is longer: two lines of 800 minutes make 1600 and exceed it, one
 * service of 1600 does not.
 */
export const TOO_LONG = 'This takes too long to be booked online. Please select less, or ask the store.';
