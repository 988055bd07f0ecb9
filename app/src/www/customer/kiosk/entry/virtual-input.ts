import {
  afterRenderEffect,
  Component,
  computed,
  DestroyRef,
  DOCUMENT,
  ElementRef,
  inject,
  input,
  type OnInit,
  output,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { EntryField } from '@model/kiosk/entry-field';
import { fromEvent } from 'rxjs';
import { problemOf } from './entry-boxes';
import { BACKSPACE, masked } from './keys';
import { VirtualKeyboard } from './virtual-keyboard';

/** A box that is typed into with the on-screen keyboard. It is no input element, so no device raises its own. */
@Component({
  selector: 'virtual-input',
  imports: [VirtualKeyboard],
  templateUrl: './virtual-input.html',
  styleUrl: './virtual-input.scss',
})
export class VirtualInput implements OnInit {
  readonly entryField = input.required<EntryField>();
  /** Between the keyboard and the bottom of the screen, in pixels. */
  readonly bottomMargin = input(70);
  readonly maskInput = input(true);
  readonly textChange = output<string>();
  readonly focused = output();
  readonly blured = output();

  readonly #destroyRef = inject(DestroyRef);
  readonly #document = inject(DOCUMENT);
  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  #touched = false;

  protected readonly shownText = computed(() => {
    const { text = '', focused } = this.entryField();
    return (focused || !this.maskInput() ? text : masked(text)).replaceAll(' ', '\u00a0');
  });

  constructor() {
    afterRenderEffect({ read: () => this.entryField().focused && this.#host.scrollIntoView({ block: 'nearest' }) });
  }

  /** Not earlier: a tap may come while the screen opens, before the box has its field. */
  ngOnInit(): void {
    // Captured, so that a button which gives a box the focus has the last word.
    fromEvent(this.#document, 'click', { capture: true })
      .pipe(takeUntilDestroyed(this.#destroyRef))
      .subscribe((tap) => this.#followTap(tap));
  }

  protected keyClicked(character: string): void {
    const field = this.entryField();
    const before = field.text ?? '';
    this.#touched = true;
    field.text = character === BACKSPACE ? before.slice(0, -1) : before + character;
    this.#validate();
    this.textChange.emit(field.text);
  }

  #followTap(tap: Event): void {
    const isInside = tap.composedPath().includes(this.#host);
    this.entryField().focused = isInside;
    if (isInside) return this.focused.emit();
    this.blured.emit();
    this.#validate();
  }

  #validate(): void {
    if (this.#touched) this.entryField().error = problemOf(this.entryField());
  }
}
