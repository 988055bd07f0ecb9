import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { Busy } from '@core/state/busy';
import type { Company } from '@model/company/company';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import { firstValueFrom, forkJoin } from 'rxjs';
import { ResellerAppService } from '../reseller-app-service';

const TOO_MANY = 'Quantity exceeds the available text message balance. Please contact us to purchase more.';
const TOO_MANY_BACK = 'Deducted text messages are more than total available credit.';
const NO_REPLY = 'The transfer was not confirmed. Check the balances before you try again.';

/** Moves text messages from the reseller to a client or, with a negative quantity, back. */
@Injectable()
export class CreditTransfer {
  readonly #busy = inject(Busy);
  readonly #entryForm = inject(EntryFormDialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #service = inject(ResellerAppService);
  readonly #toasts = inject(ToastProvider);

  async addTextMessage(company: Company): Promise<void> {
    const available = this.#service.currentReseller()?.TextMessageBalance ?? 0;
    const held = company.PrePaidTextMessageBalance ?? 0;
    const quantity = await this.#ask(
      `Enter total text messages (Max: ${available}) to transfer. Current balance: ${held}`,
    );
    if (!quantity) return;
    if (Number(quantity) > available) this.#toasts.toastError(TOO_MANY);
    else if (-Number(quantity) > held) this.#toasts.toastError(TOO_MANY_BACK);
    else await this.#busy.during(this.#transfer(company, quantity));
  }

  #ask(text: string): Promise<string | undefined> {
    const [title, error] = ['Add text message', 'Quantity is required'];
    return firstValueFrom(
      this.#entryForm.showDialog(title, 'Quantity', 'number', '', error, '50', 'Add', 'Cancel', text),
    );
  }

  async #transfer(company: Company, quantity: string): Promise<void> {
    const service = this.#service;
    const reply = await firstValueFrom(service.addTextMessage(company.CompanyId, quantity));
    if (!reply) {
      this.#toasts.toastError(NO_REPLY, 'OK', 0);
      await firstValueFrom(forkJoin([service.getReseller(), service.getCompanies()]));
      return;
    }
    if (reply.error) return void this.#toasts.toast(reply.error);

    company.PrePaidTextMessageBalance = reply.companyTextMessageBalance;
    service.companies.update((companies) => [...companies]);
    const reseller = filled(this.#factory.createReseller(), service.currentReseller());
    reseller.TextMessageBalance = reply.resellerTextMessageBalance;
    service.currentReseller.set(reseller);
  }
}
