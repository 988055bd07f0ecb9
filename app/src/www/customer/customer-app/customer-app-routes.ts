import type { Route, Routes, UrlSegment } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { CustomerAuthGuard } from './customer-auth-guard';

/** With or without a store. It is one route, because the page adds the store to its address, and to leave it logs out. */
const home: Route = {
  matcher: (consumed: UrlSegment[]) =>
    consumed.length > 1 ? null : { consumed, posParams: Object.fromEntries(consumed.map((id) => ['storeId', id])) },
  canActivate: [CustomerAuthGuard],
  loadComponent: async () => (await import('./home/customer-home')).CustomerHome,
};

const CUSTOMER_SIGNUP_ROUTES: Routes = [
  { path: '', loadComponent: async () => (await import('./account/customer-signup-page')).CustomerSignupPage },
];

const cancellation: Route = {
  path: 'cancel/:bookingid',
  loadComponent: async () => (await import('./wizard/booking-cancellation')).BookingCancellation,
};

const APPOINTMENTS_ROUTES: Routes = [
  { path: '', loadComponent: async () => (await import('./appointments/appointment-bookings')).AppointmentBookings },
  cancellation,
];

const PICKUP_DELIVERY_ROUTES: Routes = [
  { path: '', loadComponent: async () => (await import('./pickups/pickup-delivery-bookings')).PickupDeliveryBookings },
  cancellation,
];

const CustomerAppRoutes: Routes = [
  home,
  { path: 'signup/:storeId', children: CUSTOMER_SIGNUP_ROUTES },
  { path: 'signup/:storeId/:customerId', children: CUSTOMER_SIGNUP_ROUTES },
  { path: 'booking/:storeId', children: APPOINTMENTS_ROUTES },
  { path: 'pickupdelivery/:storeId', children: PICKUP_DELIVERY_ROUTES },
  { path: 'login/:storeId', loadChildren: async () => (await import('@shared/sign-in/login-routes')).LOGIN_ROUTES },
];

export const CUSTOMER_APP_ROUTES: Routes = [{ path: '', providers: SHARED_PROVIDERS, children: CustomerAppRoutes }];
