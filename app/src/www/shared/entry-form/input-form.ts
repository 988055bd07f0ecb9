/*
 * Edits one text, checks it against a pattern and offers matching suggestions. The text lives in
 * one two-way signal, from which validity and, after a short rest, the suggestions are derived.
 * Both the button and the Enter key end in the same confirmation, which refuses an invalid text,
 * then emits it and closes the dialog if there is one.
 */
import { Component, computed, type ElementRef, inject, input, model, output, viewChild } from '@angular/core';
import { takeUntilDestroyed, toObservable, toSignal } from '@angular/core/rxjs-interop';
import { type NgForm } from '@angular/forms';
import { MatAutocomplete, MatAutocompleteTrigger } from '@angular/material/autocomplete';
import { MatDialogRef } from '@angular/material/dialog';
import { debounceTime, timer } from 'rxjs';
import { focusCue } from '../directives/focus-cue';
import { KIT } from '../kit';

const FOCUS_DELAY_MS = 100;
const SUGGESTION_DELAY_MS = 100;

/** A form for one required value, in a dialog (which it closes with the value) or in a page. */
@Component({
  selector: 'input-form',
  imports: [KIT, MatAutocomplete, MatAutocompleteTrigger],
  templateUrl: './input-form.html',
  host: { '[attr.title]': 'null' },
})
export class InputForm {
  readonly title = input('');
  readonly placeholder = input('');
  /** An explanation above the field, as HTML. */
  readonly content = input('');
  /**
   * Holds the starting text as well as what is typed since.
   */
  readonly inputText = model('');
  readonly type = input('text');
  readonly pattern = input('');
  readonly errorMessage = input('');
  readonly selectionList = input<readonly string[]>([]);
  readonly endButtonIcon = input('check');
  /** The buttons show icons only; these are their names for assistive technology. */
  readonly okButtonText = input('OK');
  readonly cancelButtonText = input('Cancel');
  readonly okClick = output<string>();
  readonly cancelClick = output();

  protected readonly isPassword = computed(() => this.type() === 'password');
  /**
   * The group makes the anchors apply to every alternative: `0\d{3}|999` becomes
   * `^(?:0\d{3}|999)$`, which refuses "04123".
   */
  protected readonly wholePattern = computed(() => new RegExp(`^(?:${this.pattern() || '.*'})$`));
  /**
   * Spaces alone count as a password but not as any other value. The text is tested, and later
   * handed over, with its outer spaces.
   */
  protected readonly isValid = computed(() => {
    const text = this.inputText();
    return !!(this.isPassword() ? text : text.trim()) && this.wholePattern().test(text);
  });
  /**
   * Undefined until the text has first rested for the delay; the suggestions then treat it as
   * empty and list every entry.
   */
  readonly #restedText = toSignal(toObservable(this.inputText).pipe(debounceTime(SUGGESTION_DELAY_MS)));
  protected readonly suggestions = computed(() => {
    const text = this.#restedText()?.toLowerCase() ?? '';
    return this.selectionList().filter((entry) => entry.toLowerCase().includes(text));
  });

  private readonly field = viewChild<ElementRef<HTMLInputElement>>('field');
  /**
   * Null when the form stands in a page, where only the outputs report the result.
   */
  readonly #dialog = inject<MatDialogRef<InputForm, string>>(MatDialogRef, { optional: true });

  constructor() {
    focusCue(timer(FOCUS_DELAY_MS))
      .pipe(takeUntilDestroyed())
      .subscribe(() => {
        this.field()?.nativeElement.focus();
        this.field()?.nativeElement.select();
      });
  }

  protected confirm(): void {
    if (!this.isValid()) return;
    this.okClick.emit(this.inputText());
    this.#dialog?.close(this.inputText());
  }

  /** Not left to the browser: a scanner's Enter arrives before the end button has been enabled. */
  protected confirmByKey(event: Event, form: NgForm): void {
    // The autocomplete prevents the default action of an Enter that picks an option, so that key
    // press must not also confirm the form.
    const choseSuggestion = event.defaultPrevented;
    if (choseSuggestion) return;
    event.preventDefault();
    // Makes the error visible even if the field was never left, as the confirmation below does
    // nothing for an invalid text.
    form.control.markAllAsTouched();
    this.confirm();
  }

  protected cancel(): void {
    this.cancelClick.emit();
    this.#dialog?.close();
  }
}
