import { Component, inject, Injector, input } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { resultOf } from '@core/dialogs/dialog-result';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Company } from '@model/company/company';
import type { Store } from '@model/store/store';
import { KIT } from '@shared/kit';
import { ResellerAppService } from '../reseller-app-service';
import { StoresPipe } from '../stores-pipe';
import { AddNewCompany } from './add-new-company';
import { CreditTransfer } from './credit-transfer';
import { LoginToStore } from './login-to-store';

/** A card for each client, with its text-message credit and its stores. */
@Component({
  selector: 'resellercompanies',
  imports: [KIT, StoresPipe],
  providers: [CreditTransfer],
  templateUrl: './reseller-companies.html',
  styleUrl: './reseller-companies.scss',
  host: { class: 'dialog' },
})
export class ResellerCompanies {
  readonly canApplySMSCredits = input(false);
  /** The ids of the allowed stores; none allows all. */
  readonly stores = input<string[]>([]);

  readonly #dialog = inject(MatDialogRef);
  readonly #dialogs = inject(DialogProvider);
  readonly #inPortal = { injector: inject(Injector) };
  readonly #log = inject(LogProvider);
  protected readonly credit = inject(CreditTransfer);
  protected readonly resellerAppService = inject(ResellerAppService);
  protected readonly state = inject(StateProvider);

  protected loginToStore(currentCompany: Company, currentStore: Store): void {
    this.#log.log(['Selected company: ', currentCompany]);
    this.#log.log(['Selected store: ', currentStore]);
    resultOf(this.#dialogs.openFullScreen(LoginToStore, this.#inPortal), { currentCompany, currentStore });
  }

  protected addNewCompany(): void {
    this.#dialogs
      .openFullScreenNarrowVarHeight(AddNewCompany, this.#inPortal)
      .afterClosed()
      .subscribe((isCreated) => {
        if (isCreated) this.close();
      });
  }

  protected reload(): void {
    this.resellerAppService.getCompanies().subscribe();
  }

  protected close(): void {
    this.#dialog.close();
  }
}
