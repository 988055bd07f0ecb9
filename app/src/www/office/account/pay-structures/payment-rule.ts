/*
 * Edits a single pay rule inside a larger form. The template gets a day for a rule with a date,
 * and a field name with its wording for the overtime types. A picked day is written straight into
 * the rule passed in, so the parent needs no event to receive it.
 */
import { Component, computed, input } from '@angular/core';
import type { Dayjs } from '@core/utilities/dates';
import { newGuid } from '@core/utilities/guid';
import { fromUtcDayAnchor, storedDay } from '@core/utilities/stored-days';
import type { PayStructureRule } from '@model/company/employee-pay-structure';
import { WeekPicker } from '@shared/dates/week-picker/week-picker';
import { KIT } from '@shared/kit';
import { JOIN_ENCLOSING_FORM } from '@shared/records/enclosing-form';

/**
 * `field` names the property of the rule that holds the hours, so one piece of template can serve
 * both overtime types.
 */
const OVERTIME = {
  'Daily overtime': { field: 'DailyOverTime', period: 'daily' },
  'Weekly overtime': { field: 'WeeklyOverTime', period: 'weekly' },
} as const;

/** Edits one rule in place. */
@Component({
  selector: 'payment-rule',
  imports: [KIT, WeekPicker],
  viewProviders: [JOIN_ENCLOSING_FORM],
  templateUrl: './payment-rule.html',
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 4fr) minmax(0, 3fr);
      align-items: start;
      gap: var(--space-2);
    }
  `,
})
export class PaymentRule {
  readonly rule = input.required<PayStructureRule>();

  /** Several rules stand in one form. */
  protected readonly name = newGuid();
  protected readonly day = computed(() => {
    const { Date } = this.rule();
    // An empty date is passed on as it is; only a filled one is converted.
    return Date && fromUtcDayAnchor(Date);
  });
  protected readonly overtime = computed(() => {
    const type = this.rule().RuleType;
    // Other rule types give undefined, which tells the template that there is no overtime to edit.
    return type === 'Daily overtime' || type === 'Weekly overtime' ? OVERTIME[type] : undefined;
  });

  protected dayPicked(day: Dayjs): void {
    // Written in the stored form, because `day` reads it back with fromUtcDayAnchor.
    this.rule().Date = storedDay(day);
  }
}
