/*
 * Decides whether the reseller's home page opens. It needs both a valid log-in status and the
 * stored role 'Reseller', and it copies the status into AuthProvider either way.
 */
import { inject, Injectable } from '@angular/core';
import type { CanActivate } from '@angular/router';
import { LocalKey } from '@core/databases/local-key';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { AuthProvider } from '@core/session/auth-provider';
import { firstValueFrom, forkJoin } from 'rxjs';

/** Passes a reseller's user, and logs anybody else out. */
@Injectable({ providedIn: 'root' })
export class ResellerAuthGuard implements CanActivate {
  readonly #auth = inject(AuthProvider);
  readonly #keys = inject(LocalStorageProvider);

  async canActivate(): Promise<boolean> {
    // `forkJoin` emits once both sources have completed, so neither check is judged without the
    // other.
    const [isLoggedIn, role] = await firstValueFrom(
      forkJoin([this.#auth.checkLogInStatus(), this.#keys.getItem(LocalKey.Role)]),
    );
    this.#auth.IsLoggedIn = isLoggedIn;
    if (isLoggedIn && role === 'Reseller') return true;
    await this.#auth.logOut();
    return false;
  }
}
