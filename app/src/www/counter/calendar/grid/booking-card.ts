/*
 * Draws a card in the calendar grid and decides whether a popup with more may appear beside it.
 * The text comes from the CardText base class, and the open output hands the mouse event to the
 * parent, which decides what to open.
 */
import { Component, computed, inject, output } from '@angular/core';
import { detectDevice } from '@core/device/device-detector';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { KIT } from '@shared/kit';
import { ItemAttributesToValuePipe } from '@shared/pipes/item-pipes';
import { PopOver } from '@shared/pop-over/pop-over';
import { environment } from '@www/environments/environment';
import { CardText } from './card-text';
import { HoverCard } from './hover-card';

const { isPhone, isTablet } = detectDevice();
/**
 * Settled once when the module loads, unlike the view size, which showPopup follows as it changes.
 */
const HAS_POINTER = !environment.isMobileApp && !isPhone && !isTablet;

/** A card's face. It tells more the taller it is. */
@Component({
  selector: 'booking-card',
  imports: [HoverCard, ItemAttributesToValuePipe, KIT, PopOver],
  templateUrl: './booking-card.html',
  styleUrl: './booking-card.scss',
})
export class BookingCard extends CardText {
  readonly open = output<MouseEvent>();

  readonly #state = inject(StateProvider);

  protected readonly showPopup = computed(() => HAS_POINTER && (this.#state.currentViewSize ?? 0) > ViewSize.SM);
  /**
   * In order of preference: at the card's end side, at its start side, below it, then above, for
   * cards near an edge of the screen.
   */
  protected readonly beside = [
    { originX: 'end', originY: 'top', overlayX: 'start', overlayY: 'top' } as const,
    { originX: 'start', originY: 'top', overlayX: 'end', overlayY: 'top' } as const,
    { originX: 'center', originY: 'bottom', overlayX: 'center', overlayY: 'top' } as const,
    { originX: 'center', originY: 'top', overlayX: 'center', overlayY: 'bottom' } as const,
  ];
}
