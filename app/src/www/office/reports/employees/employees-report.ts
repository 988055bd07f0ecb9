/*
 * Hosts the employee report tabs and the controls around them. When a tab is shown, showTab
 * records it and its path, resets the filters for it and asks it to load; the path then decides
 * which controls are offered. The tabs read the same EmployeeReportFilters instance, which this
 * component provides, so an update means no more than telling the current tab to load again.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { ActivatedRoute, RouterOutlet } from '@angular/router';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { KeptInView } from '@shared/directives/kept-in-view';
import { ExportMenu } from '@shared/file-export/export-menu';
import type { ExportFormat } from '@shared/file-export/file-export-provider';
import { KIT } from '@shared/kit';
import { MultiStorePicker } from '@shared/store-pickers/multi-store-picker';
import { ChartSwitch } from '../frame/chart-switch';
import { ReportControls } from '../frame/report-controls';
import { ReportToolbar } from '../frame/report-toolbar';
import { injectIsPhone } from '../frame/view-width';
import { employeeLinks } from '../menu/sheet-links';
import { IntervalSelector } from '../periods/interval-selector';
import { EmployeeReportFilters } from './employee-report-filters';
import type { EmployeeTab } from './employee-tab';

type Control = 'kind' | 'interval' | 'employee' | 'name' | 'stores' | 'active' | 'export' | 'chart';

/** What each tab offers besides the days, by its path. */
const CONTROLS: Partial<Record<string, Control[]>> = {
  productivity: ['stores', 'active', 'export'],
  emptransactions: ['interval', 'employee', 'active'],
  empprocesses: ['interval', 'employee', 'active', 'chart'],
  emptimesheets: ['name', 'stores', 'active', 'export'],
  empcomparison: ['kind', 'stores', 'chart'],
};

@Component({
  selector: 'employees-report',
  imports: [
    ChartSwitch,
    ExportMenu,
    IntervalSelector,
    KeptInView,
    KIT,
    MultiStorePicker,
    ReportControls,
    ReportToolbar,
    RouterOutlet,
  ],
  providers: [EmployeeReportFilters],
  templateUrl: './employees-report.html',
  styleUrl: './employees-report.scss',
  host: { class: 'page' },
})
export class EmployeesReport {
  protected readonly filters = inject(EmployeeReportFilters);
  protected readonly state = inject(StateProvider);
  protected readonly isPhone = injectIsPhone();
  readonly #route = inject(ActivatedRoute);
  readonly #toasts = inject(ToastProvider);

  protected readonly tab = signal<EmployeeTab<unknown> | undefined>(undefined);
  protected readonly activeReport = signal('');
  /**
   * Worked out once, when the page is created. The last segment of a link becomes the tab's path:
   * a link ending in '/empprocesses' gives 'empprocesses'.
   */
  protected readonly tabLinks = employeeLinks({ withProcesses: this.state.enableProgressTracking })
    .filter(({ link }) => this.state.currentStoreUser?.checkAccess(link, false))
    .map(({ label, link }) => ({ label, path: link.slice(link.lastIndexOf('/') + 1) }));
  /**
   * The selected employee stays in the list even when inactive, or the current selection would
   * have no entry in it.
   */
  protected readonly employees = computed(() =>
    (this.state.Company?.Users ?? []).filter(
      ({ IsActive, UserId }) => IsActive || !this.filters.activeOnly() || UserId === this.filters.selectedUserId(),
    ),
  );
  protected readonly activeLabel = computed(() => {
    if (!this.filters.activeOnly()) return 'All employees';
    return this.activeReport() === 'emptimesheets' ? 'Working employees' : 'Active employees';
  });

  protected offers(control: Control): boolean {
    // An unknown path, or no open tab, offers nothing.
    return !!CONTROLS[this.activeReport()]?.includes(control);
  }

  protected showTab(tab: EmployeeTab<unknown> | undefined): void {
    this.tab.set(tab);
    this.activeReport.set((tab && this.#route.firstChild?.routeConfig?.path) ?? '');
    if (!tab) return;
    // Resetting comes before loading, so the first query already uses the days and the interval
    // that the new tab starts on.
    this.filters.enterTab();
    this.updateReport();
  }

  protected export(format: ExportFormat): void {
    const tab = this.tab();
    // A tab that has figures but no export method does nothing here; the toast is for a missing
    // tab or one whose figures are not ready.
    if (tab?.hasFigures()) tab.export?.(format);
    else this.#toasts.toastError('The report has not been loaded.');
  }

  protected updateReport(): void {
    void this.tab()?.updateReport();
  }
}
