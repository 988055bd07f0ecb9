import { Injectable, Pipe, type PipeTransform } from '@angular/core';
import { compareStatuses, type DatedStatus } from '../transaction/statuses/status-order';

/** Sorts statuses in place: oldest first with direction -1, newest first with 1. */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'dateorder' })
export class DateOrderPipe implements PipeTransform {
  transform<T extends DatedStatus>(statuses: T[], direction: 1 | -1): T[] {
    return statuses.sort((a, b) => -direction * compareStatuses(a, b));
  }
}
