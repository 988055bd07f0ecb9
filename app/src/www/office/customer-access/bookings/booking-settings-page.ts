/*
 * Lays out the form that appointment settings and pickup and delivery settings have in common. The
 * kind selects the texts and intervals from a table, and the owner passes in the settings object.
 * Edits change that object directly, so the owner already has them when save is emitted. Nothing
 * is stored here.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { ownPaymentMethods } from '@model/payment-method/store-methods';
import type { BookingSettings } from '@model/settings/booking-settings';
import { ChipMultiSelect } from '@shared/chip-multi-select/chip-multi-select';
import { PAGE_STEPS } from '@shared/directives/page-steps';
import { KIT } from '@shared/kit';
import { ActionsHint } from '../frame/actions-hint';
import { SimpleSettingsLayout } from '../frame/simple-settings-layout';
import { ShareCards } from '../share/share-cards';
import { OfferedServices } from './offered-services';

const INTERVALS = [15, 20, 30, 60, 120, 180, 240, 300];

/**
 * The keys are the values that the kind input accepts, so a new kind needs an entry here with the
 * same fields. The second entry spreads the intervals into an array of its own, and its extra 360
 * does not reach the first.
 */
const PAGES = {
  booking: {
    title: 'Appointments',
    bookings: 'Bookings',
    subject: 'appointment',
    staffStep: 'Staff selection',
    intervals: INTERVALS,
  },
  pickupdelivery: {
    title: 'Pickup & Delivery',
    bookings: 'Pickup & delivery bookings',
    subject: 'PickupDelivery',
    staffStep: 'Driver / Staff selection',
    intervals: [...INTERVALS, 360],
  },
};

/** What the settings of both kinds of booking share. Content marked `general`, `staff` or `offsets` joins that step. */
@Component({
  selector: 'booking-settings-page',
  imports: [ActionsHint, ChipMultiSelect, KIT, OfferedServices, PAGE_STEPS, ShareCards, SimpleSettingsLayout],
  templateUrl: './booking-settings-page.html',
  styleUrl: '../frame/steps.scss',
  host: { class: 'page' },
})
export class BookingSettingsPage {
  readonly kind = input.required<keyof typeof PAGES>();
  /** A working copy, edited in place. */
  readonly settings = input.required<BookingSettings>();
  /**
   * Carries no data, as the owner holds the record that the settings belong to.
   */
  readonly save = output();

  protected readonly state = inject(StateProvider);
  /**
   * One payment method with an EcommerceRegisterId is enough.
   */
  protected readonly takesCardsOnline = computed(() =>
    ownPaymentMethods(this.state.Store).some((method) => method.EcommerceRegisterId),
  );
  protected readonly page = computed(() => PAGES[this.kind()]);

  /**
   * 30 gives "30 minutes", 60 gives "1 hour" and 360 gives "6 hours". Nothing is rounded, so 90
   * would read "1.5 hours"; the intervals above an hour are whole hours.
   */
  protected lengthOf(minutes: number): string {
    if (minutes < 60) return `${minutes} minutes`;
    return minutes === 60 ? '1 hour' : `${minutes / 60} hours`;
  }
}
