/*
 * Shows the form for one role on a page of its own. The constructor looks the role up in the
 * company and selects it in the shared service, whose editingRole then fills the form. An unknown
 * id leads to the list of roles, and so does a successful save while the user is still on this
 * page.
 */
import { Component, inject } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { joinRoute } from '@core/routing/join-route';
import { stillHere } from '@core/routing/still-here';
import { StateProvider } from '@core/state/state-provider';
import { KIT } from '@shared/kit';
import { sameId } from '@shared/records/same-id';
import { RoleSettings } from './role-settings';
import { RoleSettingsService } from './role-settings-service';

/** The form alone, for the role whose `Id` is in the address. */
@Component({
  selector: 'role-page',
  imports: [KIT, RoleSettings],
  template: `
    <back-toolbar backUrl="account/roles">Role</back-toolbar>
    <div class="page-content narrow">
      @if (roles.editingRole(); as role) {
        <role-settings [currentRole]="role" (enterPressed)="save()" />
      }
    </div>
  `,
  host: { class: 'page' },
})
export class RolePage {
  readonly #isStillHere = stillHere();
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);
  protected readonly roles = inject(RoleSettingsService);

  constructor() {
    const id = inject(ActivatedRoute).snapshot.paramMap.get('id');
    // With no company there is no role either, which also ends at the list.
    const role = this.#state.Company?.Roles.find(({ Id }) => sameId(Id, id));
    // Set even when nothing was found: the service outlives this page and would otherwise still
    // hold the role selected before.
    this.roles.selectedRole.set(role);
    if (!role) this.#showList();
  }

  protected async save(): Promise<void> {
    // Whoever has closed the roles to themselves is on the way to another page, too.
    if ((await this.roles.save()) && (await this.#isStillHere())) this.#showList();
  }

  #showList(): void {
    // Replaces the address, so that the Back button does not return to a form that is finished or
    // was never shown.
    void this.#router.navigateByUrl(joinRoute(this.#state.appRoot, 'account/roles'), { replaceUrl: true });
  }
}
