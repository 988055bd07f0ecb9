import { DestroyRef, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { StateProvider } from '@core/state/state-provider';
import { TransactionType } from '@core/state/transaction-type';
import { dayjs } from '@core/utilities/dates';
import { Utilities } from '@core/utilities/utilities';
import { storedAddressText } from '@model/contact/address';
import { isActive } from '@model/access/store-user';
import type { Contact } from '@model/contact/contact';
import type { Register } from '@model/register/register';
import type { Delay } from '@model/settings/delay';
import { hasLapsed } from '@model/transaction/appointment';
import type { Transaction } from '@model/transaction/transaction';
import { GoogleMapService } from '@shared/address/google-map-service';
import { saveLocally } from '@www/counter/sale/current-sale';
import { hasDelivery, hasPickup } from '../closing/save-checks';

const DUE_IN_MINUTES = 15;

type UserId = string | null | undefined;
export type AddressField = 'PickupAddress' | 'DeliveryAddress';

/** The register's offsets for the dates that were empty. Each picker applies its own when it is first shown. */
export interface OfferedDelays {
  dueDelay?: Delay;
  pickupDelay?: Delay;
  deliveryDelay?: Delay;
}

export function asksForDueDate({ DueDateTimeTracking, TransactionType: type }: Transaction): boolean {
  return DueDateTimeTracking && (type === TransactionType.Invoice || type === TransactionType.DropDelivery);
}

/** Fills in the dates, addresses and staff that the sale's type needs and the sale lacks. */
@Injectable()
export class RegisterDefaults {
  readonly #destroyRef = inject(DestroyRef);
  readonly #maps = inject(GoogleMapService);
  readonly #state = inject(StateProvider);

  setRegisterDefaults(sale: Transaction): OfferedDelays {
    const register = this.#state.currentRegister;
    if (!sale.TransactionStatuses.length) dropPastDays(sale);
    // What comes back was due then; what is taken in exchange was not.
    if (sale.returnedSale && asksForDueDate(sale) && sale.DueDateTime?.isBefore(dayjs())) sale.DueDateTime = null;
    const delays = offeredDelays(sale, register);
    if (asksForDueDate(sale) && !sale.DueDateTime) {
      sale.DueDateTime = dayjs().add(DUE_IN_MINUTES, 'minute');
      saveLocally(sale);
    }
    if (sale.TransactionType === TransactionType.Quote) sale.ExpirationDateTime ??= dayjs().add(1, 'day');
    if (hasPickup(sale)) {
      sale.PickupDateTime ??= dayjs();
      sale.PickupBy = this.#driver(sale, sale.PickupBy, register?.PickupDefaultUser);
      this.#offerCustomerAddress(sale, 'PickupAddress');
    }
    if (hasDelivery(sale)) {
      sale.DeliveryDateTime ??= dayjs();
      sale.DeliveryBy = this.#driver(sale, sale.DeliveryBy, register?.DeliveryDefaultUser);
      this.#offerCustomerAddress(sale, 'DeliveryAddress');
    }
    return delays;
  }

  /** Nobody drives for a shop that they have left. A saved order still tells who it was. */
  #driver({ Id }: Transaction, chosen: UserId, usual: UserId): UserId {
    const staff = this.#state.Store?.StoreUsers.filter(isActive) ?? [];
    return Id && chosen ? chosen : [chosen, usual].find((userId) => staff.some((user) => user.UserId === userId));
  }

  #offerCustomerAddress(sale: Transaction, field: AddressField): void {
    const customer = sale.Customer;
    if (!customer?.address.getText()) return;
    const { address } = customer;
    sale[field] ||= Utilities.stringify(address);
    // It may have been taken over without its position.
    const isTheirs = () => storedAddressText(sale[field]) === address.getText();
    if (!isTheirs()) return;
    if (address.Latitude && address.Longitude) {
      sale[field] = Utilities.stringify(address);
      return;
    }
    this.#maps
      .locate(address)
      .pipe(takeUntilDestroyed(this.#destroyRef))
      .subscribe((position) => {
        if (!position) return;
        // The cashier may have chosen an address meanwhile.
        if (isTheirs()) sale[field] = Utilities.stringify(address);
        if (field === 'DeliveryAddress') rememberPosition(customer, position);
        this.#state.refreshTransaction();
      });
  }
}

/** Until it is an order, a sale can wait in the cart for days. */
function dropPastDays(sale: Transaction): void {
  if (sale.DueDateTime?.isBefore(dayjs(), 'day')) sale.DueDateTime = null;
  if (sale.ExpirationDateTime?.isBefore(dayjs())) sale.ExpirationDateTime = null;
  for (const field of ['PickupDateTime', 'DeliveryDateTime'] as const)
    if (hasLapsed(sale, sale[field])) sale[field] = null;
}

function rememberPosition(customer: Contact, { lat, lng }: { lat: number; lng: number }): void {
  Object.assign(customer, { Latitude: lat, Longitude: lng });
  customer.saveContact().subscribe();
}

function offeredDelays(sale: Transaction, register: Register | undefined): OfferedDelays {
  return {
    dueDelay: sale.DueDateTimeTracking && !sale.DueDateTime ? register?.RegisterDueDateTimeDelay : undefined,
    pickupDelay: hasPickup(sale) && !sale.PickupDateTime ? register?.RegisterPickupDateTimeDelay : undefined,
    deliveryDelay: hasDelivery(sale) && !sale.DeliveryDateTime ? register?.RegisterDeliveryDateTimeDelay : undefined,
  };
}
