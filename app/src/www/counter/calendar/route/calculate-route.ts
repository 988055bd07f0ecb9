/*
 * Asks for both ends of a route and the visits to include, and closes with a RouteChoice. The ends
 * begin at the driver's position, if known, and their addresses are looked up or chosen by the
 * user. Order and selection are held apart: visits has the order, ticked has the selection, and
 * calculate joins them. Before closing it checks the credit, first in the company's record and
 * then at the back-end, and may offer a purchase.
 */
import { CdkDrag, CdkDragHandle, CdkDropList, moveItemInArray } from '@angular/cdk/drag-drop';
import { TitleCasePipe } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import type { AddressFields } from '@model/contact/address';
import { AddressPipe } from '@shared/address/address-pipe';
import { GoogleMapService } from '@shared/address/google-map-service';
import { ClickToCall } from '@shared/click-to-call/click-to-call';
import { KIT } from '@shared/kit';
import type { Position } from '@www/integrations/maps/maps';
import { firstValueFrom } from 'rxjs';
import type { EventType } from '../calendar-request';
import { MapProvider } from './map-provider';
import { positionOf, type Visit } from './stops';

export interface RouteQuestion {
  eventType: EventType;
  /** Where the driver is, if that is known. */
  start?: Position;
  visits: Visit[];
}

export interface RouteChoice {
  origin: Position;
  destination: Position;
  visits: Visit[];
  optimized: boolean;
}

/**
 * The message in calculate spells this number out, so the two must change together.
 */
const MOST_STOPS = 25;
/** The vendor's books take a moment to add what was bought. */
const CREDIT_ARRIVES_MS = 4000;

/**
 * Only the position goes into the choice.
 */
const endAt = (label: string, position?: Position) => ({
  label,
  position: signal(position),
  address: signal<AddressFields | undefined>(undefined),
});

/** Chooses a route's start, return and stops. It makes sure of the credit, but uses none. */
@Component({
  selector: 'calculate-route',
  imports: [AddressPipe, CdkDrag, CdkDragHandle, CdkDropList, ClickToCall, KIT, TitleCasePipe],
  templateUrl: './calculate-route.html',
  styleUrl: './calculate-route.scss',
  host: { class: 'dialog' },
})
export class CalculateRoute {
  protected readonly dialog = inject<MatDialogRef<CalculateRoute, RouteChoice>>(MatDialogRef);
  protected readonly question = inject<RouteQuestion>(MAT_DIALOG_DATA);
  readonly #addresses = inject(GoogleMapService);
  readonly #busy = inject(Busy);
  readonly #dialogs = inject(DialogProvider);
  readonly #mapProvider = inject(MapProvider);
  readonly #state = inject(StateProvider);

  /**
   * Two calls, so each end has its own signals and changing the return leaves the start alone.
   */
  protected readonly ends = [endAt('Start from', this.question.start), endAt('Return to', this.question.start)];
  protected readonly visits = signal(this.question.visits);
  /**
   * Visits without a position start unticked, since they would give no stop.
   */
  protected readonly ticked = signal(this.question.visits.filter(({ position }) => position));
  protected readonly manualSort = signal(false);
  readonly #isGettingCredit = signal(false);
  protected readonly canCalculate = computed(
    () => !this.#isGettingCredit() && this.ticked().length > 0 && this.ends.every(({ position }) => position()),
  );

  constructor() {
    const { start } = this.question;
    inject(LogProvider).log(['The origin is: ', start]);
    if (!start) return;
    // The lookup may answer after the user has picked an address. The coalescing keeps the picked
    // one and fills just the ends that have none.
    this.#addresses
      .getAddressByLatLong(start)
      .pipe(takeUntilDestroyed())
      .subscribe((found) => this.ends.forEach(({ address }) => address.update((chosen) => chosen ?? found)));
  }

  /**
   * Cancelling changes nothing. An address without usable coordinates clears the position, which
   * makes canCalculate false until another is chosen.
   */
  protected async editAddress(end: ReturnType<typeof endAt>): Promise<void> {
    const address = await firstValueFrom(this.#addresses.openGetAddress());
    if (!address) return;
    end.address.set(address);
    end.position.set(positionOf(address));
  }

  protected tick(visit: Visit, isTicked: boolean): void {
    // Visits are compared by identity, so the objects must stay the same while the dialog is open.
    this.ticked.update((visits) => (isTicked ? [...visits, visit] : visits.filter((other) => other !== visit)));
  }

  protected drop(from: number, to: number): void {
    // moveItemInArray changes its array in place. The copy spares the question's own array and
    // gives the signal a new reference, without which it would not notify.
    const visits = [...this.visits()];
    moveItemInArray(visits, from, to);
    this.visits.set(visits);
  }

  protected async calculate(): Promise<void> {
    if (!(await this.#hasBalance())) return;
    // Takes the order from the list and not from the ticking: with A, B, C listed and C ticked
    // before A, the result is A, C.
    const visits = this.visits().filter((visit) => this.ticked().includes(visit));
    const [origin, destination] = this.ends.map(({ position }) => position());
    // 25 visits pass and 26 are refused, with the dialog left open to untick some.
    if (visits.length > MOST_STOPS) {
      this.#dialogs.showMessage(
        'Maximum routes exceeded',
        'Maximum supported routes for Google map navigation is 25. Please unselect some of the destinations to proceed.',
        'OK, I will unselect',
      );
    } else if (origin && destination) {
      // An order that the user sorted by hand must be kept, so it is not optimized.
      this.dialog.close({ origin, destination, visits, optimized: !this.manualSort() });
    }
  }

  /** Without one it offers a purchase, after which the user presses the button again. */
  async #hasBalance(): Promise<boolean> {
    // A positive balance in the record saves the request. It may be out of date, so zero or a
    // missing value is checked at the back-end before a purchase is offered.
    if ((this.#state.Company?.PrePaidRouteCalculationBalance ?? 0) > 0) return true;
    this.#isGettingCredit.set(true);
    const hasBalance = ((await this.#busy.during(this.#mapProvider.getRouteCalculationBalance())) ?? 0) > 0;
    const isBought = !hasBalance && (await this.#offerPurchase());
    // Calculating stays disabled for four seconds after a purchase and is otherwise released right
    // away. The result remains false after buying, so the caller stops there.
    setTimeout(() => this.#isGettingCredit.set(false), isBought ? CREDIT_ARRIVES_MS : 0);
    return hasBalance;
  }

  async #offerPurchase(): Promise<boolean> {
    const text = "Your route calculations balance is zero. Buy more by clicking the 'Buy' button";
    const wants = await this.#dialogs.confirm({ title: 'Route calculations balance zero', text, yes: 'Buy' });
    // An undefined balance means that no purchase went through, in which case there is no credit
    // to wait for.
    return wants && (await this.#mapProvider.buyRouteCalculation()) !== undefined;
  }
}
