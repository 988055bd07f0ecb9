/*
 * Supplies the shared record list with what is particular to roles: where they come from, how a
 * row looks, and the texts for an incomplete form and for deletion. A saved role is passed on to
 * CompanyStaff. One instance serves the whole app, so a selection made on one page is seen on the
 * next.
 */
import { inject, Injectable } from '@angular/core';
import { escapeHtml } from '@core/utilities/escape-html';
import type { Role } from '@model/access/role';
import { RecordList } from '@shared/records/record-list';
import { CompanyStaff } from '../company-staff';

@Injectable({ providedIn: 'root' })
export class RoleSettingsService extends RecordList<Role> {
  readonly #staff = inject(CompanyStaff);

  /**
   * These are second names for the inherited members, not copies: setting selectedRole sets
   * `selected`.
   */
  readonly selectedRole = this.selected;
  readonly editingRole = this.editing;
  protected override readonly incompleteText = 'Please enter all required data.';

  addRole(Name: string) {
    return this.add(Object.assign(this.modelFactory.createRole(), { Name }));
  }

  deleteRole(role: Role): Promise<boolean> {
    const text = `Are you sure you want to delete "${escapeHtml(role.Name)}" role permanently?`;
    return this.delete(role, {
      confirm: { title: 'Confirm Delete', text, yes: 'Yes, delete' },
      refused: 'This role is being used by one of the store users and cannot be deleted.',
    });
  }

  protected records(): Role[] {
    // Without a company the list is empty.
    return this.state.Company?.Roles ?? [];
  }

  protected rowOf(role: Role) {
    return { icon: 'key', title: role.Name };
  }

  protected override afterSave(role: Role): void {
    this.#staff.roleSaved(role);
  }
}
