import { Location } from '@angular/common';
import { type DestroyRef, DOCUMENT, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatDialog } from '@angular/material/dialog';
import {
  NavigationCancel,
  NavigationCancellationCode,
  NavigationEnd,
  NavigationError,
  NavigationSkipped,
  Router,
} from '@angular/router';
import { LockHolds } from '../access/lock-holds';
import { DialogProvider } from '../dialogs/dialog-provider';
import { ToastProvider } from '../dialogs/toast-provider';
import { StateProvider } from '../state/state-provider';
import { listenFirst } from './first-listener';
import { joinRoute } from './join-route';
import { UnsentEntries } from './unsent-entries';

const BACKDROP = '.cdk-overlay-backdrop-showing';
const PANEL = '.mat-drawer-backdrop.mat-drawer-shown';
/** The button by which a dialog is left that nothing else may close. */
const WAY_BACK = '.way-back:enabled';

/** A part of a page that stands in front of the rest, as an editor does before its list on a phone. */
interface FrontPart {
  isOpen: () => boolean;
  close: () => void;
}

/** The router numbers its entries in the browser's history. */
const placeOf = (state: unknown) => (state as { ɵrouterPageId?: number } | null)?.ɵrouterPageId;

/**
 * The browser's Back, which is also a phone's gesture, closes what stands before a page, and only then leaves the page. It
 * asks before it discards what was typed, and leaves no payment or import under way.
 */
@Injectable({ providedIn: 'root' })
export class BackSteps {
  readonly #dialogProvider = inject(DialogProvider);
  readonly #dialogs = inject(MatDialog);
  readonly #entries = inject(UnsentEntries);
  readonly #frontParts = new Set<FrontPart>();
  readonly #holds = inject(LockHolds);
  readonly #location = inject(Location);
  readonly #page = inject(DOCUMENT);
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  #place: number | undefined;
  /** Where the latest turn at the counter began. */
  #pinPadPlace = -1;
  #wanted = 0;
  #return: ReturnType<typeof setTimeout> | undefined;

