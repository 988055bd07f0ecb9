/*
 * Puts the roster on a page with a toolbar, as soon as there is a current store user. The
 * toolbar's export menu calls the roster's public methods through the template variable, and the
 * user's role decides whether shifts can be edited.
 */
import { Component, inject } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { ExportMenu } from '@shared/file-export/export-menu';
import { KIT } from '@shared/kit';
import { Schedule } from './schedule';

@Component({
  selector: 'working-hours',
  imports: [ExportMenu, KIT, Schedule],
  template: `
    @if (state.currentStoreUser; as user) {
      <back-toolbar backUrl="tools/menu">
        Weekly roster / working hours
        <export-menu endItems class="only-xs" (csv)="roster.exportToCsv()" (excel)="roster.exportToExcel()" />
      </back-toolbar>
      <schedule #roster [enableEdit]="!!user.Role.canEditStaffSchedule" />
    }
  `,
  host: { class: 'page' },
})
export class WorkingHours {
  protected readonly state = inject(StateProvider);
}
