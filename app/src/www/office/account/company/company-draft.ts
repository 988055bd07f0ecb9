import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StoreItems } from '@core/session/store-items';
import { StateProvider } from '@core/state/state-provider';
import type { Company } from '@model/company/company';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { NOT_SAVED } from '@shared/records/record-writer';

/** The working copy that the tabs of the company page share. It ends with the page. */
@Injectable()
export class CompanyDraft {
  readonly #localCopy = inject(StoreItems);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  readonly currentCompany = filled(inject(ModelFactory).createCompany(), this.#state.Company);

  /** Saves the whole copy with the changes, which are put back when that fails. */
  async saveCompany(changes: Partial<Company> = {}): Promise<boolean> {
    const company = this.currentCompany;
    if (!company.Name.trim()) {
      this.#toasts.toastError('Please enter the company name first.');
      return false;
    }
    const before = Object.fromEntries(Object.keys(changes).map((name) => [name, Reflect.get(company, name)]));
    const isSaved = await Object.assign(company, changes).saveCompany();
    if (isSaved) this.#localCopy.refreshLocalCopy();
    else {
      Object.assign(company, before);
      this.#toasts.toastError(NOT_SAVED);
    }
    return isSaved;
  }
}
