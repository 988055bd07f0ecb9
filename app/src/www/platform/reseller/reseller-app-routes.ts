/*
 * Sets up the injector that the reseller pages share and maps their paths. One ResellerAppService
 * serves both the home page and the lazily loaded `create` branch, and CLIENT_COMPANIES hands out
 * its `companies` signal.
 */
import { inject } from '@angular/core';
import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { CLIENT_COMPANIES } from '@www/office/reports/frame/client-companies';
import { MULTI_STORE_REPORT_PROVIDERS } from '@www/office/reports/multi-store/multi-store-report-routes';
import { ResellerHome } from './home/reseller-home';
import { ResellerAppService } from './reseller-app-service';
import { ResellerAuthGuard } from './reseller-auth-guard';

export const RESELLER_APP_ROUTES: Routes = [
  {
    path: '',
    providers: [
      SHARED_PROVIDERS,
      MULTI_STORE_REPORT_PROVIDERS,
      ResellerAppService,
      { provide: CLIENT_COMPANIES, useFactory: () => inject(ResellerAppService).companies },
    ],
    children: [
      { path: '', component: ResellerHome, canActivate: [ResellerAuthGuard] },
      {
        path: 'create',
        // The guard sits on the home route, not on the parent, so it does not run for this branch.
        loadChildren: async () => (await import('./create/create-reseller-routes')).CREATE_RESELLER_ROUTES,
      },
    ],
  },
];
