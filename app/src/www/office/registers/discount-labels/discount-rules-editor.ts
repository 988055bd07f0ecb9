/*
 * Turns a discount's rules into editable rows and writes changes straight into the DiscountRules
 * object it is given, without saving it. The rows shown are held apart from the values, in
 * addedRules, so addRule and removeRule change both and set Enabled to match. The accessor pairs
 * stand between form fields and the object: counts are floored and dates are kept as text.
 */
import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { dayjs, type Dayjs } from '@core/utilities/dates';
import { plainDate } from '@core/utilities/stored-days';
import type { DiscountRules } from '@model/discounts/discount-rules';
import { KIT } from '@shared/kit';
import { JOIN_ENCLOSING_FORM } from '@shared/records/enclosing-form';
import { availableRules, DiscountRuleKinds, type RuleKind, syncAddedRules } from './discount-rule-kinds';

/** Edits a label's rules in place, one row for each. */
@Component({
  selector: 'discount-rules-editor',
  imports: [KIT],
  viewProviders: [JOIN_ENCLOSING_FORM],
  templateUrl: './discount-rules-editor.html',
  styles: `
    .rule {
      padding: var(--space-3);
      border-radius: var(--radius);
      background: var(--mat-sys-surface-container-low);
    }
    .days {
      inline-size: 6rem;
    }
    .reference {
      flex: 1 1 13rem;
    }
  `,
  host: { class: 'stack' },
})
export class DiscountRulesEditor {
  readonly rules = input.required<DiscountRules>();
  readonly isAutomatic = computed(() => this.addedRules().some(({ name }) => name === 'autoApply'));

  protected readonly state = inject(StateProvider);
  /**
   * Starts afresh when another rules object comes in; after that, adding and removing update the
   * list by hand.
   */
  protected readonly addedRules = linkedSignal(() => syncAddedRules(this.rules()));
  protected readonly availableRules = computed(() => availableRules(this.addedRules()));
  #expiry: { text: string | null; date: Dayjs | null } = { text: null, date: null };

  protected get rulesMaxUses(): number | null {
    return this.rules().MaxUsesPerCustomer;
  }

  protected set rulesMaxUses(uses: number | null) {
    this.#setCount('MaxUsesPerCustomer', uses);
  }

  protected get rulesFirstVisitDays(): number | null {
    return this.rules().MinDaysSinceFirstVisit;
  }

  protected set rulesFirstVisitDays(days: number | null) {
    this.#setCount('MinDaysSinceFirstVisit', days);
  }

  /** The same date until the text changes: a new one on every refresh would reset the picker. */
  protected get rulesExpiryDate(): Dayjs | null {
    const text = this.rules().ExpiryDate;
    // Comparing the text also catches a date changed from outside the setter. An empty text gives
    // null, not an invalid date.
    if (text !== this.#expiry.text) this.#expiry = { text, date: text ? dayjs(text) : null };
    return this.#expiry.date;
  }

  protected set rulesExpiryDate(date: Dayjs | null) {
    this.rules().ExpiryDate = date?.isValid() ? plainDate(date) : null;
  }

  protected addRule(kind: RuleKind): void {
    const rules = this.rules();
    // Switched-off rules may still hold values, which would come into force without a row to show them.
    if (!rules.Enabled) for (const hidden of DiscountRuleKinds) Object.assign(rules, hidden.onRemoving());
    // onAdding sees the rules after the clearing above, so leftovers cannot influence the new
    // rule's first values.
    Object.assign(rules, kind.onAdding(rules), { Enabled: true });
    // Filtering the full list of kinds keeps the rows in its order and prevents duplicates.
    this.addedRules.update((added) => DiscountRuleKinds.filter((other) => other === kind || added.includes(other)));
  }

  protected removeRule(kind: RuleKind): void {
    this.addedRules.update((added) => added.filter((other) => other !== kind));
    // The row must be gone first, because Enabled is read from what is left: removing the last one
    // gives false.
    Object.assign(this.rules(), kind.onRemoving(), { Enabled: this.addedRules().length > 0 });
  }

  #setCount(field: 'MaxUsesPerCustomer' | 'MinDaysSinceFirstVisit', count: number | null): void {
    // 2.7 is stored as 2. Null, 0 and 0.5 are ignored, so the last good count stays in force.
    if (count && count >= 1) this.rules()[field] = Math.floor(count);
  }
}
