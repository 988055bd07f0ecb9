import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { joinRoute } from '@core/routing/join-route';
import { AuthProvider } from '@core/session/auth-provider';
import { StateProvider } from '@core/state/state-provider';
import { StoreLeaving } from './store-leaving';

const ARE_YOU_SURE = 'Are you sure you want to log out of your account?';
const NO_WAY_BACK =
  'There is no connection. If you log out now, nobody can log in, and nothing can be sold here, until it is back.';

/** The two ways to leave the counter: to the next store user, or out of the account. */
@Injectable({ providedIn: 'root' })
export class CounterExit {
  readonly #auth = inject(AuthProvider);
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #dialogs = inject(DialogProvider);
  readonly #leaving = inject(StoreLeaving);
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);

  /** The store and the current sale stay; only the store user is let go. */
  async switchUser(): Promise<void> {
    const state = this.#state;
    const showPad = () => this.#router.navigateByUrl(joinRoute(state.appRoot, 'pin'));
    state.timeOutSub?.unsubscribe();
    this.#dialogs.closeAll();
    const hasArrived = await showPad().catch(() => false);
    this.endTurn();
    // A dialog that was just closed may have set out for another page.
    if (!hasArrived) await showPad();
  }

  /** No staff page opens from now on, until somebody has entered a PIN. */
  endTurn(): void {
    this.#state.timeOutSub?.unsubscribe();
    this.#state.currentStoreUser = undefined;
    this.#state.showLeftSideNav = false;
  }

  async logOut(): Promise<void> {
    const text = this.#connection.IsOnline ? ARE_YOU_SURE : `${NO_WAY_BACK} ${ARE_YOU_SURE}`;
    const isSure = await this.#dialogs.confirm({ title: 'Log out', text, yes: 'Yes, log out' });
    if (isSure && (await this.#leaving.isAgreed())) await this.#auth.logOut();
  }
}
