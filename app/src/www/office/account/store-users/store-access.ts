import { inject, Injectable } from '@angular/core';
import { DialogProvider, type Question } from '@core/dialogs/dialog-provider';
import { resultOf } from '@core/dialogs/dialog-result';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import type { StoreUser } from '@model/access/store-user';
import type { User } from '@model/company/user';
import { ModelFactory } from '@model/model-factory';
import type { Store } from '@model/store/store';
import { TranslateService } from '@ngx-translate/core';
import { RecordWriter } from '@shared/records/record-writer';
import { firstValueFrom } from 'rxjs';
import { CompanyStaff } from '../company-staff';
import { NewEditStoreUser } from './new-edit-store-user';

const NOT_REMOVED = 'Cannot remove user from the store.';
const LAST_ADMINISTRATOR = 'The company must keep one active user who may open the users and the roles.';
const READING_MS = 6000;

/** Gives a user access to a store, changes it and takes it away, for every page that offers it. */
@Injectable({ providedIn: 'root' })
export class StoreAccess {
  readonly #busy = inject(Busy);
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #log = inject(LogProvider);
  readonly #staff = inject(CompanyStaff);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #translate = inject(TranslateService);
  readonly #writer = inject(RecordWriter);

  userInStore(userId: string, storeId: string): boolean {
    return this.#staff.membershipsOf(userId).some(({ StoreId }) => StoreId === storeId);
  }

  /** Tells whether the user can still be added to the store, and says so when not. */
  checkIsNew({ UserId, DisplayName: name }: User, storeId: string): boolean {
    if (!this.userInStore(UserId, storeId)) return true;
    this.#toasts.toast(this.#translate.instant('ACCOUNTSETTINGS.STORES.USERALREADYEXISTS', { name }) as string);
    return false;
  }

  /** Tells whether the user was added. */
  async add(user: User, storeId: string): Promise<boolean> {
    if (!this.checkIsNew(user, storeId)) return false;
    const draft = Object.assign(this.#factory.createStoreUser(), {
      StoreId: storeId,
      UserId: user.UserId,
      User: user,
      RoleId: this.#state.Company?.Roles.find(({ enableSelection }) => enableSelection)?.RoleId,
      DefaultPage: 'transact',
    });
    if (!(await this.#askAndSave(draft))) return false;
    await this.#askForMissingPin(draft);
    return true;
  }

  async edit(storeUser: StoreUser): Promise<void> {
    await this.#askAndSave(this.#writer.open(storeUser));
  }

  /** Asks first, and never empties a store. Tells whether the user was removed. */
  async confirmAndRemove(storeUser: StoreUser, question: Question): Promise<boolean> {
    if (this.storeOf(storeUser)?.StoreUsers.length === 1) {
      this.#toasts.toastError('Cannot remove the last user from a store.');
      return false;
    }
    return (await this.#dialogs.confirm(question)) && this.remove(storeUser);
  }

  async remove(storeUser: StoreUser): Promise<boolean> {
    const reply = await this.#busy.during(storeUser.delete(storeUser.StoreUserId));
    if (reply) this.#staff.storeUserRemoved(storeUser);
    else
      this.#toasts.toastError(reply === false ? `${NOT_REMOVED} ${LAST_ADMINISTRATOR}` : NOT_REMOVED, '', READING_MS);
    return !!reply;
  }

  storeOf({ StoreId }: StoreUser): Store | undefined {
    return this.#state.Company?.Stores.find((store) => store.StoreId === StoreId);
  }

  /** Whoever worked here alone may have no PIN, and the newcomer could then take their place by pressing "OK". */
  async #askForMissingPin(newcomer: StoreUser): Promise<void> {
    const colleague = this.storeOf(newcomer)?.StoreUsers.find(({ Pin }) => !Pin);
    if (!colleague) return;
    const edited = this.edit(colleague);
    // Any sooner, the dialog would hide it.
    this.#toasts.toast(`${colleague.User.DisplayName} now needs a PIN too.`, '', READING_MS);
    await edited;
  }

  /** After a refusal, such as of a PIN that another till has just given out, the dialog comes back with its entries. */
  async #askAndSave(draft: StoreUser): Promise<boolean> {
    while (this.#staff.mayManage('users') && (await this.#ask(draft))) {
      this.#log.log('Saving store user...');
      const saved = await this.#writer.save(draft, {
        send: (storeUser) => withoutParts(storeUser).save(true),
        keep: (row) => this.#staff.storeUserSaved(row),
      });
      if (saved) return true;
    }
    return false;
  }

  #ask(currentStoreUser: StoreUser): Promise<StoreUser | undefined> {
    const dialog = this.#dialogs.openFullScreenNarrowVarHeight<NewEditStoreUser, StoreUser>(NewEditStoreUser);
    const names = {
      storeName: this.storeOf(currentStoreUser)?.Name,
      userDisplayName: currentStoreUser.User.DisplayName,
    };
    return firstValueFrom(resultOf(dialog, { currentStoreUser, ...names }));
  }
}

/** The user and the role are records of their own. */
function withoutParts(storeUser: StoreUser): StoreUser {
  for (const part of ['User', 'Role']) Reflect.deleteProperty(storeUser, part);
  return storeUser;
}
