/*
 * Shows the reports the user may open as a menu, where two entries open a bottom sheet of further
 * links. The menu gets its links from the state, and a map from link to action names the entries
 * that have a sheet. Each sheet's links pass an access check before they are shown.
 */
import { Component, computed, inject } from '@angular/core';
import { MatBottomSheet } from '@angular/material/bottom-sheet';
import { StateProvider } from '@core/state/state-provider';
import { KIT } from '@shared/kit';
import { LinkMenu } from '@shared/link-menu/link-menu';
import { EmployeeReportsMenu, type SheetLink } from './employee-reports-menu';
import { CUSTOMER_LINKS, employeeLinks } from './sheet-links';

@Component({
  selector: 'reports-menu',
  imports: [KIT, LinkMenu],
  template: `
    <link-menu heading="Reports" [links]="links()" [actions]="sheets">
      <empty-state icon="bar_chart" heading="No reports" message="Your role has no reports to open." />
    </link-menu>
  `,
  host: { class: 'page' },
})
export class ReportsMenu {
  /**
   * Must stay the first field: the paths below read the application root from it while the fields
   * are being initialised.
   */
  readonly #state = inject(StateProvider);
  readonly #sheet = inject(MatBottomSheet);
  readonly #emReportsLink = `${this.#state.appRoot}reports/employees`;
  readonly #cusReportsLink = `${this.#state.appRoot}reports/customers`;
  readonly #multiStore = `${this.#state.appRoot}reports/multistore`;

  /**
   * Leaves out the multi-store report unless the company has more than one store. With no company
   * loaded the count is 0, so the entry is hidden then too.
   */
  protected readonly links = computed(() => {
    const hasSeveralStores = (this.#state.Company?.Stores.length ?? 0) > 1;
    return this.#state.reportsLinks.filter(({ Url }) => hasSeveralStores || Url !== this.#multiStore);
  });
  /**
   * The keys must equal the Url of the menu entries, application root included, or the entry finds
   * no action.
   */
  protected readonly sheets = {
    [this.#emReportsLink]: () => this.#openEmployeeReportsMenu(),
    [this.#cusReportsLink]: () => this.#openCustomersReportsMenu(),
  };

  #openEmployeeReportsMenu(): void {
    this.#openSheet('Employee reports', employeeLinks({ withProcesses: this.#state.enableProgressTracking }));
  }

  #openCustomersReportsMenu(): void {
    this.#openSheet('Customer reports', CUSTOMER_LINKS);
  }

  #openSheet(ariaLabel: string, links: SheetLink[]): void {
    const { appRoot, currentStoreUser } = this.#state;
    // Access is checked on the path without the application root, which is added only afterwards.
    // With no current store user nothing passes, and the sheet opens with its empty message.
    const allowed = links
      .filter(({ link }) => currentStoreUser?.checkAccess(link, false))
      .map((entry) => ({ ...entry, link: appRoot + entry.link }));
    this.#sheet.open(EmployeeReportsMenu, { ariaLabel }).componentRef?.setInput('links', allowed);
  }
}
