/*
 * Lists the company's extra fields by target and lets the user add, edit and delete them. Each
 * change goes to the back-end through the record writer, after which the company, the sale in hand
 * and the local copy are brought up to date. Pins are kept in the company draft and are saved
 * separately, so after an edit or a deletion the matching pin is moved or taken out last.
 */
import { Component, computed, inject } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { resultOf } from '@core/dialogs/dialog-result';
import { StoreItems } from '@core/session/store-items';
import { StateProvider } from '@core/state/state-provider';
import { ExtraFieldTarget, tagName } from '@core/utilities/field-lists';
import { Utilities } from '@core/utilities/utilities';
import type { PinnedField } from '@model/company/company';
import { type ExtraField, extraDataSlots } from '@model/company/extra-field';
import { ModelFactory } from '@model/model-factory';
import { KIT } from '@shared/kit';
import { askUntilStored } from '@shared/records/ask-until-stored';
import { RecordWriter, type Saved } from '@shared/records/record-writer';
import { RegisterOffer } from '@shared/records/register-offer';
import { CompanyDraft } from '../company/company-draft';
import { ExtraFieldDetails } from './extra-field-details';

/**
 * Holds the values as they are now, so it must be made before an edit if the old pin is still to
 * be found.
 */
const pinOf = (field: ExtraField): PinnedField => ({
  Type: field.Target === ExtraFieldTarget.Customer ? 'contact' : 'transaction',
  Name: tagName(field),
});

/** The company's own fields for customers and transactions. Each is saved by itself, at once. */
@Component({
  selector: 'extra-field-settings',
  imports: [KIT],
  templateUrl: './extra-field-settings.html',
  styleUrl: '../account.scss',
  host: { class: 'stack' },
})
export class ExtraFieldSettings {
  readonly #company = inject(CompanyDraft);
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #localCopy = inject(StoreItems);
  readonly #offer = inject(RegisterOffer);
  readonly #writer = inject(RecordWriter);
  protected readonly state = inject(StateProvider);

  /**
   * The column names double as keys of ExtraFieldTarget, and the fields keep the company's order
   * within each column.
   */
  protected readonly columns = computed(() =>
    (['Customer', 'Transaction'] as const).map((target) => ({
      target,
      fields: this.#fields.filter(({ Target }) => Target === ExtraFieldTarget[target]),
    })),
  );

  protected addNewExtraField(): Promise<void> {
    return this.#newEditExtraField(this.#factory.createExtraField());
  }

  protected async editExtraField(field: ExtraField): Promise<void> {
    // Taken before the dialog opens, because after a save the company's field has the new name.
    const before = pinOf(field);
    await this.#newEditExtraField(this.#writer.open(field));
    // Found again by its id, as name and target may both have changed. After a cancelled dialog
    // the two pins are equal and #movePin does nothing.
    const edited = this.#fields.find(({ ExtraFieldId }) => ExtraFieldId === field.ExtraFieldId);
    if (edited) await this.#movePin(before, pinOf(edited));
  }

  protected async deleteExtraField(field: ExtraField): Promise<void> {
    const confirm = {
      title: 'Delete extra field',
      text: 'Are you sure you want to delete this extra field? All data associated with this field will be removed.',
      yes: 'Yes, delete extra field',
    };
    // A deletion that was declined or failed must leave the registers and the pin alone.
    if (!(await this.#writer.delete(field, { confirm }))) return;
    for (const register of this.state.Store?.Registers ?? []) {
      // A register holds the ids both as an array and as text, and both are rewritten so that they
      // agree: deleting field 7 turns [3, 7, 9] into [3, 9].
      register.RegisterExtraFields = register.RegisterExtraFields.filter((id) => id !== field.ExtraFieldId);
      register.ExtraFields = Utilities.stringify(register.RegisterExtraFields);
    }
    this.#refreshExtraFields();
    // Without a second pin the old one is removed rather than replaced.
    await this.#movePin(pinOf(field));
  }

  get #fields(): ExtraField[] {
    return this.state.Company?.ExtraFields ?? [];
  }

  async #newEditExtraField(field: ExtraField): Promise<void> {
    const saved = await askUntilStored<ExtraField, Saved<ExtraField>>(
      (currentExtraField = field) => {
        const dialog = this.#dialogs.openFullScreenNarrowVarHeight<ExtraFieldDetails, ExtraField>(ExtraFieldDetails);
        dialog.componentInstance.onSave.subscribe((edited) => dialog.close(edited));
        dialog.componentInstance.onCancel.subscribe(() => dialog.close());
        return resultOf(dialog, { currentExtraField });
      },
      (edited) => this.#writer.save(edited),
    );
    // Reached after a cancelled dialog as well, so refreshing has to be harmless when nothing was
    // changed.
    this.#refreshExtraFields();
    // Only a field stored for the first time is offered to the registers. A cancelled dialog gives
    // no `saved`.
    if (saved?.isNew) await this.#offer.offer('extra field', saved.record.ExtraFieldId);
  }

  /** A pin knows its field only by target and name, so it follows a change of those, and goes with the field. */
  async #movePin(before: PinnedField, after?: PinnedField): Promise<void> {
    // The optional chaining makes this false for a missing pin, which lets a deletion get past the
    // check below.
    const isPinOf = (pin?: PinnedField) => pin?.Type === before.Type && pin.Name === before.Name;
    const pins = this.#company.currentCompany.PinnedFieldsArray;
    const position = pins.findIndex(isPinOf);
    // Nothing is saved when the field was not pinned, or when type and name are as before.
    if (position < 0 || isPinOf(after)) return;
    // The new pin takes the old one's place, so the order chosen by the user is kept: renaming B
    // to D turns A, B, C into A, D, C.
    pins.splice(position, 1, ...(after ? [after] : []));
    await this.#company.saveCompany();
  }

  #refreshExtraFields(): void {
    Utilities.initFields(this.state.Company);
    this.#refitSale();
    this.state.refreshCompany();
    this.#localCopy.refreshLocalCopy();
  }

  /** The sale in hand got its slots when it began. */
  #refitSale(): void {
    const sale = this.state.currentTransaction;
    if (!sale) return;
    const slots = extraDataSlots(this.#fields, ExtraFieldTarget.Transaction);
    // A value already in the sale wins over the one in the new slot: if Size starts as M and the
    // sale has L, it stays L. An emptied value stays empty, since `??` passes over only null and
    // undefined.
    for (const slot of slots) slot.Value = sale.ExtraDataArray.find(({ Key }) => Key === slot.Key)?.Value ?? slot.Value;
    // Entries without a key belong to no field and are kept at the end. Entries whose key has no
    // slot any more are dropped, which clears a deleted field from the sale.
    sale.ExtraDataArray = [...slots, ...sale.ExtraDataArray.filter(({ Key }) => !Key)];
  }
}
