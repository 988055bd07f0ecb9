/*
 * Keeps the on/off switches that go into building the columns, and which of them the current
 * calendar offers. `initFilters` sets the offer for an event type and then hands its starting
 * ticks to `updateFilters`, which writes them into the shared switches. Both computed lists follow
 * from these two signals.
 */
import { computed, signal } from '@angular/core';
import type { EventType } from '../calendar-request';
import type { Switches } from '../grid/keep-rules';

export type Switch = keyof Switches;

const NAMES: Record<Switch, string> = {
  excludeConverted: 'Excl invoices / converted',
  excludeDone: 'Exclude done',
  doneOnly: 'Done only',
  excludeDelivered: 'Exclude delivered',
  excludeOutsourced: 'Exclude outsourced',
};

const OFFERED: Record<EventType, Switch[]> = {
  booking: ['excludeConverted', 'excludeDone'],
  pickup: ['excludeConverted'],
  delivery: ['doneOnly', 'excludeDelivered'],
  'pickup & delivery': [],
  due: ['excludeDone', 'excludeOutsourced'],
};

/** The "Filter transactions" choice. A switch that the shown calendar does not offer keeps its last value. */
export class CalendarFilters {
  readonly #offered = signal<Switch[]>([]);

  readonly switches = signal<Switches>({
    excludeDone: true,
    excludeConverted: true,
    doneOnly: true,
    excludeDelivered: true,
    excludeOutsourced: true,
  });
  readonly selectableFilters = computed(() => this.#offered().map((Key) => ({ Key, Name: NAMES[Key] })));
  readonly trnFilters = computed(() => this.#offered().filter((key) => this.switches()[key]));

  /** Invoices show among the bookings, unless a booking is being placed. */
  initFilters(eventType: EventType, { isPlacingBooking = false } = {}): void {
    const offered = OFFERED[eventType];
    // Must come before `updateFilters`, which writes just the switches on offer.
    this.#offered.set(offered);
    this.updateFilters(eventType === 'booking' && !isPlacingBooking ? ['excludeDone'] : offered);
  }

  updateFilters(ticked: readonly Switch[]): void {
    // An offered switch that is not ticked becomes false: for bookings, ['excludeDone'] turns
    // `excludeConverted` off. With nothing offered no switch changes.
    const changes = Object.fromEntries(this.#offered().map((key) => [key, ticked.includes(key)]));
    this.switches.update((switches) => ({ ...switches, ...changes }));
  }
}
