/*
 * Adds the places and times of a pickup and a delivery to the booking wizard. An address is
 * accepted if at least one driver covers it, and those same drivers' openings are then searched
 * for a slot. Addresses live in signals while they are being chosen, and are written to the
 * booking as text when the pickup is scheduled. restore() goes the other way, from the booking
 * back to the signals and the step to go on from.
 */
import { Component, computed, signal } from '@angular/core';
import { TransactionType } from '@core/state/transaction-type';
import { dayjs } from '@core/utilities/dates';
import { getDelay } from '@core/utilities/times';
import { Utilities } from '@core/utilities/utilities';
import { covers } from '@model/booking/coverage';
import { driverOpenings, nextPlaceIn } from '@model/booking/openings';
import { Address, type AddressFields } from '@model/contact/address';
import type { PickupDeliverySettings, PickupDeliveryUser } from '@model/settings/booking-settings';
import type { TimeSlot } from '@model/staff/user-schedule-range';
import { KIT } from '@shared/kit';
import { servicesOf } from '../wizard/booking-lines';
import type { WeekSearch } from '../wizard/booking-week';
import { BookingWizard, type Step, WIZARD_PROVIDERS } from '../wizard/booking-wizard';
import { drawStaff } from '../wizard/draw-staff';
import { SlotPicker } from '../wizard/slot-picker';
import { WizardFrame } from '../wizard/wizard-frame';
import { AddressCard } from './address-card';

type Side = 'Pickup' | 'Delivery';

@Component({
  selector: 'bookings',
  imports: [AddressCard, KIT, SlotPicker, WizardFrame],
  providers: [WIZARD_PROVIDERS, { provide: BookingWizard, useExisting: PickupDeliveryBookings }],
  templateUrl: './pickup-delivery-bookings.html',
})
export class PickupDeliveryBookings extends BookingWizard {
  protected readonly type = TransactionType.PickupDelivery;
  protected readonly setUpAction = 'GetPickupDeliveryApp';
  readonly schedulingStep = 'Schedule pickup';

  protected readonly pickupAddress = signal<Address | undefined>(undefined);
  protected readonly otherAddress = signal<Address | undefined>(undefined);
  protected readonly userSameAddressForDelivery = signal(true);
  /**
   * The other address is kept while the same one is used, so switching back brings it up again.
   */
  protected readonly deliveryAddress = computed(() =>
    this.userSameAddressForDelivery() ? this.pickupAddress() : this.otherAddress(),
  );

  get settings(): PickupDeliverySettings {
    return this.state.Store?.PickupDeliverySettings ?? this.factory.createPickupDeliverySettings();
  }

