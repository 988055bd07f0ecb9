/*
 * Guides the user through choosing what happens to the scanned transactions. The rows built here
 * feed `ChoiceToggles`, which writes straight to the shared `ActionChoices`, so no choice is held
 * in this component. Entering a step may refresh the automated actions or tell the parent that
 * scanning can begin.
 */
import { Component, computed, inject, output, viewChild } from '@angular/core';
import { MatStepper, MatStepperModule } from '@angular/material/stepper';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { ExtraData } from '@shared/extra-data/extra-data';
import { KIT } from '@shared/kit';
import { ActionIdToNamePipe } from '@shared/pipes/lookup-pipes';
import { ActionChoices } from './action-choices';
import { ActionRun } from './action-run';
import { type ChoiceRow, ChoiceToggles } from './choice-toggles';
import { PaymentMethodSelect } from './payment-method-select';

/** The steps in which the actions are chosen. Its content is the last of them. */
@Component({
  selector: 'action-steps',
  imports: [ActionIdToNamePipe, ChoiceToggles, ExtraData, KIT, MatStepperModule, PaymentMethodSelect],
  templateUrl: './action-steps.html',
  styles: `
    .stack {
      padding-block-start: var(--space-2);
    }
    [matStepperNext] {
      align-self: start;
    }
  `,
  host: { class: 'card flush' },
})
export class ActionSteps {
  /** The last step has opened. */
  readonly ready = output();

  protected readonly choices = inject(ActionChoices);
  protected readonly run = inject(ActionRun);
  readonly #state = inject(StateProvider);
  private readonly stepper = viewChild.required(MatStepper);

  protected readonly isWide = computed(() => this.#state.currentViewSize !== ViewSize.XS);
  protected readonly actions = computed(() => {
    // Gives "Mark selected transactions paid" on a wide screen and "Mark paid" on a phone.
    const mark = (state: string) => `Mark ${this.#ifWide('selected transactions ')}${state}`;
    const { enableProgressTracking, enableCollectionTracking } = this.#state;
    // Payment depends on the user's rights alone; done and collected also need their tracking
    // switched on. The extra field has no condition, so there is at least one row.
    const rows: (ChoiceRow | false)[] = [
      this.choices.isAllowed('markPaid') && { name: 'markPaid', text: mark('paid'), icon: 'payment' },
      enableProgressTracking &&
        this.choices.isAllowed('markDone') && { name: 'markDone', text: mark('done'), icon: 'done_all' },
      enableCollectionTracking &&
        this.choices.isAllowed('markCollected') && {
          name: 'markCollected',
          text: mark('collected'),
          icon: 'shopping_basket',
        },
      { name: 'setExtraField', text: `Set extra field${this.#ifWide(' for selected transactions')}`, icon: 'loupe' },
    ];
    // Conditions that do not hold leave false in the array, which is dropped here.
    return rows.filter((row) => !!row);
  });
  protected readonly options = computed<ChoiceRow[]>(() => [
    { name: 'playFeedbackSounds', text: 'Play feedback sounds', icon: 'notifications_active' },
    {
      name: 'executeAutomatedActions',
      text: `Execute automated actions${this.#ifWide(' (print, email, text ...)')}`,
      icon: 'play_arrow',
    },
  ]);

  /**
   * Takes only the stepper back to its start. `ActionChoices` and `ActionRun` have their own
   * `reset()`, which is not called here.
   */
  reset(): void {
    this.stepper().reset();
  }

  /**
   * Steps are told apart by their label text, so a label renamed in the template must be renamed
   * here too.
   */
  protected stepChanged(label: string): void {
    // The fitting automated actions depend on the actions chosen before, so they are listed
    // afresh. Without ids all of them are selected, so coming back to this step selects again
    // those that were switched off.
    if (label === 'Options') this.choices.updateActions();
    if (label === 'Start action') this.ready.emit();
  }

  #ifWide(text: string): string {
    return this.isWide() ? text : '';
  }
}
