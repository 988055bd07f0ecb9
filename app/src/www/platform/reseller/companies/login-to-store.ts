import { afterNextRender, Component, computed, inject, input, signal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { LocalKey } from '@core/databases/local-key';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import type { LogInReply } from '@core/session/auth-provider';
import { HandOver } from '@core/session/hand-over';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import type { Role } from '@model/access/role';
import type { StoreUser } from '@model/access/store-user';
import type { Company } from '@model/company/company';
import { fillAll } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Store } from '@model/store/store';
import { KIT } from '@shared/kit';
import { LatestLoad } from '@shared/load-state/latest-load';
import { firstValueFrom } from 'rxjs';
import { ResellerAppService } from '../reseller-app-service';

/** Asks as which of a client store's users to work, and enters the store. */
@Component({
  selector: 'loginToStore',
  imports: [KIT],
  templateUrl: './login-to-store.html',
  styles: '.card { inline-size: min(100%, 430px); margin-inline: auto; }',
  host: { class: 'dialog' },
})
export class LoginToStore {
  readonly currentCompany = input.required<Company>();
  readonly currentStore = input.required<Store>();

  readonly #busy = inject(Busy);
  readonly #dialog = inject(MatDialogRef);
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #handOver = inject(HandOver);
  readonly #http = inject(HttpServiceProvider);
  readonly #keys = inject(LocalStorageProvider);
  readonly #service = inject(ResellerAppService);
  readonly #toasts = inject(ToastProvider);
  protected readonly state = inject(StateProvider);

  readonly #roles = signal<Role[]>([]);
  protected readonly roles = computed(() => {
    const showsHidden = this.#service.resellerUserRole()?.canAccessUsersWithHiddenRoles;
    return this.#roles().filter((role) => showsHidden === true || role.enableSelection);
  });
  /** Undefined until those of the chosen role have come. */
  protected readonly users = signal<StoreUser[] | undefined>(undefined);
  protected readonly selectedRoleId = signal('');
  protected readonly selectedUserId = signal<string | undefined>(undefined);
  protected readonly rolesLoad = new LatestLoad();
  readonly #usersLoad = new LatestLoad();

  constructor() {
    afterNextRender(() => void this.loadRoles());
  }

  protected async loadRoles(): Promise<void> {
    const rows = await this.rolesLoad.run(this.#service.getCompanyRoles(this.currentCompany().CompanyId));
    this.#roles.set(fillAll(this.#factory.createRole, rows));
  }

  protected async loadUsers(roleId: string): Promise<void> {
    this.selectedRoleId.set(roleId);
    this.#offer(undefined);
    const rows = await this.#usersLoad.run(this.#service.getStoreUsersByRoleId(this.currentStore().StoreId, roleId));
    if (rows) this.#offer(fillAll(this.#factory.createStoreUser, rows));
  }

  protected async loginToStore(): Promise<void> {
    if (this.state.IsBusy) return;
    await this.#busy.during(this.#enter());
  }

  protected close(): void {
    this.#dialog.close();
  }

  #offer(users: StoreUser[] | undefined): void {
    this.users.set(users);
    this.selectedUserId.set(users?.at(0)?.UserId);
  }

  async #enter(): Promise<void> {
    const state = this.state;
    const [storeId, companyId] = [this.currentStore().StoreId, this.currentCompany().CompanyId];
    const path = `jwt/GetResellerToken?${toQuery({ storeId, companyId, userId: this.selectedUserId() })}`;
    state.Store = state.Company = undefined;
    state.userStoreList = [];
    await firstValueFrom(this.#keys.removeItem(LocalKey.StoreId));
    await this.#noteResellerUser(this.#keys.Token?.UserId ?? '');

    const { reply } = await firstValueFrom(this.#http.send<LogInReply>({ method: 'GET', path, retryOnFailure: false }));
    this.#dialogs.closeAll();
    if (await this.#handOver.enter(reply?.access_token, 'transact/cart')) return;
    await this.#noteResellerUser('');
    this.#toasts.toastError('The store could not be opened. Please try again.');
  }

  /** While it is set, the shell offers the way back. */
  async #noteResellerUser(userId: string): Promise<void> {
    this.state.resellerUserId = userId;
    await firstValueFrom(this.#keys.setItem(LocalKey.ResellerUserId, userId), { defaultValue: null });
  }
}
