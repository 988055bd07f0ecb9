/*
 * Dialog for one pay structure and its rules. Rules are added and removed directly in the object
 * passed in, so a caller who wants to be able to cancel must pass a copy. Saving closes the dialog
 * with that same object.
 */
import { Component, inject, input } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { EmployeePayStructure, PayStructureRule } from '@model/company/employee-pay-structure';
import { KIT } from '@shared/kit';
import { newRule } from './pay-rules';
import { PaymentRule } from './payment-rule';

/** Edits the pay structure that it is given, and closes with it. */
@Component({
  selector: 'new-edit-pay-structure',
  imports: [KIT, PaymentRule],
  templateUrl: './new-edit-pay-structure.html',
  styles: '.rule { align-items: start; }',
})
export class NewEditPayStructure {
  readonly currentPayStructure = input.required<EmployeePayStructure>();
  readonly isNew = input(false);

  readonly #toasts = inject(ToastProvider);
  protected readonly dialog = inject<MatDialogRef<NewEditPayStructure, EmployeePayStructure>>(MatDialogRef);
  protected readonly weekDays = inject(UtilitiesProvider).getWeekDays();
  /**
   * The rule types that need no further choice. 'Day of week' is missing because addRule must be
   * told the day as well.
   */
  protected readonly plainTypes = ['Specific date', 'Daily overtime', 'Weekly overtime'] as const;

  protected addRule(type: PayStructureRule['RuleType'], day?: number): void {
    this.currentPayStructure().Rules.push(newRule(type, day));
  }

  protected deletedRule(position: number): void {
    // Two rules may be exactly alike, so the row's position decides which one goes.
    this.currentPayStructure().Rules.splice(position, 1);
  }

  protected save(): void {
    // A structure without rules is refused, and the dialog stays open.
    if (this.currentPayStructure().Rules.length) this.dialog.close(this.currentPayStructure());
    else this.#toasts.toastError('No rules added');
  }
}