  protected pickupAddressSelected(address: Address): void {
    // A refused address sets undefined, which brings the search back in place of the address.
    this.pickupAddress.set(this.#orRefused(address, 'pick up'));
  }

  protected deliveryAddressSelected(address: Address): void {
    this.otherAddress.set(this.#orRefused(address, 'drop off'));
  }

  protected async timeSlotSelected(side: Side, slot: TimeSlot): Promise<void> {
    // The slot can stand for several drivers; one is drawn, and its Key is the driver who gets the
    // trip.
    const { Key, NumberValue: free, NumberValue2: capacity } = drawStaff(slot);
    const { start, minutes } = nextPlaceIn({ start: slot.Time.valueOf(), free, capacity }, this.settings.Interval);
    // The side forms the field's name, so 'Pickup' writes PickupBy, PickupDuration and
    // PickupDateTime.
    this.booking[`${side}By`] = Key;
    this.booking[`${side}Duration`] = minutes;
    this.booking[`${side}DateTime`] = dayjs(start);
    // With a single item on offer there is nothing to select, so a scheduled delivery leads
    // straight to the payment.
    await (side === 'Delivery' && this.offer.onlyItem ? this.goTo('Payment') : this.forward());
  }

  protected stepsAround(choosingLines: Step[]): Step[] {
    // The order matters: addresses decide which drivers are searched, and the earliest delivery is
    // counted from the pickup time.
    return ['Select location', 'Schedule pickup', 'Schedule delivery', ...choosingLines];
  }

  protected restore(): Step {
    const { PickupAddress, DeliveryAddress, PickupDateTime, DeliveryDateTime } = this.booking;
    // Checked against today's coverage again, since a kept address may have lost its drivers.
    const [pickup, delivery] = [PickupAddress, DeliveryAddress].map((text) =>
      this.#ifCovered(Utilities.parseJson<AddressFields>(text ?? '')),
    );
    // The contact's own address is merely a suggestion. The checks below look at the booking's
    // address, so the customer still passes 'Select location'.
    this.pickupAddress.set(pickup ?? this.#ifCovered(this.state.currentContact?.address));
    this.otherAddress.set(delivery);
    // Compares the stored texts; two nulls are equal as well, so a new booking starts with one
    // address for both.
    this.userSameAddressForDelivery.set(PickupAddress === DeliveryAddress);

    if (!pickup || !delivery) return 'Select location';
    // A missing pickup time fails this test like a past one: a booking kept for 10:00 and restored
    // at 10:30 must be scheduled again.
    if (!PickupDateTime?.isAfter(dayjs())) return 'Schedule pickup';
    if (!DeliveryDateTime) return 'Schedule delivery';
    return servicesOf(this.booking).length ? 'Payment' : 'Select items';
  }

  protected entering(step: Step): void {
    const { booking } = this;
    // These steps come after the scheduling and keep all of it.
    if (step === 'Select items' || step === 'Booking summary') return;
    // Going back drops the choices that depend on the step: first the delivery time, then the
    // pickup time, and at 'Select location' the addresses too.
    booking.DeliveryDateTime = null;
    // The pickup time stays, because weekSearch() counts the delivery's delay from it.
    if (step === 'Schedule delivery') return;
    booking.PickupDateTime = null;
    const isChosen = step === 'Schedule pickup';
    // With one address for both, the two texts are made from the same value, which is how
    // restore() recognizes the choice.
    booking.PickupAddress = isChosen ? Utilities.stringify(this.pickupAddress()) : null;
    booking.DeliveryAddress = isChosen ? Utilities.stringify(this.deliveryAddress()) : null;
  }

  protected weekSearch(): WeekSearch | undefined {
    const isPickup = this.currentStep() === 'Schedule pickup';
    // Other steps have no week to search.
    if (!isPickup && this.currentStep() !== 'Schedule delivery') return undefined;
    const { PickupOffset, DeliveryOffset, Interval: interval } = this.settings;
    const drivers = this.#selectDrivers(isPickup ? this.pickupAddress() : this.deliveryAddress());
    // Capacity differs by driver, so it is looked up for each user whose shift is opened.
    const capacityOf = (userId: string) => drivers.find(({ UserId }) => UserId === userId)?.IntervalCapacity;
    return {
      forAppointments: false,
      earliest: isPickup ? getDelay(PickupOffset) : getDelay(DeliveryOffset, this.booking.PickupDateTime ?? undefined),
      userIds: drivers.map(({ UserId }) => UserId),
      openings: (shift, bookings, userId) =>
        driverOpenings(shift, bookings, { interval, capacity: capacityOf(userId) }),
    };
  }

  #selectDrivers(address: AddressFields | null | undefined): PickupDeliveryUser[] {
    // Without an address no driver is selected, so #ifCovered() gives undefined for it.
    return this.settings.Users.filter(({ Coverage }) => address && covers(Coverage, address));
  }

  #ifCovered(address: AddressFields | null | undefined): Address | undefined {
    return this.#selectDrivers(address).length ? new Address(address) : undefined;
  }

  #orRefused(address: Address, service: string): Address | undefined {
    const covered = this.#ifCovered(address);
    const text = `Sorry, we do not offer ${service} service for selected location.`;
    // The message isn't awaited; the caller gets its undefined at once.
    if (!covered) this.dialogs.showMessage('Location is not covered', text, 'OK');
    return covered;
  }
}
