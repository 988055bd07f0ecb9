import { inject } from '@angular/core';
import { type CanActivateFn, Router } from '@angular/router';
import { joinRoute } from '@core/routing/join-route';
import { KioskWindow } from '@core/session/kiosk-window';
import { StateProvider } from '@core/state/state-provider';

const MENU = 'tools/kiosk/menu';

/** While customers have the device, every address of the staff leads to the kiosk: typed, by Back, or by the till itself. */
export const stayKiosk: CanActivateFn = async (_route, { url }) => {
  const { appRoot } = inject(StateProvider);
  const router = inject(Router);
  if (!(await inject(KioskWindow).isWithCustomers())) return true;
  // Without a log-in, the kiosk is closed, and stands in the place of the log-in page.
  const isKiosk = ['tools/kiosk/', 'start'].some((page) => url.startsWith(joinRoute(appRoot, page)));
  return isKiosk || router.parseUrl(joinRoute(appRoot, MENU));
};

/** So does every other address: a portal's, for one, would end the device's log-in. */
export const leaveNoKiosk: CanActivateFn = () =>
  !inject(KioskWindow).isMarked || inject(Router).parseUrl(joinRoute(inject(StateProvider).appRoot, MENU));
