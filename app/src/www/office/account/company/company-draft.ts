import { inject, Injectable, signal } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import type { Company } from '@model/company/company';
import { CompanyWriter } from '@shared/records/company-writer';

/** The working copy that the tabs of the company page share. It ends with the page. */
@Injectable()
export class CompanyDraft {
  readonly #toasts = inject(ToastProvider);
  readonly #writer = inject(CompanyWriter);
  readonly #company = signal(this.#writer.open());

  get currentCompany(): Company {
    return this.#company();
  }

  /** Stores what the tabs have edited, with these changes. */
  async saveCompany(changes?: Partial<Company>): Promise<boolean> {
    const { Name, MinBreakPerDay } = this.currentCompany;
    if (!Name.trim() || !Number.isFinite(MinBreakPerDay)) {
      this.#toasts.toastError('Please enter the company name and the minimum break first.');
      return false;
    }
    return this.#writer.save(this.#company, changes);
  }
}
