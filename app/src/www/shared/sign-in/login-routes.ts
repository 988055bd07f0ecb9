/*
 * Shows the log-in page at the path where these routes are mounted.
 */
import type { Routes } from '@angular/router';
import { LoginComponent } from './login/login';

export const LOGIN_ROUTES: Routes = [{ path: '', component: LoginComponent }];
