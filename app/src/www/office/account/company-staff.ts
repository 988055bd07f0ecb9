import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { PageAccess } from '@core/access/page-access';
import { LogProvider } from '@core/log/log-provider';
import { joinRoute } from '@core/routing/join-route';
import { GlobalsProvider } from '@core/session/globals-provider';
import { StoreItems } from '@core/session/store-items';
import { StateProvider } from '@core/state/state-provider';
import type { Role } from '@model/access/role';
import type { StoreUser } from '@model/access/store-user';
import type { User } from '@model/company/user';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';

/** The pages whose rights also guard the tabs and dialogs that do their work elsewhere. */
type Page = 'users' | 'roles' | 'extrafields';

/**
 * The state holds a store user up to three times, each with its own copy of the user and the role, and the PIN pad reads
 * those. Whatever the back-end has saved goes through here, so that every copy follows.
 */
@Injectable({ providedIn: 'root' })
export class CompanyStaff {
  readonly #access = inject(PageAccess);
  readonly #factory = inject(ModelFactory);
  readonly #globals = inject(GlobalsProvider);
  readonly #localCopy = inject(StoreItems);
  readonly #log = inject(LogProvider);
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);

  /** Whether the user at the counter may open the page. */
  mayManage(page: Page): boolean {
    // A role changes in place, and the company publishes it.
    const { Company, currentStoreUser } = this.#state;
    return !!Company && !!currentStoreUser?.checkAccess(`account/${page}`, false);
  }

  /** In the order of the company's stores. */
  membershipsOf(userId: string): StoreUser[] {
    const all = this.#state.Company?.Stores.flatMap(({ StoreUsers }) => StoreUsers) ?? [];
    return all.filter(({ UserId }) => UserId === userId);
  }

  /** Gives the company's record of the user. */
  userSaved(row: Pick<User, 'UserId'>): User {
    const company = this.#state.Company;
    const known = company?.Users.find(({ UserId }) => UserId === row.UserId);
    const user = filled(known ?? this.#factory.createUser(), row);
    if (company && !known) company.Users = [...company.Users, user];
    for (const copy of this.#copies()) if (copy.UserId === row.UserId) copy.User.updateFrom(row);
    this.#publish();
    return user;
  }

  roleSaved(role: Role): void {
    for (const copy of this.#copies()) {
      if (copy.RoleId !== role.RoleId) continue;
      copy.Role = filled(this.#factory.createRole(), role);
      this.#log.log(`User's role updated for ${copy.User.DisplayName}`);
    }
    this.#publish();
  }

  /** The row brings no role and no user, so each copy looks them up by their keys. */
  storeUserSaved(row: Pick<StoreUser, 'StoreUserId' | 'StoreId' | 'UserId'>): StoreUser {
    const made = () => filled(this.#factory.createStoreUser(), row);
    for (const holder of this.#holdersOf(row.StoreId)) {
      // In place, because the user at the counter is one of these records.
      const known = holder.StoreUsers.find(({ StoreUserId }) => StoreUserId === row.StoreUserId);
      known?.updateFrom(row);
      holder.StoreUsers = known ? [...holder.StoreUsers] : [...holder.StoreUsers, made()];
    }
    const saved = made();
    this.#state.soleUser = undefined;
    if (this.#state.mayWorkHere(saved)) this.#state.syncUserStoreListOnAdd(saved);
    else this.#state.syncUserStoreListOnRemove(row.UserId, row.StoreId);
    this.#publish();
    return saved;
  }

  storeUserRemoved({ StoreUserId, StoreId, UserId }: StoreUser): void {
    for (const holder of this.#holdersOf(StoreId))
      holder.StoreUsers = holder.StoreUsers.filter((each) => each.StoreUserId !== StoreUserId);
    this.#state.syncUserStoreListOnRemove(UserId, StoreId);
    this.#publish();
  }

  /** The records that list the store's users; without a store, those of all stores. */
  #holdersOf(storeId?: string): { StoreUsers: StoreUser[] }[] {
    const { Company, Store } = this.#state;
    if (!Company || !Store) return [];
    return [Company, ...[Store, ...Company.Stores].filter(({ StoreId }) => !storeId || StoreId === storeId)];
  }

  #copies(): StoreUser[] {
    return this.#holdersOf().flatMap(({ StoreUsers }) => StoreUsers);
  }

  #publish(): void {
    this.#state.refreshCompany();
    this.#state.refreshStore();
    this.#localCopy.refreshLocalCopy();
    this.#applyToCounter();
  }

  /** The change may have cost the user at the counter this very page, or their place in the store. */
  #applyToCounter(): void {
    const state = this.#state;
    const user = state.currentStoreUser;
    if (!user) return;
    this.#globals.updateMenus();
    const stillWorksHere = state.Store?.StoreUsers.includes(user) && user.IsActive && user.User.IsActive;
    if (stillWorksHere && this.#access.mayOpen(user, this.#router.url)) return;
    const openPage = stillWorksHere ? this.#access.firstPage(user) : undefined;
    if (!openPage) state.currentStoreUser = undefined;
    void this.#router.navigateByUrl(openPage ?? joinRoute(state.appRoot, 'pin'));
  }
}
