/** What the home page opens. It loads after the page, which a slow phone gets first. */
export { ManageAccount } from '../account/manage-account';
export { AppointmentBookings } from '../appointments/appointment-bookings';
export { PickupDeliveryBookings } from '../pickups/pickup-delivery-bookings';
