/*
 * Saves, deletes and applies named sets of choices for batch actions. Saving turns the current
 * `ActionChoices` into a preset, and applying one goes the other way, after a dialog if it holds
 * default values. Both kinds of change to the stored presets pass through `#write()`, which takes
 * over the list from the reply into the store and the `list` signal.
 */
import { inject, Injectable, signal } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { fillAll, filled } from '@model/entity';
import { parseList } from '@model/json-twins';
import { ModelFactory } from '@model/model-factory';
import type { SelectNActionPreset } from '@model/settings/select-n-action-preset';
import type { Store } from '@model/store/store';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import { firstValueFrom, type Observable } from 'rxjs';
import { ActionChoices, selectedActionIds } from './action-choices';
import { DefaultOptions } from './default-options';
import { LONG_TOAST_MS, RunPayments } from './run-payments';

type StoreReply = Pick<Store, 'SelectNActionPresetsJson'>;

/** The store's named sets of choices. */
@Injectable()
export class Presets {
  readonly #state = inject(StateProvider);
  readonly #factory = inject(ModelFactory);
  readonly #choices = inject(ActionChoices);
  readonly #payments = inject(RunPayments);
  readonly #dialogs = inject(DialogProvider);
  readonly #entryForms = inject(EntryFormDialogProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #busy = inject(Busy);

  /**
   * Read from the store once, when the service is created. After that only `#write()` renews it.
   */
  readonly list = signal(this.#state.Store?.SelectNActionPresets ?? []);

  /** Stores the current choices under a name that it asks for. Answers whether it did. */
  async savePreset(): Promise<boolean> {
    const Name = await firstValueFrom(this.#entryForms.showDialog('Create new preset', 'Preset name'));
    // A dialog closed without a name ends quietly: nothing is sent and no toast appears.
    if (!Name) return false;
    const choices = this.#choices.current();
    // The extra field and the automated actions are stored by id, to be looked up again on use.
    // Action ids are kept only if automated actions are switched on.
    const preset = filled(this.#factory.createSelectNActionPreset(), {
      Name,
      MarkCollected: choices.markCollected,
      MarkDone: choices.markDone,
      MarkPaid: choices.markPaid,
      SetExtraField: choices.setExtraField,
      SelectedPaymentMethod: choices.selectedPaymentMethod,
      SelectedExtraField: choices.selectedExtraField?.ExtraFieldId ?? '',
      ExtraFieldValue: choices.extraFieldValue,
      PlayFeedbackSounds: choices.playFeedbackSounds,
      ExecuteAutomatedActions: choices.executeAutomatedActions,
      AutomatedActions: choices.executeAutomatedActions ? selectedActionIds(choices) : [],
    });
    return this.#write((store) => store.savePreset(preset), 'saved');
  }

  async deletePreset(preset: SelectNActionPreset): Promise<void> {
    const text = 'Are you sure you want to delete this preset?';
    if (await this.#dialogs.confirm({ title: 'Delete preset', text, yes: 'Yes', no: 'No' }))
      await this.#write((store) => store.deletePreset(preset), 'deleted');
  }

  /** Makes the preset the page's choices, once its defaults are confirmed. Answers whether it did. */
  async presetSelected(preset: SelectNActionPreset): Promise<boolean> {
    // A preset without a preset value or payment method has nothing to confirm and is applied at
    // once.
    const hasDefaults = !!(preset.ExtraFieldValue || preset.SelectedPaymentMethod);
    const confirmed = hasDefaults ? await this.#confirmDefaults(preset) : preset;
    if (confirmed) this.#initPreset(confirmed);
    return !!confirmed;
  }

  async #confirmDefaults(preset: SelectNActionPreset): Promise<SelectNActionPreset | undefined> {
    const dialog = this.#dialogs.openFullScreenNarrowVarHeight<DefaultOptions, SelectNActionPreset>(DefaultOptions);
    // The dialog edits a new preset filled from this one, so Cancel leaves this one as it was.
    dialog.componentRef?.setInput(
      'currentSelectNActionPreset',
      filled(this.#factory.createSelectNActionPreset(), preset),
    );
    const confirmed = await firstValueFrom(dialog.afterClosed());
    // Remembered for the next batch, but not saved.
    if (confirmed?.SelectedPaymentMethod) preset.SelectedPaymentMethod = confirmed.SelectedPaymentMethod;
    // Undefined after Cancel, so `presetSelected()` changes no choices and answers false. A
    // retyped field value counts for this batch only, as just the payment method is written back.
    return confirmed;
  }

  #initPreset(preset: SelectNActionPreset): void {
    const choices = this.#choices;
    // True only if a method was stored and cannot be found among the usable ones. The id is then
    // emptied, which means asking on each transaction.
    const isMethodGone = !!preset.SelectedPaymentMethod && !this.#payments.findUsable(preset.SelectedPaymentMethod);
    // The preset may ask for more than the user's role allows, so its marks are combined with the
    // rights of the present user.
    choices.change({
      markPaid: !!preset.MarkPaid && choices.isAllowed('markPaid'),
      markDone: !!preset.MarkDone && choices.isAllowed('markDone'),
      markCollected: !!preset.MarkCollected && choices.isAllowed('markCollected'),
      setExtraField: !!preset.SetExtraField,
      selectedPaymentMethod: isMethodGone ? '' : preset.SelectedPaymentMethod,
      selectedExtraField: this.#state.Company?.ExtraFields.find(
        ({ ExtraFieldId }) => ExtraFieldId === preset.SelectedExtraField,
      ),
      extraFieldValue: preset.ExtraFieldValue ?? '',
      presetExtraField: !!preset.ExtraFieldValue,
      playFeedbackSounds: !!preset.PlayFeedbackSounds,
    });
    // Must follow the change above, since the fitting actions are worked out from the marks just
    // set. The empty array matters: undefined would select all. If `a1` was saved and `a1` and
    // `a2` fit, both are listed and only `a1` is selected.
    choices.updateActions(preset.AutomatedActions ?? []);
    choices.change({ executeAutomatedActions: choices.current().automatedActions.length > 0 });

    // One warning at most. If marking as paid is not allowed, the payment method no longer
    // matters, so that message comes first.
    if (preset.MarkPaid && !choices.isAllowed('markPaid')) {
      this.#warn('You do not have permission to mark transactions paid. The preset will run without it.');
    } else if (isMethodGone) {
      this.#warn(
        "This preset's payment method can no longer be used for bulk payments. Select one on each transaction.",
      );
    }
  }

  /**
   * Runs a store call and adopts the presets it returns. Answers false, with a toast, if there is
   * no store or no list in the reply; the presets in memory then stay unchanged.
   */
  async #write(call: (store: Store) => Observable<StoreReply | null>, outcome: 'saved' | 'deleted'): Promise<boolean> {
    const store = this.#state.Store;
    const json = store && (await this.#busy.during(call(store)))?.SelectNActionPresetsJson;
    // A reply of `[]` after the last preset is deleted still passes, because it is a string that
    // is not empty.
    if (!store || !json) {
      this.#toasts.toastError(`The preset could not be ${outcome}.`);
      return false;
    }
    // The JSON and the parsed list come from the same reply and are replaced together, so they
    // cannot disagree. The signal is set as well, because the views read that one.
    store.SelectNActionPresetsJson = json;
    store.SelectNActionPresets = fillAll(this.#factory.createSelectNActionPreset, parseList(json));
    this.list.set(store.SelectNActionPresets);
    this.#toasts.toast(`Preset ${outcome}`);
    return true;
  }

  #warn(text: string): void {
    this.#toasts.toast(text, '', LONG_TOAST_MS);
  }
}
