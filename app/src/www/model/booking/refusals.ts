// The refusals of the back-end that a booking wizard acts on.

export const TIME_TAKEN = 'That time is no longer available.';
export const ALREADY_PAID = 'This booking has already been paid.';
