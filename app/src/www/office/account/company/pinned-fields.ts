/*
 * Edits which contact and transaction fields the company has pinned. Rows are added to and removed
 * from the draft's own array, and nothing is stored here: that is left to whoever saves the draft.
 * The fields on offer for each kind come from the company's extra fields.
 */
import { Component, computed, inject, input } from '@angular/core';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { ExtraFieldTarget, pinnableFields } from '@core/utilities/field-lists';
import type { PinnedField } from '@model/company/company';
import { ModelFactory } from '@model/model-factory';
import { KIT } from '@shared/kit';
import { CompanyDraft } from './company-draft';

/**
 * `Type` is written into the pin and is what hasPinned compares, `target` selects the fields on
 * offer, and `firstChoice` is the name a new row starts with.
 */
const KINDS = [
  {
    Type: 'contact',
    target: ExtraFieldTarget.Customer,
    firstChoice: 'DisplayName',
    menuText: 'Customer/Contact',
    title: 'Contact/Customer pinned fields',
    label: 'Customer field name',
  },
  {
    Type: 'transaction',
    target: ExtraFieldTarget.Transaction,
    firstChoice: 'TransactionIds',
    menuText: 'Transaction',
    title: 'Transaction pinned fields',
    label: 'Transaction field name',
  },
];

@Component({
  selector: 'pinned-fields',
  imports: [KIT],
  templateUrl: './pinned-fields.html',
  styleUrl: '../account.scss',
  host: { class: 'stack' },
})
export class PinnedFields {
  readonly canSave = input(false);

  readonly #factory = inject(ModelFactory);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);
  protected readonly draft = inject(CompanyDraft);

  protected readonly kinds = computed(() =>
    KINDS.map((kind) => ({ ...kind, choices: pinnableFields(kind.target, this.#state.Company?.ExtraFields) })),
  );

  /**
   * Read from the draft at each use, so a replaced currentCompany is followed.
   */
  protected get pinned(): PinnedField[] {
    return this.draft.currentCompany.PinnedFieldsArray;
  }

  protected hasPinned(type: string): boolean {
    return this.pinned.some(({ Type }) => Type === type);
  }

  protected addPinnedField({ Type, firstChoice }: (typeof KINDS)[number]): void {
    this.#log.log('Adding pinned fields...');
    // A new contact row starts as { Type: 'contact', Name: 'DisplayName' }, on top of what the
    // factory fills in.
    this.pinned.push(Object.assign(this.#factory.createPinnedField(), { Name: firstChoice, Type }));
  }

  protected deleteField(position: number): void {
    // Two rows can hold the same type and name, so only the position tells which one goes.
    this.pinned.splice(position, 1);
  }
}
