import { computed, inject, Injectable } from '@angular/core';
import { LocalKey } from '@core/databases/local-key';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StandingCustomers } from '@core/session/standing-customers';
import { escapeHtml } from '@core/utilities/escape-html';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { Register } from '@model/register/register';
import { RecordList } from '@shared/records/record-list';
import type { Saved } from '@shared/records/record-writer';

export const MAX_POPUP_SECONDS = 255;

@Injectable({ providedIn: 'root' })
export class RegisterSettingsService extends RecordList<Register> {
  readonly #keys = inject(LocalStorageProvider);
  readonly #standingCustomers = inject(StandingCustomers);
  readonly #toasts = inject(ToastProvider);
  readonly deviceName = inject(UtilitiesProvider).getDeviceName();

  readonly selectedRegister = this.selected;
  readonly editingRegister = this.editing;
  /** The register that the counter works with. The device may remember that of another store, for its return there. */
  readonly currentOutletRegisterId = computed(() => this.state.currentRegister?.RegisterId);

  addRegister(Name: string) {
    return this.add(Object.assign(this.modelFactory.createRegister(), { Name }));
  }

  async deleteRegister(register: Register): Promise<void> {
    if (register.RegisterId === this.state.currentRegister?.RegisterId) {
      this.#toasts.toast('Cannot delete the active register');
      return;
    }
    const text = `Are you sure you want to delete <b>${escapeHtml(register.Name)}</b> register`;
    const refused = `Cannot delete the register. Register has been used to make some payments. Please contact ${this.state.appName} to remove this register.`;
    const confirm = { title: 'Delete register?', text, yes: 'Yes, delete register' };
    await this.delete(register, { confirm, refused, failed: refused });
  }

  /** The counter works with this very copy from now on, unsaved edits included. */
  setCurrent(register: Register): void {
    this.#keys.setItem(LocalKey.CurrentRegisterId, register.RegisterId).subscribe();
    this.state.currentRegister = register;
    this.#toasts.toast(`Register "${register.Name}" has been activated on this ${this.deviceName}`);
  }

  loadDefaultCustomer(register: Register): Promise<void> {
    return this.#standingCustomers.findUsual(register);
  }

  override save(): Promise<Saved<Register> | undefined> {
    // While its field is hidden, nothing checks the time-out.
    const seconds = this.editing()?.DueDateSummaryPopupTimeoutSecs ?? 0;
    return super.save({ DueDateSummaryPopupTimeoutSecs: Math.min(Math.max(seconds, 0), MAX_POPUP_SECONDS) });
  }

  protected records(): Register[] {
    return this.state.Store?.Registers ?? [];
  }

  protected rowOf({ Name }: Register) {
    return { icon: 'account_balance_wallet', title: Name };
  }

  protected override afterSave(record: Register): void {
    // A shop's first register sells from now on, and what is added next is offered to it.
    if (!this.state.currentRegister) this.setCurrent(record);
    if (record.RegisterId !== this.state.currentRegister?.RegisterId) return;
    // A copied customer would be plain data, so each copy loads its own.
    this.state.currentRegister = record.remade({ ...record, DefaultCustomer: null });
    void this.loadDefaultCustomer(this.state.currentRegister);
  }
}
