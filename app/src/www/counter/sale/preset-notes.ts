import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { StateProvider } from '@core/state/state-provider';
import { NameValue } from '@core/utilities/name-value';
import { Selector } from '@shared/selection/selector';
import { firstValueFrom } from 'rxjs';

/** Offers the store's ready-made notes for a sale or a line. */
@Injectable({ providedIn: 'root' })
export class PresetNotes {
  readonly #dialogs = inject(DialogProvider);
  readonly #state = inject(StateProvider);

  /** Appends the ticked notes, each on its own line. True when there were any. */
  async appendTo(target: { Notes?: string | null }): Promise<boolean> {
    const presets = this.#state.Store?.Notes ?? [];
    const dialog = this.#dialogs.openFullScreenNarrow<Selector, NameValue[]>(Selector);
    dialog.componentInstance.Items.set(presets.map(({ Copy }) => new NameValue({ Name: Copy, Value: Copy })));
    const chosen = await firstValueFrom(dialog.afterClosed());
    if (!chosen?.length) return false;
    target.Notes = [target.Notes, ...chosen.map(({ Name }) => Name)].filter(Boolean).join('\n');
    return true;
  }
}
