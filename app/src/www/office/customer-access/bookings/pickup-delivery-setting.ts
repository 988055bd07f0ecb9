/*
 * Edits a store's pickup and delivery settings, chiefly its drivers, each with an area and a
 * capacity per interval. Edits change the opened store record in place, and saving hands it to
 * StoreWriter only after the drivers pass a check. A driver is kept as a user id, and the name for
 * messages is looked up among the company's users.
 */
import { ChangeDetectorRef, Component, inject, signal } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import type { PickupDeliverySettings, PickupDeliveryUser } from '@model/settings/booking-settings';
import { KIT } from '@shared/kit';
import { StoreWriter } from '@shared/records/store-writer';
import { UserPicker } from '@shared/store-pickers/user-picker';
import type { Position } from '@www/integrations/maps/maps';
import { firstValueFrom } from 'rxjs';
import { BookingSettingsPage } from './booking-settings-page';
import { CoveragePicker } from './coverage-picker';
import { OffsetPicker } from './offset-picker';

@Component({
  selector: 'pickupDelivery-setting',
  imports: [BookingSettingsPage, KIT, OffsetPicker, UserPicker],
  templateUrl: './pickup-delivery-setting.html',
  styles: `
    .driver {
      align-items: start;
      padding-block-start: var(--space-4);
      border-block-start: var(--app-border);
    }
    user-picker {
      flex: 2 1 200px;
    }
    mat-form-field {
      flex: 1 1 170px;
    }
  `,
  host: { class: 'page' },
})
export class PickupDeliverySetting {
  readonly #dialogs = inject(DialogProvider);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #view = inject(ChangeDetectorRef);
  readonly #writer = inject(StoreWriter);

  /**
   * The writer saves a whole store, so that is what is held; the getter below reads the driver
   * settings out of it.
   */
  readonly #store = signal(this.#writer.open());

  protected get settings(): PickupDeliverySettings {
    return this.#store().PickupDeliverySettings;
  }

  protected addUser(): void {
    const drivers = this.settings.Users;
    // Takes the first store user who is not a driver yet: with users A, B and C and drivers A and
    // C, it is B. If nobody is left, existing drivers mean that all are taken, and no drivers mean
    // that there are no users to pick.
    const next = this.#state.Store?.StoreUsers.find(
      ({ UserId }) => !drivers.some((driver) => driver.UserId === UserId),
    );
    // The capacity of 1 already passes the check on saving but the empty area does not, so an area
    // must be set before the settings can be saved.
    if (next) drivers.push({ UserId: next.UserId, Coverage: [], IntervalCapacity: 1 });
    else if (drivers.length) this.#toasts.toastError('All staff have already been added.');
    else this.#toasts.toastError('No users found. Create a user in "Settings -> Users" first.');
  }

  protected removeUser(index: number): void {
    this.settings.Users.splice(index, 1);
  }

  protected async setCoverage(driver: PickupDeliveryUser): Promise<void> {
    const dialog = this.#dialogs.openFullScreen<CoveragePicker, Position[]>(CoveragePicker);
    // Starts the picker from the current area. Its polygonReady sets another list, and the driver
    // gets that one only on confirming.
    dialog.componentInstance.polygonLatLngs.set(driver.Coverage);
    // Going back in the dialog gives undefined, and the driver then keeps the old area.
    driver.Coverage = (await firstValueFrom(dialog.afterClosed())) ?? driver.Coverage;
    // The driver is changed in place after a wait, which no signal reports, so the view has to be
    // marked.
    this.#view.markForCheck();
  }

  protected async savePickupDeliverySettings(): Promise<void> {
    const problem = this.#problem();
    if (problem) this.#toasts.toastError(problem);
    else await this.#writer.save(this.#store);
  }

  /**
   * Returns the first problem found, or undefined when the settings may be saved. The order is no
   * drivers, then a missing area, then a capacity that is too low.
   */
  #problem(): string | undefined {
    const drivers = this.settings.Users;
    if (!drivers.length) return 'Add a driver to continue';
    const withoutArea = drivers.find(({ Coverage }) => !Coverage.length);
    if (withoutArea) return `Select coverage for "${this.#nameOf(withoutArea)}"`;
    // Written as a negation to catch a missing number too: undefined < 1 is false and would slip
    // through, while !(undefined >= 1) is true.
    const withoutRoom = drivers.find(({ IntervalCapacity }) => !(IntervalCapacity >= 1));
    return withoutRoom && `The interval capacity of "${this.#nameOf(withoutRoom)}" must be at least 1.`;
  }

  #nameOf(driver: PickupDeliveryUser): string {
    return this.#state.Company?.Users.find(({ UserId }) => UserId === driver.UserId)?.DisplayName ?? 'Unknown user';
  }
}
