/*
 * Edits one day's shifts in a dialog and closes with a plan for the opener to store. The signals
 * start from an earlier plan if there is one, otherwise from the loaded range. Saving validates
 * the shifts, looks for shifts in the coming weeks and, if there are some, asks how far the change
 * should reach. Deleting skips these steps and hands back a plan without shifts. Closing without a
 * plan tells the opener to change nothing.
 */
import { Component, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef, MatDialogState } from '@angular/material/dialog';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Dayjs } from '@core/utilities/dates';
import type { Shift, UserScheduleRange } from '@model/staff/user-schedule-range';
import { TimePickerPopup } from '@shared/dates/time-picker-popup/time-picker-popup';
import { KIT } from '@shared/kit';
import { firstValueFrom } from 'rxjs';
import { repeatsAfter, shiftAfter, shiftErrors, upcomingShifts } from './shifts';

export interface EditedDay {
  userScheduleRange: UserScheduleRange;
  selectedDate: Dayjs;
  userDisplayName: string;
  showStoreSelector: boolean;
  /** Whether a weekly plan would replace shifts of the coming weeks. */
  hasUpcoming(): Promise<boolean>;
  /** What was planned before, when it could not be stored. */
  plan?: ShiftPlan;
}

export interface ShiftPlan {
  weeklyRepeat: boolean;
  storeId?: string;
  /** The last day of the repetition. */
  specificDate: Dayjs | null;
  /** None asks for the day to be deleted. */
  shifts: Shift[];
}

/** The shifts of one user on one day, and how they repeat. It stores nothing itself. */
@Component({
  selector: 'editSchedul',
  imports: [KIT, MatDialogModule, TimePickerPopup],
  templateUrl: './edit-schedul.html',
  styleUrl: './edit-schedul.scss',
})
export class EditSchedul {
  protected readonly day = inject<EditedDay>(MAT_DIALOG_DATA);
  readonly #dialog = inject<MatDialogRef<EditSchedul, ShiftPlan>>(MatDialogRef);
  readonly #dialogs = inject(DialogProvider);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);
  readonly #range = this.day.userScheduleRange;
  readonly #repeats = repeatsAfter(this.#range, this.day.selectedDate);
  /**
   * Null when the range does not repeat or repeats without an end. It is kept to tell later
   * whether the user has changed the end.
   */
  readonly #initialSpecificDate = (this.#repeats && this.#range.EndDate) || null;

  protected readonly stores =
    this.day.showStoreSelector && this.#state.currentStoreUser?.Role.canScheduleAllStores
      ? (this.#state.userStoreList ?? [])
      : [];
  /**
   * The signal may hold the range's own array, so changes must build a new one, as the methods
   * below do. Editing in place would alter the loaded range, which `ScheduleService` still
   * compares with the plan. A day off starts with one proposed shift.
   */
  protected readonly shifts = signal(
    this.day.plan?.shifts ?? (this.#range.IsWorking ? this.#range.ShiftsList : [shiftAfter(undefined)]),
  );
  protected readonly storeId = signal(this.day.plan?.storeId ?? this.#range.StoreId);
  protected readonly weeklyRepeat = signal(this.day.plan?.weeklyRepeat ?? this.#repeats);
  /**
   * Null in an earlier plan means that there is no end date. With `??` it would be mistaken for a
   * missing value and replaced by the initial date.
   */
  protected readonly specificDate = signal(this.day.plan ? this.day.plan.specificDate : this.#initialSpecificDate);
  protected readonly errors = signal<string[]>([]);

  /**
   * For a Tuesday the 3rd this allows the 10th and the 17th, but neither the 3rd itself nor a
   * Wednesday.
   */
  protected readonly selectedDayFilter = (date: Dayjs): boolean =>
    date.day() === this.day.selectedDate.day() && date.isAfter(this.day.selectedDate, 'day');

  protected addNewShift(): void {
    this.shifts.update((shifts) => [...shifts, shiftAfter(shifts.at(-1))]);
  }

  protected changeShift(index: number, change: Partial<Shift>): void {
    this.shifts.update((shifts) => shifts.with(index, { ...shifts[index], ...change }));
    this.#validateShifts();
  }

  protected removeShift(index: number): void {
    this.shifts.update((shifts) => shifts.toSpliced(index, 1));
    this.#validateShifts();
  }

  protected endRepeatChange(isOngoing: boolean): void {
    this.#log.log(`End repeat changed to: ${Number(isOngoing)}`);
    // A week later is the first date that `selectedDayFilter` lets through.
    this.specificDate.set(isOngoing ? null : this.day.selectedDate.add(7, 'day'));
  }

  protected async saveClicked(): Promise<void> {
    if (!this.#validateShifts()) return;
    // Only a weekly plan can reach later weeks, so a single day is saved without the look-up.
    const reachesUpcoming = this.weeklyRepeat() && (await this.day.hasUpcoming());
    // The dialog may have been closed while the look-up was running. Then there is nothing left to
    // ask or to hand back.
    if (this.#dialog.getState() !== MatDialogState.OPEN) return;
    const weeklyRepeat = reachesUpcoming ? await this.#askAboutUpcoming() : this.weeklyRepeat();
    if (weeklyRepeat !== undefined) this.#close(weeklyRepeat, this.shifts());
  }

  /**
   * The shifts are not validated, as they are dropped anyway. Whether later weeks go too is asked
   * by `ScheduleService.deleteSchedule`.
   */
  protected deleteSchedule(): void {
    this.#close(this.weeklyRepeat(), []);
  }

  /** Whether the upcoming shifts change too; nothing when the user backs out. */
  async #askAboutUpcoming(): Promise<boolean | undefined> {
    const reach = upcomingShifts(this.day.userDisplayName, this.day.selectedDate, this.specificDate());
    const text = `You have edited a shift that repeats weekly. Updating upcoming shifts will overwrite ${reach}`;
    const ask = (...buttons: string[]) => firstValueFrom(this.#dialogs.showYesNo('Repeating shift', text, ...buttons));

    // Two Dayjs objects for the same day are not identical, so their timestamps are compared. Two
    // nulls both give undefined and count as unchanged.
    const repeatChanged = this.specificDate()?.valueOf() !== this.#initialSpecificDate?.valueOf();
    // A changed end concerns the whole series, so updating this shift only is not offered.
    // Cancelling gives undefined, which leaves the dialog open with the edits intact.
    if (repeatChanged) return (await ask('Update upcoming shifts', 'Cancel')) ? true : undefined;
    const thisShiftOnly = await ask('Update this shift only', 'Update upcoming shifts', 'Cancel');
    // The answer is turned round to become `weeklyRepeat`: "this shift only" is true and gives
    // false, "upcoming shifts" is false and gives true.
    return thisShiftOnly === undefined ? undefined : !thisShiftOnly;
  }

  #validateShifts(): boolean {
    this.errors.set(shiftErrors(this.shifts()));
    return this.errors().length === 0;
  }

  #close(weeklyRepeat: boolean, shifts: Shift[]): void {
    // An end date goes only with a repetition. If the user picks this shift only, a date still set
    // in the signal is sent as null.
    const specificDate = weeklyRepeat ? this.specificDate() : null;
    this.#dialog.close({ weeklyRepeat, storeId: this.storeId(), specificDate, shifts });
  }
}
