/*
 * Decides whether a navigation may go on, by a fixed series of checks: log-in, a role that belongs
 * to a portal, a loaded store, kiosk use, the device, and last the connection. The first check
 * that settles the matter ends the series, so later ones can rely on what earlier ones
 * established. Results are true, false to cancel, or an address to go to instead. The outcome of
 * the log-in and device checks is also written to the shared services, where other code can read
 * it.
 */
import { DOCUMENT, inject, Injectable } from '@angular/core';
import {
  type ActivatedRouteSnapshot,
  type CanActivate,
  type GuardResult,
  Router,
  type RouterStateSnapshot,
  type UrlTree,
} from '@angular/router';
import { PageAccess } from '@core/access/page-access';
import { LocalKey } from '@core/databases/local-key';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { LogProvider } from '@core/log/log-provider';
import { joinRoute } from '@core/routing/join-route';
import { AuthProvider } from '@core/session/auth-provider';
import { GlobalsProvider } from '@core/session/globals-provider';
import { StateProvider } from '@core/state/state-provider';
import { ModelFactory } from '@model/model-factory';
import { DeviceTrust } from '@shared/device-trust/device-trust';
import { portalOf } from '@core/session/portal-of';
import { firstValueFrom } from 'rxjs';

/**
 * Matched as substrings, so '/contact/' covers any address below that path. 'transact/cart' has to
 * stay in the list: the offline redirect leads there, and would be redirected again wherever this
 * guard also covers the cart.
 */
const OFFLINE_PAGES = ['sync', 'transact/cart', 'transact/summary', 'transact/pay', 'contact/add', '/contact/', 'pin'];

/** Requires a signed-in staff account with its store loaded, on a device and a connection that suit the page. */
@Injectable({ providedIn: 'root' })
export class AuthGuard implements CanActivate {
  readonly #access = inject(PageAccess);
  readonly #auth = inject(AuthProvider);
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #globals = inject(GlobalsProvider);
  readonly #keys = inject(LocalStorageProvider);
  readonly #log = inject(LogProvider);
  readonly #page = inject(DOCUMENT);
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);
  readonly #trust = inject(DeviceTrust);

  async canActivate(route: ActivatedRouteSnapshot, { url }: RouterStateSnapshot): Promise<GuardResult> {
    // Kept from the first navigation that gets here; later ones do not overwrite a value that is
    // already set.
    this.#state.queryParams ??= route.queryParams;
    const [isLoggedIn, role] = await Promise.all([
      firstValueFrom(this.#auth.checkLogInStatus()),
      firstValueFrom(this.#keys.getItem(LocalKey.Role)),
    ]);
    this.#log.log('Checking login status');
    this.#auth.IsLoggedIn = isLoggedIn;

    if (!isLoggedIn) return this.#logOut('canactivate2');
    const isKiosk = !this.#state.isWithStaff;
    const portal = portalOf(role);
    // A role with a portal never gets as far as loading a store here. With staff it goes to the
    // portal's own root, and on a kiosk to the start page.
    if (portal) return isKiosk ? this.#addressOf('start') : this.#router.parseUrl(`/${portal}`);
    if (!this.#state.Store?.StoreId) return this.#loadStore(url);
    if (isKiosk) return true;
    if (!(await this.#mayUseDevice())) return this.#refuseDevice();
    const isAvailable = this.#connection.IsOnline || OFFLINE_PAGES.some((page) => url.includes(page));
    // Offline, '/app/transact/pay' contains a listed page and opens, while '/app/settings' leads
    // to the cart. A user who may not go to the cart gets the requested page even offline, since
    // the redirect would be of no use to them.
    return isAvailable || !this.#access.canGoToCart || this.#addressOf('transact/cart');
  }

  async #loadStore(url: string): Promise<GuardResult> {
    this.#log.log('Store is not loaded.');
    // Nothing links to the dashboard, so the way through the PIN pad would never lead back to it.
    const goesToPinPad = this.#state.isWithStaff && url !== `${this.#state.appRoot}dashboard`;
    if (await firstValueFrom(this.#globals.loadStore(this.#factory, this.#auth, goesToPinPad))) {
      // Loading takes time and can itself end the log-in, so the flag is read again before
      // anything is done with the store.
      if (!this.#auth.IsLoggedIn) return this.#logOut('canactivate1');
      // A sale outlives a log-out, and must not be rung up in another store.
      if (this.#state.currentTransaction?.StoreId !== this.#state.Store?.StoreId)
        this.#state.putInHand({ currentTransaction: undefined });
      // Not awaited, so the navigation does not wait for it, and a failure is only logged.
      this.#trust.offerOrRenew().catch((error: unknown) => this.#log.handleError(error));
      return true;
    }
    this.#log.log('Result is false (no store id)');
    const stores = this.#state.Stores;
    // Without a list of stores the navigation is just cancelled. Any list, even an empty one,
    // leads to the start page.
    if (!stores) return false;
    this.#log.log(`Number of stores: ${stores.length}`);
    return this.#addressOf('start');
  }

  async #mayUseDevice(): Promise<boolean> {
    const user = this.#state.currentStoreUser;
    // Before anyone has entered a PIN there is no role to judge, so the device passes for now.
    if (!user) return true;
    const device = await this.#trust.storedDevice();
    const mayWorkAnywhere = user.Role.canLoginAnywhereAndSetTrustedDevice;
    this.#log.log(`trustedDevice: ${device?.DeviceName}`);
    this.#log.log(`canLoginAnywhereAndSetTrustedDevice: ${mayWorkAnywhere}`);
    // Records only whether this device has a stored entry. A role that may work anywhere passes
    // below without changing this to true.
    this.#state.isDeviceTrusted = !!device;
    return mayWorkAnywhere || !!device;
  }

  /** The page is loaded anew afterwards, so that nothing of the store stays in memory. */
  async #refuseDevice(): Promise<false> {
    this.#log.log('Calling logOut() from auth.guard -> user cannot access from this location');
    this.#state.isNavigating = false;
    const text = `You cannot access ${this.#state.appName} from this device. Please contact your administrator and ask to add this device to the trusted devices.`;
    await firstValueFrom(this.#dialogs.showMessage('No access from this device', text, 'Log out'));
    // The guard answers at once, and the reload follows only when the log-out has succeeded.
    void this.#auth.logOut().then(() => this.#page.location.reload());
    return false;
  }

  async #logOut(place: string): Promise<false> {
    this.#log.log(`Calling logOut() from auth.guard -> ${place}`);
    await this.#auth.logOut();
    return false;
  }

  #addressOf(page: string): UrlTree {
    return this.#router.parseUrl(joinRoute(this.#state.appRoot, page));
  }
}
