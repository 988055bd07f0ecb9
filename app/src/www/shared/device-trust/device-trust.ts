import { inject, Injectable } from '@angular/core';
import { LocalKey } from '@core/databases/local-key';
import { LocalStorageProvider, type TrustedDeviceRecord } from '@core/databases/local-storage-provider';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { InterruptedWork } from '@core/dialogs/interrupted-work';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { toQuery } from '@core/http/backend-call';
import { LoggedOutError } from '@core/http/call-outcome';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { AuthProvider } from '@core/session/auth-provider';
import { StateProvider } from '@core/state/state-provider';
import { newGuid } from '@core/utilities/guid';
import { inTurn } from '@core/utilities/in-turn';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { StoreUser } from '@model/access/store-user';
import { firstValueFrom, forkJoin } from 'rxjs';
import { EntryFormDialogProvider } from '../entry-form/entry-form-dialog-provider';

/** A trusted device keeps its session with a refresh token, so its staff need only their PINs. */
@Injectable({ providedIn: 'root' })
export class DeviceTrust {
  readonly #auth = inject(AuthProvider);
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #dialogs = inject(DialogProvider);
  readonly #entryForm = inject(EntryFormDialogProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #interrupted = inject(InterruptedWork);
  readonly #keys = inject(LocalStorageProvider);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #utilities = inject(UtilitiesProvider);

  /** A record of another company counts as none. */
  async storedDevice(): Promise<TrustedDeviceRecord | undefined> {
    const device = await firstValueFrom(this.#keys.getItem<TrustedDeviceRecord>(LocalKey.TrustedDevice));
    return device?.CompanyId && device.CompanyId === this.#state.Store?.CompanyId ? device : undefined;
  }

  async offerOrRenew(): Promise<void> {
    // The shell, which keeps the reseller's id in the state, does not exist yet at a first load.
    const resellerUserId = await firstValueFrom(this.#keys.getItem(LocalKey.ResellerUserId));
    if (resellerUserId || !this.#connection.IsOnline) return;
    const device = await this.storedDevice();
    if (device) await this.generateNewRefreshToken(device);
    else if (this.#state.isWithStaff) await this.#dialogs.converse(this.setTrustedDevice());
  }

  /** Logs out a device that was removed from the list since it has started. */
  async confirm(): Promise<void> {
    const resellerUserId = await firstValueFrom(this.#keys.getItem(LocalKey.ResellerUserId));
    const device = await this.storedDevice();
    if (resellerUserId || !device || !this.#connection.IsOnline) return;
    const path = 'Companies/GetTrustedDevices';
    const call = { method: 'GET', path, reportFailure: false, retryOnFailure: false } as const;
    const { reply } = await firstValueFrom(this.#http.send<Pick<TrustedDeviceRecord, 'DeviceId'>[]>(call));
    const isMissing = Array.isArray(reply) && !reply.some(({ DeviceId }) => DeviceId === device.DeviceId);
    // Only this device can record what a card has been charged, so that sale is finished first.
    if (
      !isMissing ||
      this.#state.currentTransaction?.HasUnsavedCardPayment ||
      (await this.#interrupted.refuseToLeave())
    )
      return;
    // The back-end knows whether it was removed, or has yet to be listed.
    await this.generateNewRefreshToken(device);
  }

  /** Only the device's latest token is good, so two windows that start at once must also keep theirs in that order. */
  generateNewRefreshToken(device: TrustedDeviceRecord): Promise<void> {
    return inTurn('refresh-token', () => this.#renewToken(device));
  }

  /** Only a refusal ends the trust; a back-end that cannot be reached must not lock the counter out. */
  async #renewToken({ DeviceId, CompanyId, DeviceName }: TrustedDeviceRecord): Promise<void> {
    const query = toQuery({ deviceId: DeviceId, companyId: CompanyId, deviceName: DeviceName });
    const outcome = await firstValueFrom(
      this.#http.send<string>({ method: 'GET', path: `JWT/GetNewRefreshToken?${query}`, reportFailure: false }),
    );
    const hasSessionEnded = !this.#auth.IsLoggedIn || (outcome.kind === 'refused' && outcome.error === LoggedOutError);
    if (outcome.kind === 'notReached' || hasSessionEnded) return;
    if (outcome.kind === 'answered' && outcome.reply) await this.#keep(LocalKey.RefreshToken, outcome.reply);
    else await this.#auth.logOut('', true);
  }

  async setTrustedDevice(): Promise<void> {
    const user = this.#state.Store?.StoreUsers.find(({ UserId }) => UserId === this.#keys.Token?.UserId);
    if (!user?.Role.canLoginAnywhereAndSetTrustedDevice || (await this.#askToTrust())) await this.trustAs(user);
  }

  /** Asks for the device's name, if the user's role may trust it. Tells whether it was named. */
  async trustAs(user: StoreUser | undefined): Promise<boolean> {
    const store = this.#state.Store;
    if (!store || !user) return false;
    if (!user.Role.canLoginAnywhereAndSetTrustedDevice) {
      this.#toasts.toastError('Access defined. Your role does not allow you to set the trusted device.');
      return false;
    }
    const DeviceName = await this.#askForName(`${store.Name} device name`);
    if (!DeviceName) return false;

    const device = { DeviceId: newGuid(), DeviceName, CompanyId: store.CompanyId };
    if (!(await this.#keep(LocalKey.TrustedDevice, device))) return false;
    this.#toasts.toast('This device is now Trusted.');
    await this.generateNewRefreshToken(device);
    return true;
  }

  async forgetDevice(): Promise<void> {
    const keys = [LocalKey.TrustedDevice, LocalKey.RefreshToken];
    await firstValueFrom(forkJoin(keys.map((key) => this.#keys.deleteItem(key))));
  }

  #askToTrust(): Promise<boolean> {
    const kind = this.#utilities.getDeviceName();
    const text = [
      `Set this ${kind} "Trusted" and only use a PIN number to login.`,
      'Trusted devices will remain trusted unless removed from trusted device list.',
      'Do you want to mark this device Trusted?',
    ].join('<br><br>');
    return this.#dialogs.confirm({ title: `Do you trust this ${kind}?`, text, yes: 'Yes', no: 'No' });
  }

  #askForName(suggestion: string): Promise<string | undefined> {
    const explanation = '<p>Once the device is Trusted, you only need to enter your pin number. No more logins.</p>';
    return firstValueFrom(
      this.#entryForm.showDialog(
        'Trusted device',
        'Trusted device name',
        'text',
        '',
        'Device name required',
        suggestion,
        undefined,
        undefined,
        explanation,
      ),
    );
  }

  async #keep(key: LocalKey, value: unknown): Promise<boolean> {
    return (await firstValueFrom(this.#keys.setItem(key, value), { defaultValue: null })) !== null;
  }
}
