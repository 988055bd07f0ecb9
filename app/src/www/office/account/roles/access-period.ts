/*
 * Offers a menu for how far back a permission reaches, either as a number of days or from a start
 * date. The two exclude each other: choosing days empties the date, and choosing a date sets the
 * days to 0. A choice is written into the permission that was passed in, for its owner to save,
 * and into a signal of this component, from which the button text is made.
 */
import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { resultOf } from '@core/dialogs/dialog-result';
import { dayjs, type Dayjs } from '@core/utilities/dates';
import { fromUtcDayAnchor, storedDay } from '@core/utilities/stored-days';
import { Utilities } from '@core/utilities/utilities';
import type { BooleanPermission } from '@model/access/permissions';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import { KIT } from '@shared/kit';
import { DatePipe } from '@shared/pipes/date-pipe';
import { firstValueFrom } from 'rxjs';
import { StartDateDialog } from './start-date-dialog';

/**
 * This code is stored as the number of days. The next two only mark menu choices that ask for
 * more, and are never stored; being negative, they cannot be mistaken for a day count.
 */
const UNLIMITED = -1;
const CUSTOM_DAYS = -100;
const FROM_DATE = -200;

const CHOICES = [
  { label: '1 day', code: 1 },
  { label: '7 days', code: 7 },
  { label: '30 days', code: 30 },
  { label: 'Unlimited', code: UNLIMITED },
  { label: 'Custom number of days', code: CUSTOM_DAYS },
  { label: 'Start from date', code: FROM_DATE },
];

/** How far back a role may look on a page. It changes the permission in place. */
@Component({
  selector: 'access-period',
  imports: [KIT],
  template: `
    <button matButton [attr.aria-label]="page() + ': ' + text()" [matMenuTriggerFor]="periods">
      {{ text() }}<mat-icon iconPositionEnd>arrow_drop_down</mat-icon>
    </button>
    <mat-menu #periods>
      @for (choice of choices; track choice.code) {
        <button mat-menu-item (click)="accessDaysChanged(choice.code)">{{ choice.label }}</button>
      }
    </mat-menu>
  `,
  styles: ':host { margin-inline-start: auto; }',
})
export class AccessPeriod {
  readonly permission = input.required<BooleanPermission>();
  readonly page = input('');

  readonly #dates = inject(DatePipe);
  readonly #dialogs = inject(DialogProvider);
  readonly #entryForm = inject(EntryFormDialogProvider);
  /**
   * Starts from the permission and starts over when another one is passed in, yet can be set here
   * after a choice.
   */
  readonly #period = linkedSignal<Pick<BooleanPermission, 'days' | 'date'>>(() => this.permission());

  protected readonly choices = CHOICES;
  protected readonly text = computed(() => {
    // A date goes before days, and missing days count as unlimited. So 1 gives "1 day access", 7
    // gives "7 days access", and -1 or 0 without a date gives "Unlimited access".
    const { days = UNLIMITED, date } = this.#period();
    if (date) return `Access from ${this.#dates.transform(fromUtcDayAnchor(date), 'short')}`;
    return days > 0 ? `${days} day${days > 1 ? 's' : ''} access` : 'Unlimited access';
  });

  protected async accessDaysChanged(code: number): Promise<void> {
    const permission = this.permission();
    const period =
      code === FROM_DATE
        ? await this.#askForDate()
        : { days: code === CUSTOM_DAYS ? await this.#askForDays() : code, date: '' as const };
    // Only the date dialog can end without a period, and then the permission stays as it was.
    if (!period) return;
    // Both steps are needed: the first changes the owner's object, which no signal notices, and
    // the second renews the button text.
    Object.assign(permission, period);
    this.#period.set(period);
  }

  async #askForDate() {
    const dialog = this.#dialogs.openNarrowVarHeight<StartDateDialog, Dayjs>(StartDateDialog);
    const { date } = this.permission();
    // Opens on the date already set, or else on today.
    const day = await firstValueFrom(resultOf(dialog, { day: date ? fromUtcDayAnchor(date) : dayjs() }));
    return day && { days: 0, date: storedDay(day) };
  }

  async #askForDays(): Promise<number> {
    // The field starts with the present number of days. Unlimited is -1 and is shown as 0 by way
    // of Math.max.
    const days = await firstValueFrom(
      this.#entryForm.showDialog(
        'Access days',
        'Number of days to access',
        'number',
        Utilities.numbersOnlyRegX,
        'Enter number of days to continue',
        String(Math.max(this.permission().days ?? 0, 0)),
        'Set',
      ),
    );
    // An answer of "14" gives 14, while 0 turns into unlimited.
    return Number(days) || UNLIMITED;
  }
}
