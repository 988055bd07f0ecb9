/*
 * Routes the tools area: the menu loads with the table, while each tool's own routes are fetched
 * when its address is opened.
 */
import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { ToolsMenu } from './tools-menu';

/**
 * An empty path is a prefix of any address, so the redirect needs 'full' to leave 'kiosk' and the
 * others alone.
 */
const ToolsRoutes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'menu' },
  { path: 'menu', component: ToolsMenu },
  {
    path: 'closeregister',
    loadChildren: async () =>
      (await import('@www/counter/closing/close-register/close-register-routes')).CLOSE_REGISTER_ROUTES,
  },
  {
    path: 'timesheet',
    loadChildren: async () => (await import('@www/office/staff/timesheet/timesheet-routes')).TIMESHEET_ROUTES,
  },
  {
    path: 'employeeschedule',
    loadChildren: async () => (await import('@www/office/staff/roster/working-hours-routes')).WORKING_HOURS_ROUTES,
  },
  {
    path: 'kiosk',
    loadChildren: async () => (await import('@www/customer/kiosk/kiosk-routes')).KIOSK_ROUTES,
  },
];

/**
 * The parent without a path gives the menu and the tools one common set of provider instances.
 */
export const TOOLS_ROUTES: Routes = [{ path: '', providers: SHARED_PROVIDERS, children: ToolsRoutes }];
