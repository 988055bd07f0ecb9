/*
 * Builds the embed code and the link that a shop can put on its website. The chosen store and the
 * frame's size are signals, and `codes` is computed from them and the optional booking page, so
 * the texts follow each change. `shareCodes` does the writing.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { Utilities } from '@core/utilities/utilities';
import { KIT } from '@shared/kit';
import { CopyBox } from './copy-box';
import { shareCodes } from './share-codes';

/**
 * The keys are also the last part of the page's path, so renaming one changes the links.
 */
const BOOKING_PAGES = {
  booking: { heading: 'Booking / Appointments on your website', subject: 'appointments/bookings' },
  pickupdelivery: { heading: 'Pickup & Delivery on your website', subject: 'pickup & delivery' },
};

/** The embed code and the link of a booking page or, without one, of the customer app. */
@Component({
  selector: 'share-cards',
  imports: [CopyBox, KIT],
  templateUrl: './share-cards.html',
  styles: `
    ol {
      margin: 0;
      padding-inline-start: var(--space-5);
      line-height: 1.6;
    }
    .fields {
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(min(100%, 180px), 1fr));
      gap: var(--space-3);
    }
  `,
  host: { class: 'stack' },
})
export class ShareCards {
  readonly bookingPage = input<keyof typeof BOOKING_PAGES>();

  protected readonly state = inject(StateProvider);
  /**
   * Taken once, when the component is created; a later change of store in the state does not move
   * the choice.
   */
  protected readonly selectedStore = signal(this.state.Store?.StoreId ?? '');
  /**
   * Null stands for no size, which `shareCodes` leaves out of both texts.
   */
  protected readonly iframeWidth = signal<number | null>(1000);
  protected readonly iframeHeight = signal<number | null>(700);
  protected readonly stores = computed(() => this.state.Company?.Stores ?? []);
  protected readonly booking = computed(() => {
    const page = this.bookingPage();
    return page && BOOKING_PAGES[page];
  });
  protected readonly codes = computed(() => {
    // `filter` drops a missing booking page, so the path ends in `customerapp/`, or in
    // `customerapp/booking/` with one.
    const page = [Utilities.getBaseUrl(), 'customerapp', this.bookingPage()].filter(Boolean).join('/');
    return shareCodes(`${page}/`, {
      storeId: this.selectedStore(),
      width: this.iframeWidth(),
      height: this.iframeHeight(),
    });
  });
}
