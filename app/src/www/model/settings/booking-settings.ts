import { Entity } from '../entity';
import { Delay } from './delay';

/** What customers' online appointments and pickups have in common. */
export interface BookingSettings extends Entity {
  ChargeInAdvance: boolean;
  AllowSelectingItems: boolean;
  /** Bookings need the store's confirmation. */
  Confirmation: boolean;
  Layouts: string[];
  Actions: string[];
  AutoAddItems: string[];
  CancellationOffset: Delay;
  /** Minutes between the starts of time slots. */
  Interval: number;
  SaveCard: boolean;
  ShowPrice?: boolean;
  SelectedPriceBookId?: string | null;
}

// The records are stored as texts, with their fields in the order in which they stand here.

export class AppointmentSettings extends Entity implements BookingSettings {
  override Controller = 'AppointmentSettingsBase';
  ChargeInAdvance = true;
  AllowSelectingItems = true;
  AutoSelectStaff = true;
  ShowSelectedStaff = true;
  Confirmation = true;
  Layouts: string[] = [];
  Actions: string[] = [];
  AutoAddItems: string[] = [];
  Users: string[] = [];
  BookingOffset = new Delay();
  CancellationOffset = new Delay();
  Interval = 15;
  SaveCard = false;
  ShowPrice?: boolean;
  ShowDuration?: boolean;
  SelectedPriceBookId?: string | null;
}

/** A driver. */
export interface PickupDeliveryUser {
  UserId: string;
  /** The corners of the area that the driver serves. */
  Coverage: { lat: number; lng: number }[];
  /** Pickups or deliveries within one slot. */
  IntervalCapacity: number;
}

export class PickupDeliverySettings extends Entity implements BookingSettings {
  override Controller = 'PickupDeliverySettingsBase';
  ChargeInAdvance = true;
  AllowSelectingItems = true;
  Confirmation = true;
  Layouts: string[] = [];
  Actions: string[] = [];
  Users: PickupDeliveryUser[] = [];
  AutoAddItems: string[] = [];
  PickupOffset = new Delay();
  DeliveryOffset = new Delay();
  CancellationOffset = new Delay();
  Interval = 15;
  SaveCard = false;
  ShowPrice?: boolean;
  SelectedPriceBookId?: string | null;

  protected override rebuild(source: object): void {
    this.copyFrom(source);
    // The older form lists plain user ids.
    this.Users = (this.Users ?? []).map((user: Partial<PickupDeliveryUser> | string) => {
      const { UserId = '', Coverage, IntervalCapacity } = typeof user === 'string' ? { UserId: user } : user;
      return { UserId, Coverage: Coverage ?? [], IntervalCapacity: IntervalCapacity ?? 1 };
    });
  }
}
