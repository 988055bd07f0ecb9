/*
 * Holds the page together on which actions are chosen and then applied to scanned transactions.
 * Its providers belong to the component, so the panels inside it share one set of choices, run and
 * payment skips, which ends with the page. Its own signals decide between presets and free choice,
 * and start brings both these and the shared services back to the beginning.
 */
import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { SelectNActionPreset } from '@model/settings/select-n-action-preset';
import { KIT } from '@shared/kit';
import { ActionChoices } from './action-choices';
import { ActionRun } from './action-run';
import { ActionSteps } from './action-steps';
import { Feedback } from './feedback';
import { PresetCards } from './preset-cards';
import { Presets } from './presets';
import { RunPayments } from './run-payments';
import { StartPanel } from './start-panel';
import { TransactionActioner } from './transaction-actioner';

/** Actions are chosen once, step by step or as a preset, and then applied to each transaction that is scanned. */
@Component({
  selector: 'select-n-action',
  imports: [ActionSteps, KIT, PresetCards, StartPanel],
  providers: [ActionChoices, ActionRun, Feedback, Presets, RunPayments, TransactionActioner],
  templateUrl: './select-n-action.html',
  styles: `
    .progress {
      block-size: 0;
    }
  `,
  host: { class: 'page' },
})
export class SelectNAction {
  protected readonly state = inject(StateProvider);
  readonly #choices = inject(ActionChoices);
  readonly #run = inject(ActionRun);
  readonly #presets = inject(Presets);
  readonly #isCustomizing = signal(false);

  /**
   * Without the right to customize this is true even when there are no presets. With it, presets
   * show while at least one exists and customize has not been pressed.
   */
  protected readonly usePreset = computed(() => {
    const mayCustomize = !!this.state.currentStoreUser?.Role?.canViewCustomizeSelectNAction;
    return !mayCustomize || (!this.#isCustomizing() && this.#presets.list().length > 0);
  });
  protected readonly presetSelectedToAction = signal(false);
  /**
   * An object, since each new one differs from the last and so reaches the panel's input even on a
   * repeated request.
   */
  protected readonly focusSearchBox = signal<object | undefined>(undefined);
  private readonly steps = viewChild(ActionSteps);

  protected customize(): void {
    this.#isCustomizing.set(true);
  }

  /**
   * The steps are a view child and are undefined while they are not rendered, hence the optional
   * call.
   */
  protected start(): void {
    this.#run.reset();
    this.steps()?.reset();
    this.#choices.reset();
    this.#isCustomizing.set(false);
    this.presetSelectedToAction.set(false);
    this.focusSearchBox.set(undefined);
  }

  /**
   * Starts afresh only once the preset is stored; otherwise the choices stay as they are.
   */
  protected async savePreset(): Promise<void> {
    if (await this.#presets.savePreset()) this.start();
  }

  protected async presetSelected(preset: SelectNActionPreset): Promise<void> {
    this.presetSelectedToAction.set(await this.#presets.presetSelected(preset));
  }
}
