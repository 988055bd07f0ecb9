import type { Route, Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { environment } from '@www/environments/environment';
import { LoginComponent } from './login/login';
import { StartComponent, type StartMode } from './start/start';

const startPage = (path: string, mode: StartMode): Route => ({ path, component: StartComponent, data: { mode } });

export const LOGIN_ROUTES: Routes = [
  { path: '', providers: SHARED_PROVIDERS, children: [{ path: '', component: LoginComponent }] },
];

export const START_ROUTES: Routes = [
  {
    path: '',
    providers: SHARED_PROVIDERS,
    children: [
      environment.production ? { path: '', pathMatch: 'full', redirectTo: 'storeowner' } : startPage('', 'general'),
      startPage('customer', 'customer'),
      startPage('storeowner', 'storeowner'),
      startPage('storeowner/:email', 'storeowner'),
    ],
  },
];
