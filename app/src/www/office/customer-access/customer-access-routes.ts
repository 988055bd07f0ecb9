/*
 * Maps the addresses of the customer access settings to their pages, which appear inside one
 * frame. The code of a page is fetched when its route is first needed. The shared providers sit on
 * the parent route, so the pages below it get the same instances.
 */
import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { CustomerAccess } from './frame/customer-access';

export const CUSTOMER_ACCESS_ROUTES: Routes = [
  {
    path: '',
    component: CustomerAccess,
    providers: SHARED_PROVIDERS,
    children: [
      { path: 'kiosk', loadComponent: async () => (await import('./kiosk/kiosk-settings-page')).KioskSettingsPage },
      {
        path: 'customerapp',
        loadComponent: async () => (await import('./customer-app/customer-app-settings-page')).CustomerAppSettingsPage,
      },
      {
        path: 'pickupdelivery',
        loadComponent: async () => (await import('./bookings/pickup-delivery-setting')).PickupDeliverySetting,
      },
      {
        path: 'appointments',
        loadComponent: async () => (await import('./bookings/appointment-setting')).AppointmentSetting,
      },
    ],
  },
];
