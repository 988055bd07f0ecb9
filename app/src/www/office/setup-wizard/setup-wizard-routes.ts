import { inject } from '@angular/core';
import { type CanActivateFn, RedirectCommand, Router, type Routes } from '@angular/router';
import { joinRoute } from '@core/routing/join-route';
import { StateProvider } from '@core/state/state-provider';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { SetupWizardComponent } from './setup-wizard';

/** Back may lead to an earlier, failed attempt. Once the store is set up, that must not offer to do it again. */
const leaveWhenSetUp: CanActivateFn = () => {
  const router = inject(Router);
  const { appRoot, mainMenuLinks } = inject(StateProvider);
  const isOffered = mainMenuLinks.some(({ Url }) => Url.includes('wizard'));
  if (isOffered || router.currentNavigation()?.trigger !== 'popstate') return true;
  return new RedirectCommand(router.parseUrl(joinRoute(appRoot, 'transact/cart')), { replaceUrl: true });
};

export const SETUP_WIZARD_ROUTES: Routes = [
  {
    path: '',
    providers: SHARED_PROVIDERS,
    canActivate: [leaveWhenSetUp],
    children: [{ path: '', component: SetupWizardComponent }],
  },
];
