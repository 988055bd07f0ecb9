/*
 * Lets the user pick a time of day and hands it back as a `Dayjs`. `askForTime` opens the
 * component as a dialog and copies the question into its inputs. A grid hour then leads to the
 * five-minute steps, or straight to the end with `hourOnly`. Both ways finish in `setTime`, which
 * closes the dialog with the time that `askForTime` emits.
 */
import { Component, computed, inject, input, model, output, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatDialogRef } from '@angular/material/dialog';
import { MatIcon } from '@angular/material/icon';
import { MatInputModule } from '@angular/material/input';
import type { DialogProvider } from '@core/dialogs/dialog-provider';
import { dayjs, type Dayjs } from '@core/utilities/dates';
import { NumberField } from '@shared/directives/number-field';
import { filter, type Observable } from 'rxjs';
import { BackToolbar } from '../../back-toolbar/back-toolbar';
import { Integer } from '../../directives/integer';

const NOON = 12;
/**
 * Serves twice: as the hours 0 to 11 of each half, and times five as the minutes 0 to 55.
 */
const twelve = Array.from({ length: 12 }, (_, index) => index);

/** The time dialog: an hour from the AM or PM grid, then one of its five-minute steps; or both typed. */
@Component({
  selector: 'm-time-picker',
  imports: [BackToolbar, FormsModule, Integer, MatButton, MatIcon, MatInputModule, NumberField],
  templateUrl: './m-time-picker.html',
  styleUrl: './m-time-picker.scss',
})
export class MTimePicker {
  readonly time = input(dayjs());
  readonly title = input('');
  readonly hourOnly = input(false);
  /** The earliest AM hour and the latest PM hour on offer, on the 24-hour clock. */
  readonly start = input(0);
  /**
   * The last PM hour is 23, so 24 disables none.
   */
  readonly end = input(24);
  readonly selectedHour = model(0);
  readonly selectedMinute = model(0);
  readonly timeChange = output<Dayjs>();

  protected readonly dialog = inject<MatDialogRef<MTimePicker, Dayjs>>(MatDialogRef, { optional: true });
  /**
   * The start limits only the AM half and the end only the PM half. From 9 to 17, the hours 0 to 8
   * and 18 to 23 are disabled. Hour 0 of either half is labelled 12.
   */
  protected readonly halves = computed(() => [
    { name: 'AM', hours: twelve.map((hour) => ({ hour, label: hour || NOON, disabled: hour < this.start() })) },
    {
      name: 'PM',
      hours: twelve.map((hour) => ({ hour: hour + NOON, label: hour || NOON, disabled: hour + NOON > this.end() })),
    },
  ]);
  /**
   * Undefined until an hour is clicked in the grid, and so are the minute steps that depend on it.
   */
  readonly #gridHour = signal<number | undefined>(undefined);
  protected readonly hourMinutes = computed(() => {
    const hour = this.#gridHour();
    if (hour === undefined) return undefined;
    // Hour 15 and minute 5 give 3:05; hours 0 and 12 leave no remainder and show as 12.
    const label = (minute: number) => `${hour % NOON || NOON}:${String(minute).padStart(2, '0')}`;
    const steps = twelve.map((step) => ({ minute: step * 5, label: label(step * 5) }));
    return { name: hour < NOON ? 'AM' : 'PM', hour, steps };
  });

  protected hourSelected(hour: number): void {
    this.selectedHour.set(hour);
    if (this.hourOnly()) this.setTime(hour, 0);
    else this.#gridHour.set(hour);
  }

  protected setTime(hour: number, minute: number): void {
    // Changes only hour and minute, so the result keeps the date of the `time` input.
    const time = this.time().hour(hour).minute(minute);
    this.timeChange.emit(time);
    // Without a dialog around the component, `timeChange` alone reports the choice.
    this.dialog?.close(time);
  }
}

/**
 * Its property names must match the inputs of `MTimePicker`, because `askForTime` sets them by
 * name.
 */
export interface TimeQuestion {
  title?: string;
  time: Dayjs;
  hourOnly?: boolean;
  start?: number | null;
  end?: number | null;
}

/** Emits the chosen time; nothing when the dialog is dismissed. */
export function askForTime(dialogs: DialogProvider, question: TimeQuestion): Observable<Dayjs> {
  const dialog = dialogs.openFullScreenNarrowVarHeight<MTimePicker, Dayjs>(MTimePicker);
  const { time, hourOnly } = question;
  const inputs = { ...question, selectedHour: time.hour(), selectedMinute: hourOnly ? 0 : time.minute() };
  // Null and undefined are skipped, which keeps the input's default. A zero start, hour or minute
  // is skipped as well, but there the default is 0 anyway.
  for (const [name, value] of Object.entries(inputs)) if (value) dialog.componentRef?.setInput(name, value);
  return dialog.afterClosed().pipe(filter((chosen) => !!chosen));
}
