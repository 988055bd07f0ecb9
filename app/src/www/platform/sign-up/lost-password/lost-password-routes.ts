/*
 * Maps the lost-password addresses: the empty path asks for a reset link, and the path with `url`
 * and `userid` sets the new password. Both get their providers from the parent route.
 */
import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { LostPassword } from './lost-password';
import { ResetPassword } from './reset-password';

export const LOST_PASSWORD_ROUTES: Routes = [
  {
    path: '',
    providers: SHARED_PROVIDERS,
    children: [
      { path: '', component: LostPassword },
      { path: 'resetpassword/:url/:userid', component: ResetPassword },
      // The plain address after a reload.
      { path: 'resetpassword', pathMatch: 'full', redirectTo: '' },
    ],
  },
];
