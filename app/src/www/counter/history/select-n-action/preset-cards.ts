/*
 * Shows the saved presets as cards and reports to the parent which one was picked, or that the
 * user wants to choose freely. The cards come from `Presets`; this component applies nothing
 * itself.
 */
import { Component, inject, output } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { SelectNActionPreset } from '@model/settings/select-n-action-preset';
import { KIT } from '@shared/kit';
import { Presets } from './presets';

@Component({
  selector: 'preset-cards',
  imports: [KIT],
  templateUrl: './preset-cards.html',
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(min(100%, 260px), 1fr));
      gap: var(--space-4);
    }
    empty-state {
      grid-column: 1 / -1;
    }
    .card-title {
      overflow-wrap: anywhere;
    }
    .row {
      justify-content: flex-end;
      margin-block-start: auto;
    }
  `,
})
export class PresetCards {
  readonly selected = output<SelectNActionPreset>();
  readonly customize = output();

  protected readonly state = inject(StateProvider);
  protected readonly presets = inject(Presets);

  /**
   * Tells what the preset holds, not what the user may do: rights are applied later, in
   * `presetSelected()`.
   */
  protected linesOf(preset: SelectNActionPreset): string[] {
    const automated = preset.AutomatedActions?.length;
    const lines = [
      preset.MarkPaid && '- Mark transactions paid',
      preset.MarkDone && '- Mark transactions done',
      preset.MarkCollected && '- Mark transactions collected',
      preset.SetExtraField && '- Set an extra field',
      automated && `- Execute ${automated} automated action(s)`,
    ];
    // Unset flags leave false or undefined, and an empty action list leaves 0. With `MarkPaid` and
    // two actions, two lines remain.
    return lines.filter((line) => typeof line === 'string');
  }
}
