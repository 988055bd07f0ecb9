/*
 * Serves the roster page at the empty path and provides the ScheduleService that the roster below
 * it injects.
 */
import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { ScheduleService } from './schedule-service';
import { WorkingHours } from './working-hours';

export const WORKING_HOURS_ROUTES: Routes = [
  { path: '', providers: [SHARED_PROVIDERS, ScheduleService], children: [{ path: '', component: WorkingHours }] },
];
