/*
 * Sorts a role's yes-or-no permissions into three tabs by their numeric type and narrows the
 * features by a search text. A change of the role or of the filter recomputes the tabs. The form
 * in the template is passed to the shared role service, so code outside this component can reach
 * it.
 */
import { Component, computed, effect, inject, input, output, signal, viewChild } from '@angular/core';
import { NgForm } from '@angular/forms';
import type { Role } from '@model/access/role';
import { TranslatePipe } from '@ngx-translate/core';
import { KIT } from '@shared/kit';
import { AccessPeriod } from './access-period';
import { PermissionTypePipe } from './permission-type-pipe';
import { RoleSettingsService } from './role-settings-service';

/** A role's name and its permissions. */
@Component({
  selector: 'role-settings',
  imports: [AccessPeriod, KIT, PermissionTypePipe, TranslatePipe],
  templateUrl: './role-settings.html',
  styleUrl: '../account.scss',
  host: { class: 'stack' },
})
export class RoleSettings {
  readonly currentRole = input.required<Role>();
  readonly enterPressed = output();
  private readonly form = viewChild(NgForm);

  readonly #labels = new PermissionTypePipe();
  protected readonly filter = signal('');
  protected readonly tabs = computed(() => {
    // Both ends are inclusive: 299 is a page, 300 and 399 are features, 400 is a notification. A
    // type below 1 shows on no tab.
    const between = (first: number, last: number) =>
      this.currentRole().BooleanPermissionsArray.filter(({ type }) => type >= first && type <= last);
    const wanted = this.filter().toLocaleLowerCase();
    const features = between(300, 399).filter(({ type }) =>
      this.#labels.transform(type).toLocaleLowerCase().includes(wanted),
    );
    return [
      { label: 'Features', title: 'FEATUREACCESS_TITLE', permissions: features, hasFilter: true },
      { label: 'Pages', title: 'PAGEACCESS_TITLE', permissions: between(1, 299) },
      { label: 'Notifications', title: 'NOTIFICATIONS_TITLE', permissions: between(400, Infinity) },
    ];
  });

  constructor() {
    const roles = inject(RoleSettingsService);
    // The view query gives undefined until the form has been rendered; the effect then runs again
    // and passes it on.
    effect(() => (roles.form = this.form()));
  }
}
