// The refusals of the back-end that a booking wizard acts on.

export const TIME_TAKEN = 'That time is no longer available.';
export const OFFER_CHANGED = 'The services or their prices have changed. Please check your booking.';
export const ALREADY_PAID = 'This booking has already been paid.';
