import { computed, inject, Injectable, signal } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { ExtraField } from '@model/company/extra-field';
import { TriggerAction } from '@model/templates/trigger-action';
import { ExtraFieldIdsToExtraFieldsPipe } from '@shared/pipes/lookup-pipes';

export type ActionName = 'markPaid' | 'markDone' | 'markCollected' | 'setExtraField';
export type OptionName = 'playFeedbackSounds' | 'executeAutomatedActions';

/** What is done to each scanned transaction. */
export interface Choices extends Record<ActionName | OptionName, boolean> {
  /** A `PaymentMethodId`; empty to ask for each transaction. */
  selectedPaymentMethod: string;
  selectedExtraField?: ExtraField;
  /** Empty to ask for each transaction. */
  extraFieldValue: string;
  /** Whether the editor of that value is shown. */
  presetExtraField: boolean;
  automatedActions: readonly { Id: string; Selected: boolean }[];
}

const NOTHING_CHOSEN: Choices = {
  markPaid: false,
  markDone: false,
  markCollected: false,
  setExtraField: false,
  playFeedbackSounds: true,
  executeAutomatedActions: false,
  selectedPaymentMethod: '',
  extraFieldValue: '',
  presetExtraField: false,
  automatedActions: [],
};

const TRIGGERS: [ActionName, TriggerAction][] = [
  ['markDone', TriggerAction.TRANSACTION_DONE],
  ['markCollected', TriggerAction.ALL_ITEMS_COLLECTION],
  ['markPaid', TriggerAction.PAYMENT_IN_FULL],
  ['markPaid', TriggerAction.PAYMENT],
  ['setExtraField', TriggerAction.EXTRA_FIELD_SET],
];

const RIGHTS = {
  markPaid: ['canMarkTransactionPaid'],
  // It marks whole transactions.
  markDone: ['canMarkDone', 'canMarkAllDone'],
  markCollected: ['canMarkCollected', 'canMarkAllCollected'],
} as const;

export function triggersOf(choices: Choices): TriggerAction[] {
  return TRIGGERS.filter(([action]) => choices[action]).map(([, trigger]) => trigger);
}

export function selectedActionIds({ automatedActions }: Choices): string[] {
  return automatedActions.filter(({ Selected }) => Selected).map(({ Id }) => Id);
}

/** Holds the page's choices. They are replaced on every change, so a transaction under way keeps those it began with. */
@Injectable()
export class ActionChoices {
  readonly #state = inject(StateProvider);
  readonly #extraFields = inject(ExtraFieldIdsToExtraFieldsPipe);
  readonly #current = signal(NOTHING_CHOSEN);

  readonly current = this.#current.asReadonly();
  readonly candidateFields = computed(() =>
    this.#extraFields.transform(this.#state.currentRegister?.RegisterExtraFields),
  );

  isAllowed(action: keyof typeof RIGHTS): boolean {
    const user = this.#state.currentStoreUser;
    return !user || RIGHTS[action].every((right) => user.Role?.[right]);
  }

  change(changes: Partial<Choices>): void {
    this.#current.update((choices) => ({ ...choices, ...changes }));
  }

  reset(): void {
    this.#current.set(NOTHING_CHOSEN);
  }

  optionChanged(name: ActionName | OptionName): void {
    const isOn = !this.current()[name];
    this.change({ [name]: isOn });
    if (name === 'setExtraField') this.chooseField(isOn ? this.candidateFields().at(0) : undefined);
  }

  /** A value typed for one field would not suit another. */
  chooseField(selectedExtraField: ExtraField | undefined): void {
    this.change({ selectedExtraField, extraFieldValue: '' });
  }

  /** Lists the register's actions that fit the chosen ones: all selected, or only those named. */
  updateActions(selectedIds?: readonly string[]): void {
    const triggers = triggersOf(this.current());
    const ofRegister = this.#state.currentRegister?.RegisterActions ?? [];
    const automatedActions = (this.#state.Store?.Actions ?? [])
      .filter((action) => triggers.includes(action.TriggerAction))
      .flatMap(({ ActionId }) => (ActionId && ofRegister.includes(ActionId) ? ActionId : []))
      .map((Id) => ({ Id, Selected: selectedIds?.includes(Id) ?? true }));
    this.change({ automatedActions });
  }

  actionSelectionChange(Id: string, Selected: boolean): void {
    this.change({
      automatedActions: this.current().automatedActions.map((row) => (row.Id === Id ? { Id, Selected } : row)),
    });
  }
}
