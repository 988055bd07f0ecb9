import { Entity } from '../entity';
import { Delay } from './delay';

/** What customers' online appointments and pickups have in common. */
export abstract class BookingSettings extends Entity {
  ChargeInAdvance = true;
  AllowSelectingItems = true;
  /** Bookings need the store's confirmation. */
  Confirmation = true;
  Layouts: string[] = [];
  Actions: string[] = [];
  AutoAddItems: string[] = [];
  CancellationOffset = new Delay();
  /** Minutes between the starts of time slots. */
  Interval = 15;
  SaveCard = false;
  ShowPrice?: boolean;
  SelectedPriceBookId?: string | null;
}

export class AppointmentSettings extends BookingSettings {
  override Controller = 'AppointmentSettingsBase';
  AutoSelectStaff = true;
  ShowSelectedStaff = true;
  ShowDuration?: boolean;
  Users: string[] = [];
  BookingOffset = new Delay();
}

/** A driver. */
export interface PickupDeliveryUser {
  UserId: string;
  /** The corners of the area that the driver serves. */
  Coverage: { lat: number; lng: number }[];
  /** Pickups or deliveries within one slot. */
  IntervalCapacity: number;
}

export class PickupDeliverySettings extends BookingSettings {
  override Controller = 'PickupDeliverySettingsBase';
  Users: PickupDeliveryUser[] = [];
  PickupOffset = new Delay();
  DeliveryOffset = new Delay();

  protected override rebuild(source: object): void {
    this.copyFrom(source);
    // The older form lists plain user ids.
    this.Users = (this.Users ?? []).map((user: Partial<PickupDeliveryUser> | string) => {
      const { UserId = '', Coverage, IntervalCapacity } = typeof user === 'string' ? { UserId: user } : user;
      return { UserId, Coverage: Coverage ?? [], IntervalCapacity: IntervalCapacity ?? 1 };
    });
  }
}
