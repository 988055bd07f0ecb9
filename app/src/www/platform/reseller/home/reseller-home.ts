import { Component, inject, Injector } from '@angular/core';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { resultOf } from '@core/dialogs/dialog-result';
import { AuthProvider } from '@core/session/auth-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { ModelFactory } from '@model/model-factory';
import type { ResellerUserRole } from '@model/reseller/reseller-user-role';
import { KIT } from '@shared/kit';
import { LatestLoad } from '@shared/load-state/latest-load';
import { MultiStoreReport } from '@www/office/reports/multi-store/multi-store-report';
import { forkJoin } from 'rxjs';
import { ResellerCompanies } from '../companies/reseller-companies';
import { ResellerAppService } from '../reseller-app-service';
import { withAllowedStores } from '../stores-pipe';
import { readClaims } from '../users/claims';
import { UsersComponent } from '../users/users-component';

/** The portal's one page. All else opens in dialogs over it. */
@Component({
  selector: 'resellerreseller',
  imports: [KIT],
  templateUrl: './reseller-home.html',
  styleUrl: './reseller-home.scss',
  host: { role: 'main' },
})
export class ResellerHome {
  readonly #auth = inject(AuthProvider);
  readonly #busy = inject(Busy);
  readonly #dialogs = inject(DialogProvider);
  readonly #inPortal = { injector: inject(Injector) };
  protected readonly resellerAppService = inject(ResellerAppService);
  protected readonly state = inject(StateProvider);

  protected readonly load = new LatestLoad();

  constructor() {
    const factory = inject(ModelFactory);
    inject(LocalStorageProvider)
      .getJwt()
      .subscribe((token) => this.resellerAppService.resellerUserRole.set(readClaims(factory, token?.Auth)));
    this.state.currentStoreId = undefined;
    this.loadReseller();
  }

  protected loadReseller(): void {
    void this.load.run(this.resellerAppService.getReseller());
  }

  protected async viewCompanies({ canApplySMSCredits, storesList }: ResellerUserRole): Promise<void> {
    await this.#busy.during(this.resellerAppService.getCompanies());
    resultOf(this.#dialogs.openFullScreen(ResellerCompanies, this.#inPortal), {
      canApplySMSCredits,
      stores: storesList,
    });
  }

  protected async viewReports({ storesList }: ResellerUserRole): Promise<void> {
    await this.#busy.during(this.resellerAppService.getCompanies());
    this.state.userStoreList = withAllowedStores(this.state.userStoreList, storesList);
    this.#dialogs.openFullScreen(MultiStoreReport, this.#inPortal);
  }

  /** The editor of the claims offers the companies' stores. */
  protected async viewUsers({ canAddUsers, canEditUsers }: ResellerUserRole): Promise<void> {
    const service = this.resellerAppService;
    const replies = await this.#busy.during(forkJoin({ users: service.getUsers(), companies: service.getCompanies() }));
    resultOf(this.#dialogs.openFullScreenNarrow(UsersComponent, this.#inPortal), {
      canAddUsers,
      enableEdit: canEditUsers,
      users: replies?.users,
    });
  }

  protected logOut(): Promise<void> {
    return this.#auth.logOut();
  }
}
