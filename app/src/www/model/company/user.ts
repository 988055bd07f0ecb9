/*
 * Models a user along with the week they work and the wages they have earned.
 * `updateScheduleRanges` turns stored ranges into one entry for each week day; the working minutes
 * and the timetable are both worked out from those entries, so it has to run before either has
 * anything to show. Wages gather in `Payments` until the user is rebuilt from a source, which
 * empties them. Tag values go through a wrapper that lets each name be replaced once in a call.
 */
import { dayjs } from '@core/utilities/dates';
import { EmptyGuid } from '@core/utilities/guid';
import { Utilities } from '@core/utilities/utilities';
import type { WeekDay } from '@core/utilities/weeks';
import type { Dayjs } from 'dayjs';
import { Entity, filled } from '../entity';
import { parseRecord } from '../json-twins';
import { type TimeTableDay, timeTableHtml, timeTableText } from '../staff/time-table';
import { type UserScheduleRange, workingMinutes } from '../staff/user-schedule-range';
import { type FillOptions, fillTags, KEEP_TAG, type TagLayout, type Tags } from '../tags/fill-tags';
import type { PayStructureRule } from './employee-pay-structure';

/** Time paid at one rate; normal time has no rule. */
export interface WageRow {
  Minutes: number;
  Amount: number;
  /**
   * In a row that gathers several payments, this is the rule of the first one.
   */
  PaymentRule?: PayStructureRule | null;
}

export class UserPreference extends Entity {
  showLiveChatAtStartup = true;
  showVideosAtStartup = true;
}

/** A person who signs in to the company. */
export class User extends Entity {
  override Controller = 'Jwt';
  declare UserId: string;
  declare DisplayName: string;
  CompanyId?: string;
  UserName?: string;
  /** Sent only when the user is created. */
  Password?: string;
  FirstName?: string;
  LastName?: string;
  Email?: string;
  Phone?: string;
  EmployeeRef?: string;
  JobTitle?: string;
  UserType?: number;
  IsActive = true;
  /** Per cent of a full worker's output. */
  ProductionCapacity = 100;
  HourlyRate?: number;
  ProcessesCommissionRate?: number;
  TransactionsCommissionRate?: number;
  /** The id of a pay structure of the company, or `EmptyGuid`. */
  PayStructure?: string;
  PreferencesJson?: string;
  /**
   * Runs while the user is being constructed, so `services` must be set by then.
   */
  Preferences = this.services.modelFactory.createUserPreference();

  DaySchedules: UserScheduleRange[] = [];
  totalWorkingMins?: number;
  Payments: WageRow[] = [];
  IsSelected?: boolean;

