/*
 * Frames the customer reports: a title bar, the tabs that the user may open, and an outlet for the
 * chosen one. The chart tabs and this page meet in `CustomersReportUi`, whose `hasChart` decides
 * whether the title bar gets the export menu and chart switch. While the outlet is empty, a hint
 * to pick a tab takes its place.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { RouterLinkActive, RouterOutlet } from '@angular/router';
import { StateProvider } from '@core/state/state-provider';
import { KeptInView } from '@shared/directives/kept-in-view';
import { KIT } from '@shared/kit';
import { ReportToolbar } from '../frame/report-toolbar';
import { ChartTabViews } from './chart-tab-views';
import { CustomersReportUi } from './customers-report-ui';

/**
 * Each `link` is both the child route's path and the last part of the access key checked below, so
 * renaming one affects both.
 */
const TABS = [
  { label: 'New customers', link: 'newcustomers' },
  { label: 'New vs returning customers', link: 'newvsreturningcustomers' },
  { label: 'Accounts receivable', link: 'ar' },
  { label: 'List', link: 'list' },
];

@Component({
  selector: 'customers-report-page',
  imports: [ChartTabViews, KeptInView, KIT, ReportToolbar, RouterLinkActive, RouterOutlet],
  template: `
    <ng-template #views><chart-tab-views /></ng-template>
    <report-toolbar [views]="ui.hasChart() ? views : undefined">Customers report</report-toolbar>
    <nav
      mat-tab-nav-bar
      aria-label="Customer reports"
      disablePagination
      class="swiped"
      [mat-stretch-tabs]="false"
      [tabPanel]="panel"
    >
      @for (tab of tabs(); track tab.link) {
        <a
          #link="routerLinkActive"
          mat-tab-link
          routerLinkActive
          [routerLink]="tab.link"
          [active]="link.isActive"
          [keptInView]="link.isActive"
          >{{ tab.label }}</a
        >
      }
    </nav>
    <mat-tab-nav-panel #panel class="page">
      <router-outlet (activate)="hasOpenTab.set(true)" (deactivate)="hasOpenTab.set(false)" />
      @if (!hasOpenTab()) {
        <empty-state icon="groups" heading="Choose a report" message="Pick one of the tabs above." />
      }
    </mat-tab-nav-panel>
  `,
  host: { class: 'page' },
})
export class CustomersReportPage {
  readonly #state = inject(StateProvider);

  protected readonly ui = inject(CustomersReportUi);
  /**
   * Follows the outlet's activate and deactivate events, so it is false again as soon as a tab's
   * component is removed.
   */
  protected readonly hasOpenTab = signal(false);
  /**
   * Without a current user the check gives undefined, and no tab is shown.
   */
  protected readonly tabs = computed(() =>
    TABS.filter(({ link }) => this.#state.currentStoreUser?.checkAccess(`reports/customers/${link}`, false)),
  );
}
