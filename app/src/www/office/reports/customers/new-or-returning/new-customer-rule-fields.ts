/*
 * Edits the rule that tells new customers from returning ones, as a model bound both ways to the
 * parent. A phone gets a select and wider views get toggle buttons for defineNew, while a checkbox
 * sets groupDailyVisits. Each edit goes through change, which writes the merged rule back.
 */
import { Component, input, model } from '@angular/core';
import { KIT } from '@shared/kit';
import { injectIsPhone } from '../../frame/view-width';
import type { NewCustomerRule } from './new-vs-returning-customers-report-service';

/** Who counts as new, and how visits are counted. */
@Component({
  selector: 'new-customer-rule-fields',
  imports: [KIT],
  template: `
    @if (isPhone()) {
      <mat-form-field>
        <mat-label>Define new customer</mat-label>
        <mat-select [value]="rule().defineNew" (selectionChange)="change({ defineNew: $event.value })">
          @for (definition of definitions; track definition) {
            <mat-option [value]="$index">{{ definition }}</mat-option>
          }
        </mat-select>
      </mat-form-field>
    } @else {
      <mat-button-toggle-group
        vertical
        aria-label="Define new customer"
        [value]="rule().defineNew"
        (change)="change({ defineNew: $event.value })"
      >
        @for (definition of toggleLabels() ?? definitions; track definition) {
          <mat-button-toggle [value]="$index">{{ definition }}</mat-button-toggle>
        }
      </mat-button-toggle-group>
    }
    <mat-checkbox [checked]="rule().groupDailyVisits" (change)="change({ groupDailyVisits: $event.checked })"
      >Count all daily visits as one</mat-checkbox
    >
  `,
  host: { class: 'stack' },
})
export class NewCustomerRuleFields {
  readonly rule = model.required<NewCustomerRule>();
  /**
   * Replaces the texts of the toggle buttons alone, not those of the phone's select. The index is
   * the value, so the order must be that of definitions.
   */
  readonly toggleLabels = input<string[]>();

  protected readonly isPhone = injectIsPhone();
  /**
   * The position is what defineNew stores, so reordering these would change the meaning of the
   * rule.
   */
  protected readonly definitions = ['Define New as First Transaction', 'Define New by Join Date'];

  /**
   * Builds a new object, because a signal does not notify its readers when it gets the same one
   * back.
   */
  protected change(changes: Partial<NewCustomerRule>): void {
    this.rule.update((rule) => ({ ...rule, ...changes }));
  }
}
