/*
 * Lays out the sign-up addresses. SignupService is provided on the parent route, so both pages
 * share one instance. The router tries routes in order, so a `companysetup` address that lacks one
 * of its three parameters misses the first of the two routes and is sent to account creation by
 * the second.
 */
import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { SignUp } from './account/sign-up';
import { CompanySetup } from './company-setup/company-setup';
import { SignupService } from './signup-service';

export const SIGNUP_ROUTES: Routes = [
  {
    path: '',
    providers: [SHARED_PROVIDERS, SignupService],
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'createuser' },
      { path: 'createuser', component: SignUp },
      { path: 'companysetup/:id/:url/:payload', component: CompanySetup },
      // The plain address after a reload, or a link that was cut short.
      { path: 'companysetup', children: [{ path: '**', redirectTo: '/signup/createuser' }] },
    ],
  },
];
