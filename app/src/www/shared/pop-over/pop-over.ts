/*
 * Shows a card next to a trigger element, with `popupState` recording whether it is wanted open.
 * The trigger's listeners, the card's handlers and the public `close` end in `#setState`, which
 * writes that model unless the pop-over is disabled, and `isOpen` follows from it. Opening waits
 * on a timer whose handle, `#pendingOpen`, is shared, so closing or a further request to open
 * clears it first.
 */
import { CdkTrapFocus } from '@angular/cdk/a11y';
import { CdkConnectedOverlay, CdkOverlayOrigin, type ConnectedPosition } from '@angular/cdk/overlay';
import {
  booleanAttribute,
  Component,
  computed,
  effect,
  ElementRef,
  input,
  linkedSignal,
  model,
  output,
  viewChild,
} from '@angular/core';
import { KIT } from '../kit';

const OPEN_DELAY_MS = 200;

/** A small card beside a trigger element, opened by resting the pointer on it or by a click. */
@Component({
  selector: 'pop-over',
  imports: [CdkConnectedOverlay, CdkTrapFocus, KIT],
  templateUrl: './pop-over.html',
  styleUrl: './pop-over.scss',
  host: { '[attr.title]': 'null' },
})
export class PopOver {
  readonly popupTrigger = input.required<CdkOverlayOrigin | HTMLElement>();
  readonly triggerByClick = input(false, { transform: booleanAttribute });
  readonly closeOnClickOutside = input(true);
  readonly offsetX = input(0);
  readonly offsetY = input(0);
  readonly positioningPairs = input<ConnectedPosition[]>([]);
  readonly popupState = model(false);
  readonly popOverEnabled = input(true);
  readonly title = input('');
  readonly icon = input('');
  readonly iconTooltip = input('');
  readonly okText = input('');
  readonly cancelText = input('');
  readonly okClicked = output<boolean>();

  /** Follows `popupState`, except that a disabled card stays as it is. */
  protected readonly isOpen = linkedSignal<{ wanted: boolean; enabled: boolean }, boolean>({
    source: () => ({ wanted: this.popupState(), enabled: this.popOverEnabled() }),
    // On the first computation there is no previous value, so a card that starts disabled starts
    // closed, even if `popupState` is already true.
    computation: ({ wanted, enabled }, previous) => (enabled ? wanted : (previous?.value ?? false)),
  });
  protected readonly trigger = computed(() => {
    const trigger = this.popupTrigger();
    return trigger instanceof CdkOverlayOrigin ? (trigger.elementRef.nativeElement as HTMLElement) : trigger;
  });

  /** What a click opens over the page is the keyboard's next stop. The live chat stands beside the page instead. */
  protected readonly takesFocus = computed(() => this.triggerByClick() && this.closeOnClickOutside());
  private readonly card = viewChild<ElementRef<HTMLElement>>('card');
  #pendingOpen?: ReturnType<typeof setTimeout>;

  constructor() {
    // The card is undefined until it is drawn. Reading it as a signal runs this again at that
    // moment, so focus moves on each opening.
    effect(() => {
      if (this.takesFocus()) this.card()?.nativeElement.focus({ preventScroll: true });
    });
    // `#listenToTrigger` reads the trigger and the way of opening, so a change of either runs this
    // again. The cleanup comes first, and also on destruction: aborting removes the old listeners
    // together, and clearing the timer keeps a former trigger from still opening the card.
    effect((onCleanup) => {
      const listening = new AbortController();
      this.#listenToTrigger(listening.signal);
      onCleanup(() => {
        listening.abort();
        clearTimeout(this.#pendingOpen);
      });
    });
  }

  close(): void {
    // Without this, a card closed within the 200 ms delay would open after all.
    clearTimeout(this.#pendingOpen);
    this.#setState(false);
  }

  /** Closes it from within, where the keyboard's place would be lost with the card. */
  protected dismiss(): void {
    this.close();
    if (!this.takesFocus()) return;
    const trigger = this.trigger();
    // The trigger may be a wrapper that cannot take focus itself, so a button inside it is
    // preferred.
    (trigger.querySelector('button') ?? trigger).focus();
  }

  protected confirm(): void {
    // Focus returns to the trigger before the event goes out, so a handler that moves focus
    // elsewhere has the last word.
    this.dismiss();
    this.okClicked.emit(true);
  }

  protected leaveCard(): void {
    if (!this.triggerByClick()) this.close();
  }

  protected clickOutside({ target }: MouseEvent): void {
    if (this.closeOnClickOutside() && !this.#isInOverlayAbove(target)) this.close();
  }

  #listenToTrigger(signal: AbortSignal): void {
    const trigger = this.trigger();
    if (this.triggerByClick()) {
      trigger.addEventListener('click', () => this.#clickTrigger(), { signal });
    } else {
      trigger.addEventListener('mouseenter', () => this.#openSoon(), { signal });
      trigger.addEventListener('mouseleave', (event) => this.#leaveTrigger(event), { signal });
    }
  }

  #clickTrigger(): void {
    if (this.closeOnClickOutside()) this.close();
    this.#openSoon();
  }

  #leaveTrigger({ relatedTarget }: MouseEvent): void {
    // `relatedTarget` is the element the pointer moves to. It is null when the pointer leaves the
    // window, which counts as not entering the card.
    const entersCard = relatedTarget instanceof Node && this.card()?.nativeElement.contains(relatedTarget);
    if (!entersCard) this.close();
  }

  /** A menu or a drop-down opened from the card is drawn elsewhere, but is part of it. */
  #isInOverlayAbove(target: EventTarget | null): boolean {
    const overlay = target instanceof Element && target.closest('.cdk-overlay-pane, .cdk-overlay-transparent-backdrop');
    // An overlay that holds the trigger lies below the card, such as a dialog with the trigger in
    // it, so a click there still counts as outside.
    return !!overlay && !overlay.contains(this.trigger());
  }

  #openSoon(): void {
    clearTimeout(this.#pendingOpen);
    this.#pendingOpen = setTimeout(() => this.#setState(true), OPEN_DELAY_MS);
  }

  #setState(open: boolean): void {
    if (this.popOverEnabled()) this.popupState.set(open);
  }
}
