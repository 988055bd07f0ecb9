/*
 * Edits one extra field, found by its id among those of the company, and emits each new value as
 * text. The value follows the input but can be overwritten locally; the form control, the date and
 * the list of options are derived from it or from the field. Edits go through one setter, which
 * keeps the local value and the parent in step.
 */
import {
  afterNextRender,
  booleanAttribute,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  input,
  linkedSignal,
  output,
  viewChild,
} from '@angular/core';
import { FormControl, ReactiveFormsModule } from '@angular/forms';
import { StateProvider } from '@core/state/state-provider';
import type { Dayjs } from '@core/utilities/dates';
import { plainDate } from '@core/utilities/stored-days';
import { ExtraFieldType, isDateField } from '@model/company/extra-field';
import { parseList } from '@model/json-twins';
import { type Observable, timer } from 'rxjs';
import { focusCue } from '../directives/focus-cue';
import { onEach } from '../directives/on-each';
import { KIT } from '../kit';
import { StoreDateAdapter } from '../providers/store-date-adapter';
import { readExtraDate } from './extra-data-dates';

const FOCUS_DELAY_MS = 300;
/** These would not survive the tolerant JSON reading of stored extra data. */
const REFUSED_CHARACTERS = /['":]/;

/** Edits the value text of one of the company's extra fields. */
@Component({
  selector: 'extra-data',
  imports: [KIT, ReactiveFormsModule],
  templateUrl: './extra-data.html',
  styleUrl: './extra-data.scss',
})
export class ExtraData {
  /** The `ExtraFieldId`. */
  readonly key = input.required<string>();
  readonly efValue = input<unknown>();
  /** Each emission shows the error of a missing required value. */
  readonly validate = input<Observable<unknown>>();
  readonly focus = input(false, { transform: booleanAttribute });
  readonly efValueChange = output<string>();

  readonly #state = inject(StateProvider);
  readonly #adapter = inject(StoreDateAdapter);
  protected readonly Type = ExtraFieldType;
  protected readonly control = new FormControl('', { nonNullable: true });
  /**
   * Undefined while there is no company or it has no field with this id.
   */
  protected readonly field = computed(() =>
    this.#state.Company?.ExtraFields.find(({ ExtraFieldId }) => ExtraFieldId === this.key()),
  );
  /**
   * Takes an edit at once, and starts over from the input when that changes. Null and undefined
   * become an empty text, and a number its digits.
   */
  protected readonly value = linkedSignal(() => String((this.efValue() as string | number | null | undefined) ?? ''));
  protected readonly options = computed(() => parseList<string>(this.field()?.DefaultValue));
  /**
   * Null when the text cannot be read as a date, so the stored text itself has to be kept in
   * `value`.
   */
  protected readonly date = computed(() => readExtraDate(this.#adapter, this.value()));
  private readonly entry = viewChild<unknown, ElementRef<HTMLElement>>('entry', { read: ElementRef });

  constructor() {
    onEach(this.validate, () => this.control.markAsTouched());
    // Carries the value into the control, and skips the write when the two already agree.
    effect(() => {
      if (this.control.value !== this.value()) this.control.setValue(this.value());
    });
    effect((onCleanup) => {
      if (!this.focus()) return;
      const cue = focusCue(timer(FOCUS_DELAY_MS)).subscribe(() => this.entry()?.nativeElement.focus());
      // Cancels a pending focus when the input is switched off or the component is destroyed
      // within the delay.
      onCleanup(() => cue.unsubscribe());
    });
    // Runs once. A date field reports its starting value without waiting for an edit, and in the
    // form it was stored; other types stay silent until they are changed.
    afterNextRender(() => {
      const field = this.field();
      if (field && isDateField(field)) this.setValue(this.value());
    });
  }

  protected setValue(value: string): void {
    this.value.set(value);
    this.efValueChange.emit(value);
  }

  /**
   * 1 February 2024 is emitted as "2024-02-01", whatever the culture; the time is kept only for a
   * field with date and time.
   */
  protected setDate(date: Dayjs, type: ExtraFieldType): void {
    this.setValue(plainDate(date, { withTime: type === ExtraFieldType.DateTime }));
  }

  /**
   * One refused character rejects the whole text of the event; null passes.
   */
  protected guard(event: Event, text: string | null | undefined): void {
    if (REFUSED_CHARACTERS.test(text ?? '')) event.preventDefault();
  }
}
