import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { SetupWizardComponent } from './setup-wizard';

export const SETUP_WIZARD_ROUTES: Routes = [
  { path: '', providers: SHARED_PROVIDERS, children: [{ path: '', component: SetupWizardComponent }] },
];
