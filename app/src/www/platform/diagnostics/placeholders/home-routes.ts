/*
 * Shows the home placeholder at the empty path.
 */
import type { Routes } from '@angular/router';
import { Home } from './home';

export const HOME_ROUTES: Routes = [{ path: '', component: Home }];
