import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { PinEntryComponent } from './pin-entry';

export const PIN_ENTRY_ROUTES: Routes = [
  { path: '', providers: SHARED_PROVIDERS, children: [{ path: '', component: PinEntryComponent }] },
];