  watch(destroyRef: DestroyRef): void {
    this.#router.events.pipe(takeUntilDestroyed(destroyRef)).subscribe((event) => {
      if (event instanceof NavigationEnd) this.#arrive(event);
      if (event instanceof NavigationSkipped) this.#passTwin();
      const isRefused = event instanceof NavigationCancel && event.code === NavigationCancellationCode.GuardRejected;
      if (isRefused || event instanceof NavigationError) this.#restoreAddress();
    });
    this.#entries.watch(destroyRef);
    const listening = new AbortController();
    destroyRef.onDestroy(() => listening.abort());
    for (const press of ['click', 'keydown'])
      this.#page.addEventListener(press, (event) => this.#dismiss(event), { capture: true, signal: listening.signal });
    destroyRef.onDestroy(listenFirst((event) => this.#step(event)));
  }

  /** Until the caller is destroyed. */
  closeFirst(part: FrontPart, destroyRef: DestroyRef): void {
    this.#frontParts.add(part);
    destroyRef.onDestroy(() => this.#frontParts.delete(part));
  }

  #arrive({ urlAfterRedirects }: NavigationEnd): void {
    this.#entries.forget();
    this.#place = placeOf(history.state);
    const isPinPad = urlAfterRedirects === joinRoute(this.#state.appRoot, 'pin');
    if (isPinPad) this.#pinPadPlace = this.#place ?? -1;
  }

  /** Each sale ends where it began, and so leaves two entries with one address. A step between them would show nothing. */
  #passTwin(): void {
    const distance = this.#distance(history.state);
    this.#place = placeOf(history.state);
    if (distance) history.go(Math.sign(distance));
  }

  /** The router finds the way back only from the entries that it has numbered. */
  #restoreAddress(): void {
    if (placeOf(history.state) !== undefined) return;
    this.#location.replaceState(this.#router.url, '', { ɵrouterPageId: this.#place });
  }

  /** Returns whether the step is held back. */
  #step({ state }: PopStateEvent): boolean {
    const distance = this.#distance(state);
    if (!this.#return && (!distance || !(this.#isHeldBack || this.#leavesCounter(distance)))) return false;
    this.#wanted ||= distance;
    clearTimeout(this.#return);
    this.#return = setTimeout(() => this.#stay());
    return true;
  }

  /** One step at a time: the user may have gone back again meanwhile. */
  #stay(): void {
    const distance = this.#distance(history.state);
    if (distance) return history.go(-distance);
    const wanted = this.#wanted;
    this.#wanted = 0;
    this.#return = undefined;
    this.#closeFrontmost(wanted);
  }

  #distance(state: unknown): number {
    const place = placeOf(state);
    return place === undefined || this.#place === undefined ? 0 : place - this.#place;
  }

  /** Only "Switch user" ends a turn: the PIN pad would let its user in again, and the log-in page hides the sale in hand. */
  #leavesCounter(distance: number): boolean {
    const isAtCounter = !!this.#state.currentStoreUser && this.#state.isWithStaff;
    return isAtCounter && (this.#place ?? 0) + distance <= this.#pinPadPlace;
  }

  get #isHeldBack(): boolean {
    const isCovered =
      this.#dialogs.openDialogs.length > 0 || !!this.#last(`${BACKDROP}, ${PANEL}`) || !!this.#frontPart;
    const entries = this.#entries.stateIn(this.#page.body);
    return isCovered || this.#holds.isHeld() || entries === 'unsent' || (entries === 'sent' && this.#state.IsBusy);
  }

  get #frontPart(): FrontPart | undefined {
    return [...this.#frontParts].findLast((part) => part.isOpen());
  }

  #closeFrontmost(wanted: number): void {
    const backdrop = this.#last(BACKDROP);
    const dialog = this.#dialogs.openDialogs.at(-1);
    const container = this.#last('mat-dialog-container');
    const wayBack = container?.querySelector<HTMLElement>(WAY_BACK);
    const isPopup = backdrop && !backdrop.nextElementSibling?.querySelector('mat-dialog-container');
    if (isPopup) backdrop.click();
    // As with Escape: a card entry may be left until its card is being charged.
    else if (dialog && !dialog.disableClose) this.#discard(container, () => dialog.close());
    else if (dialog && wayBack) this.#discard(container, () => wayBack.click());
    else if (this.#holds.isHeld()) this.#askForPatience();
    else if (dialog) return;
    else if (this.#last(PANEL)) this.#last(PANEL)?.click();
    else {
      const part = this.#frontPart;
      if (!part && this.#leavesCounter(wanted)) return this.#sayHowToLeave();
      this.#discard(this.#page.body, () => (part ? part.close() : history.go(wanted)));
    }
  }

  /** Escape, and a thumb on the rim of a tablet, close a dialog too. Only a single value is soon typed again. */
  #dismiss(event: Event): void {
    const dialog = this.#dialogs.openDialogs.at(-1);
    const container = this.#last('mat-dialog-container');
    if (!container || !dialog || dialog.disableClose || !this.#isDismissal(event, container)) return;
    const asksForOneValue = !container.querySelector('textarea') && container.querySelectorAll('input').length === 1;
    if (asksForOneValue || this.#entries.stateIn(container) !== 'unsent') return;
    event.stopImmediatePropagation();
    this.#discard(container, () => dialog.close());
  }

  #isDismissal({ target, key }: Event & { key?: string }, container: Element): boolean {
    if (key === undefined)
      return target instanceof Element && target.matches(BACKDROP) && !!target.nextElementSibling?.contains(container);
    // An open list takes the key for itself.
    const focused = this.#page.activeElement;
    return key === 'Escape' && container.contains(focused) && focused?.ariaExpanded !== 'true';
  }

  #discard(place: Element | undefined, leave: () => void): void {
    const entries = place ? this.#entries.stateIn(place) : 'none';
    if (entries !== 'none' && this.#state.IsBusy) return this.#askForPatience();
    if (entries !== 'unsent') return leave();
    this.#dialogProvider
      .showYesNo('Discard your changes?', 'What you have entered has not been saved.', 'Keep editing', 'Discard')
      .subscribe((staysHere) => {
        if (staysHere !== false) return;
        this.#entries.forget(place);
        leave();
      });
  }

  #askForPatience(): void {
    this.#toasts.toast('Please wait until this is finished.');
  }

  #sayHowToLeave(): void {
    this.#toasts.toast('To leave the counter, use "Switch user" or "Log out".');
  }

  #last(selector: string): HTMLElement | undefined {
    return [...this.#page.querySelectorAll<HTMLElement>(selector)].at(-1);
  }
}
