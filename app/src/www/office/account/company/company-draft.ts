import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StoreItems } from '@core/session/store-items';
import { StateProvider } from '@core/state/state-provider';
import { Utilities } from '@core/utilities/utilities';
import type { Company } from '@model/company/company';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { NOT_SAVED } from '@shared/records/record-writer';
import { StoredCompany } from '@shared/records/stored-company';

/** The working copy that the tabs of the company page share. It ends with the page. */
@Injectable()
export class CompanyDraft {
  readonly #factory = inject(ModelFactory);
  readonly #localCopy = inject(StoreItems);
  readonly #state = inject(StateProvider);
  readonly #stored = inject(StoredCompany);
  readonly #toasts = inject(ToastProvider);

  /** A new company has no least break yet, which would leave the form incomplete. */
  readonly currentCompany = Object.assign(filled(this.#factory.createCompany(), this.#state.Company), {
    MinBreakPerDay: this.#state.Company?.MinBreakPerDay ?? 0,
  });
  #lastSaved = this.#entries();

  /** Lays what the tabs have edited, and the change, over the stored company. A failure is shown and changes nothing. */
  async saveCompany(change?: (stored: Company) => Partial<Company>): Promise<boolean> {
    const entries = this.#entries();
    if (!entries.Name.trim() || !Number.isFinite(entries.MinBreakPerDay)) {
      this.#toasts.toastError('Please enter the company name and the minimum break first.');
      return false;
    }
    const edits = Object.entries(entries).filter(([name, value]) => value !== Reflect.get(this.#lastSaved, name));
    const stored = filled(this.#factory.createCompany(), (await this.#stored.read()) ?? this.#state.Company);
    const record = filled(this.#factory.createCompany(), {
      ...stored,
      ...Object.fromEntries(edits),
      ...change?.(stored),
    });
    if (!(await record.saveCompany())) {
      this.#toasts.toastError(NOT_SAVED);
      return false;
    }
    this.#lastSaved = entries;
    this.#localCopy.refreshLocalCopy();
    return true;
  }

  #entries() {
    const { Name, MinBreakPerDay, PinnedFieldsArray } = this.currentCompany;
    return { Name, MinBreakPerDay, PinnedFields: Utilities.stringify(PinnedFieldsArray) };
  }
}