  /** Unlike other models' tags, each is replaced at its first occurrence only. */
  replaceTags(template: string | null | undefined, date: Dayjs = dayjs(), options: FillOptions = {}): string {
    const tags: Tags = {
      ConfirmationLink: () => `${Utilities.getHost()}/users/confirmation/${this.UserId}`,
      DisplayName: this.DisplayName,
      FirstName: this.FirstName,
      LastName: this.LastName,
      Phone: this.Phone,
      Email: this.Email,
      EmployeeRef: this.EmployeeRef,
      JobTitle: this.JobTitle,
      // The week is worked out only when the tag is asked for, and the layout at that place
      // decides between HTML and plain text.
      TimeTable: ({ isHtml }) => (isHtml ? timeTableHtml : timeTableText)(this.#week(date)),
    };
    // Wrapped anew on each call, because the wrapper remembers which tags it has already given
    // out.
    return fillTags(template, firstOccurrenceOnly(tags), options);
  }

  getTimeTableText(date: Dayjs): string {
    return timeTableText(this.#week(date));
  }

  getTimeTableHtml(date: Dayjs): string {
    return timeTableHtml(this.#week(date)).html;
  }

  /**
   * Adds to the row with the same type of rule, or starts one. A null and a missing rule both
   * compare as undefined, so normal time also gathers in a single row. A later payment with
   * another rate but the same type joins the existing row, whose `PaymentRule` does not change.
   */
  addPayment(minutes: number, amount: number, rule?: PayStructureRule | null): void {
    const row = this.Payments.find(({ PaymentRule }) => PaymentRule?.RuleType === rule?.RuleType);
    if (row) {
      row.Minutes += minutes;
      row.Amount += amount;
    } else {
      this.Payments.push({ Minutes: minutes, Amount: amount, PaymentRule: rule });
    }
  }

  /**
   * Every week day gets an entry, in the order given; one without a range of this user has
   * `IsWorking` false. If two ranges of the user fall on the same day, the first one counts. The
   * day's names and number are assigned last, so they win over what the range holds.
   */
  updateScheduleRanges(weekDays: readonly WeekDay[], ranges: readonly Partial<UserScheduleRange>[]): void {
    this.DaySchedules = weekDays.map((day) => {
      const range = ranges.find(({ UserId, DayOfWeek }) => UserId === this.UserId && DayOfWeek === day.NumberValue);
      return Object.assign(filled(this.services.modelFactory.createUserScheduleRange(), range), {
        DayName: day.Name,
        DayShortName: day.Key,
        DayOfWeek: day.NumberValue,
        IsWorking: !!range,
      });
    });
    this.updateWorkingMins();
  }

  /**
   * The total is stored and not worked out on reading, so changing the shifts in `DaySchedules`
   * directly calls for running this again.
   */
  updateWorkingMins(): void {
    this.totalWorkingMins = workingMinutes(this.DaySchedules);
  }

  /**
   * Leaves names alone once either is set. The first word becomes the first name and the rest the
   * last name: "Ann de la Cruz" gives "Ann" and "de la Cruz", while "Ann" alone leaves `LastName`
   * unset.
   */
  createNameFieldsFromDisplayName(): void {
    if (!this.DisplayName || this.FirstName || this.LastName) return;
    const [first, ...rest] = this.DisplayName.trim().split(' ');
    this.FirstName = first;
    if (rest.length > 0) this.LastName = rest.join(' ');
  }

  protected override rebuild(source: Partial<User>): void {
    this.copyFrom(source);
    // A missing, null or empty id becomes `EmptyGuid`, so code that compares ids has one value for
    // "no structure".
    if (!source.PayStructure) this.PayStructure = EmptyGuid;
    // Comes after the copy, so wage rows that the source may hold are not carried over.
    this.Payments = [];
    this.Preferences = filled(this.services.modelFactory.createUserPreference(), parseRecord(source.PreferencesJson));
  }

  /** The seven days of the week that holds the date; none for a user without schedules. */
  #week(date: Dayjs): TimeTableDay[] {
    if (this.DaySchedules.length === 0) return [];
    const { utilitiesProvider, stateProvider } = this.services;
    const start = utilitiesProvider.getWeekStart(date);

    // The index doubles as the offset from the start of the week, so the week days must be listed
    // from the same first day that `getWeekStart` uses.
    return utilitiesProvider.getWeekDays().map((day, index) => {
      const schedule = this.DaySchedules.find(
        ({ UserId, DayOfWeek }) => UserId === this.UserId && DayOfWeek === day.NumberValue,
      );
      // A store that the signed-in company does not list leaves the day without a store name; its
      // shifts are still shown.
      const store = schedule && stateProvider.Company?.Stores.find(({ StoreId }) => StoreId === schedule.StoreId);
      return { date: start.add(index, 'day'), shifts: schedule?.ShiftsList, storeName: store?.Name };
    });
  }
}

/**
 * Turns each tag into a function that gives its value on the first call and `KEEP_TAG` on later
 * ones, so "{Phone} {Phone}" has only its first tag replaced. The set of used names is shared by
 * the wrapped tags and never cleared.
 */
function firstOccurrenceOnly(tags: Tags): Tags {
  const used = new Set<string>();
  const once = (name: string) => (layout: TagLayout) => {
    if (used.has(name)) return KEEP_TAG;
    used.add(name);
    const value = tags[name];
    return typeof value === 'function' ? value(layout) : value;
  };
  return Object.fromEntries(Object.keys(tags).map((name) => [name, once(name)]));
}
