/*
 * Draws the keys that suit an entry type and sends each press to its parent as a character. Type
 * and store settings determine the rows and the zoom, while one shift signal determines the case.
 * As long as it exists, the keyboard also publishes the room it takes as a CSS variable on the
 * root element.
 */
import {
  afterNextRender,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  input,
  type OnInit,
  output,
  signal,
} from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { EntryFieldType } from '@model/kiosk/entry-rules';
import { KIT } from '@shared/kit';
import { BACKSPACE, hasLetters, KEY, keyRows } from './keys';

/** From the top of the keys to the bottom of the screen, for whatever has to stay above them. */
const ROOM = '--keyboard-room';

@Component({
  selector: 'virtual-keyboard',
  imports: [KIT],
  templateUrl: './virtual-keyboard.html',
  styleUrl: './virtual-keyboard.scss',
  host: { role: 'group', 'aria-label': 'Keyboard', '[class.letters]': 'hasLetters()', '[style.--zoom]': 'zoom()' },
})
export class VirtualKeyboard implements OnInit {
  readonly capitalizeFirst = input(false);
  readonly type = input<EntryFieldType>('text');
  readonly charSelected = output<string>();

  readonly #state = inject(StateProvider);
  readonly #settings = computed(() => this.#state.Store?.KioskSettings);

  protected readonly KEY = KEY;
  protected readonly isShifted = signal(false);
  protected readonly hasLetters = computed(() => hasLetters(this.type()));
  protected readonly rows = computed(() => keyRows(this.type(), this.#settings()?.keyboard ?? ''));
  /**
   * An 'email' box reads the first setting and an 'integer' box the second. A missing setting
   * gives 1, but a 0 would be kept.
   */
  protected readonly zoom = computed(
    () => this.#settings()?.[this.hasLetters() ? 'alphaNumbericKeyboardZoom' : 'numbericKeyboardZoom'] ?? 1,
  );

  constructor() {
    const keys = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const { style } = keys.ownerDocument.documentElement;
    // Keys 300 pixels high with a computed bottom of 70px give calc(300px + 70px).
    const claimRoom = () => style.setProperty(ROOM, `calc(${keys.offsetHeight}px + ${getComputedStyle(keys).bottom})`);
    const resizes = new ResizeObserver(claimRoom);
    afterNextRender(() => {
      claimRoom();
      resizes.observe(keys);
    });
    // The variable sits on the root element and would outlive the keyboard, still claiming room
    // for keys that are gone.
    inject(DestroyRef).onDestroy(() => {
      resizes.disconnect();
      style.removeProperty(ROOM);
    });
  }

  ngOnInit(): void {
    // Inputs have no bound values in the constructor yet. This copies the start value once; later
    // changes of the input do not move the shift.
    this.isShifted.set(this.capitalizeFirst());
  }

  protected characterOf(key: string): string {
    return this.isShifted() ? key.toUpperCase() : key.toLowerCase();
  }

  /** The shift holds for one character, and a space does not use it up. */
  protected press(key: string): void {
    // Returns before the reset at the end, which would undo the toggle at once.
    if (key === KEY.shift) return this.isShifted.update((isOn) => !isOn);
    if (key === KEY.space) return this.charSelected.emit(' ');
    this.charSelected.emit(key === KEY.backspace ? BACKSPACE : this.characterOf(key));
    this.isShifted.set(false);
  }
}
