/*
 * Lists the company's users beside the form of the selected one. The selection and the edited copy
 * live in UserSettingsService, so this page sets the selection and the form works on what follows
 * from it. Saving goes through the form and its checks, whereas activation sends a change of its
 * own. The first active user is selected on opening, and again when the selected one is
 * deactivated.
 */
import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { escapeHtml } from '@core/utilities/escape-html';
import type { User } from '@model/company/user';
import { KIT } from '@shared/kit';
import { showFault } from '@shared/records/show-fault';
import type { SidenavItem } from '@shared/sidenav-selector/sidenav-item';
import { SidenavSelector } from '@shared/sidenav-selector/sidenav-selector';
import { CompanyStaff } from '../company-staff';
import { StoreAccess } from '../store-users/store-access';
import { UserOnboarding } from './user-onboarding';
import { UserSettings } from './user-settings';
import { UserSettingsService } from './user-settings-service';

/** The people who sign in to the company. Nobody is deleted: a user leaves by deactivation or by losing every store. */
@Component({
  selector: 'users-list',
  imports: [KIT, SidenavSelector, UserSettings],
  templateUrl: './users-list.html',
  host: { class: 'page' },
})
export class UsersList {
  readonly #access = inject(StoreAccess);
  readonly #dialogs = inject(DialogProvider);
  readonly #staff = inject(CompanyStaff);
  readonly #toasts = inject(ToastProvider);
  protected readonly onboarding = inject(UserOnboarding);
  protected readonly state = inject(StateProvider);
  protected readonly users = inject(UserSettingsService);
  private readonly form = viewChild(UserSettings);

  protected readonly nameFilter = signal('');
  protected readonly showAllUsers = signal(false);
  /**
   * An inactive user appears only while showAllUsers is on, and must still match the filter. Each
   * entry carries the company's own record, not a copy.
   */
  protected readonly navItems = computed<SidenavItem<User>[]>(() =>
    (this.state.Company?.Users ?? [])
      .filter((user) => (user.IsActive || this.showAllUsers()) && matches(user, this.nameFilter()))
      .map((user) => ({
        icon: 'person',
        title: user.DisplayName || user.UserName,
        subTitle: user.JobTitle ?? '',
        lineThrough: !user.IsActive,
        object: user,
      })),
  );

  constructor() {
    this.#selectFirstActive();
  }

  protected async saveUser(): Promise<void> {
    const form = this.form();
    // Without a drawn form the test also succeeds, and the call ends with nothing done. Below this
    // line the form is known to exist.
    if (!form?.userInput().invalid) return void (await form?.saveClicked());
    form.userInput().control.markAllAsTouched();
    this.#toasts.toastError('Please enter all the required fields');
    showFault();
  }

  protected async toggleActivation(user: User): Promise<void> {
    // The flipped flag travels as a change beside a copy. The given user is not assigned to here,
    // so a refused save leaves its flag as it was.
    const saved = await this.users.save(this.users.copyOf(user), { changes: { IsActive: !user.IsActive } });
    if (!saved) return;
    this.#toasts.toast(`User ${saved.IsActive ? 'activated' : 'deactivated'} successfully`);
    // Compares objects and not keys. If the selection has moved to another object during the save,
    // it is left alone.
    if (this.users.selectedUser() !== user) return;
    if (saved.IsActive) this.users.selectedUser.set(saved);
    else this.#selectFirstActive();
  }

  protected async removeFromAllStores({ UserId, DisplayName }: User): Promise<void> {
    const name = DisplayName || 'this user';
    const isConfirmed = await this.#dialogs.confirm({
      title: `Remove ${name} from all stores?`,
      text: `Are you sure you want to remove ${escapeHtml(name)}  and all schedules from all stores?`,
      yes: 'Yes, remove from all',
    });
    // Read after the answer, so that memberships which changed while the question was open are
    // taken as they are now.
    const memberships = this.#staff.membershipsOf(UserId);
    if (!isConfirmed || !memberships.length) return;

    // toReversed gives a copy, so a list that shrinks with each removal cannot make the loop skip
    // an entry. The first failure ends the loop and nothing is put back: if the second of three
    // removals fails, one store is gone and two remain.
    for (const storeUser of memberships.toReversed()) {
      if (!(await this.#access.remove(storeUser))) return;
      this.#toasts.toast(`User removed from ${this.#access.storeOf(storeUser)?.Name}`);
    }
    this.#toasts.toast('Successfully removed user access from all stores');
  }

  #selectFirstActive(): void {
    // Without a company or an active user this selects nothing, which also clears the edited copy.
    this.users.selectedUser.set(this.state.Company?.Users.find(({ IsActive }) => IsActive));
  }
}

/**
 * Upper and lower case are treated alike, and a part of one text is enough: "smi" finds the
 * LastName "Smith". An empty filter is tested first, as a user with none of the four texts would
 * otherwise drop out of the unfiltered list.
 */
function matches({ FirstName, LastName, DisplayName, Email }: User, filter: string): boolean {
  const wanted = filter.toLocaleLowerCase();
  return (
    !wanted || [FirstName, LastName, DisplayName, Email].some((text) => text?.toLocaleLowerCase().includes(wanted))
  );
}
