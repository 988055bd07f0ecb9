/*
 * Lists the company's trusted devices, and lets the user trust the present one or remove one from
 * the list. Loading reads this device's stored record first and the back-end's list second, and
 * trusting a device runs the same load again. Removing one drops its row at once, and loads again
 * only when the removed device is this one.
 */
import { Component, inject, signal } from '@angular/core';
import { ConfigurationProvider } from '@core/configuration/configuration-provider';
import type { TrustedDeviceRecord } from '@core/databases/local-storage-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { RefreshToken } from '@model/access/credentials';
import { fillAll } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { DeviceTrust } from '@shared/device-trust/device-trust';
import { KIT } from '@shared/kit';
import { LatestLoad } from '@shared/load-state/latest-load';

/** The devices on which the staff need only their PINs. */
@Component({
  selector: 'trusted-devices',
  imports: [KIT],
  templateUrl: './trusted-devices.html',
  styleUrl: '../account.scss',
  host: { class: 'stack' },
})
export class TrustedDevices {
  readonly #busy = inject(Busy);
  readonly #factory = inject(ModelFactory);
  readonly #http = inject(HttpServiceProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #trust = inject(DeviceTrust);
  protected readonly state = inject(StateProvider);

  protected readonly deviceName = inject(UtilitiesProvider).getDeviceName();
  protected readonly permission = inject(ConfigurationProvider).text('MENUS.315.LABEL');
  protected readonly load = new LatestLoad();
  protected readonly trustedDevice = signal<TrustedDeviceRecord | undefined>(undefined);
  protected readonly trustedDevices = signal<RefreshToken[]>([]);

  constructor() {
    void this.checkTrusted();
  }

  protected async checkTrusted(): Promise<void> {
    // Set before the request, so this device's own state does not have to wait for the network.
    this.trustedDevice.set(await this.#trust.storedDevice());
    const rows = await this.load.run(this.#http.get<object[]>('Companies/GetTrustedDevices'));
    // Whatever is not an array, such as the outcome of a failed load, leaves the former list
    // standing.
    if (Array.isArray(rows)) this.trustedDevices.set(fillAll(this.#factory.createRefreshToken, rows));
  }

  protected async trusDevice(): Promise<void> {
    if (await this.#trust.trustAs(this.state.currentStoreUser)) await this.checkTrusted();
  }

  /**
   * RefreshTokenId is renamed because the short form in toQuery makes the variable's name the key
   * in the address.
   */
  protected async removeDevice({ RefreshTokenId: refreshTokenId, DeviceId }: RefreshToken): Promise<void> {
    const path = `Companies/RemoveTrustedDevice?${toQuery({ refreshTokenId })}`;
    const outcome = await this.#busy.during(this.#http.send({ method: 'GET', path }));
    // Removal counts as done only when the request was answered with something other than `false`.
    // In every other case the row and the stored record stay.
    if (outcome?.kind !== 'answered' || outcome.reply === false)
      return void this.#toasts.toastError('The device could not be removed. Please try again.');

    // A new array is made, because a signal does not notice a change inside the old one.
    this.trustedDevices.update((devices) => devices.filter((device) => device.RefreshTokenId !== refreshTokenId));
    // For another device the work ends here. For this one the stored record must go too, or it
    // would outlive the trust that the back-end has just withdrawn.
    if (DeviceId !== this.trustedDevice()?.DeviceId) return;
    await this.#trust.forgetDevice();
    await this.checkTrusted();
  }
}
