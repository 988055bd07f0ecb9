import { Pipe, type PipeTransform } from '@angular/core';
import { dayjs } from '@core/utilities/dates';
import type { ApiKey } from '@model/access/credentials';

/** Leaves out the keys that are revoked or have expired. */
@Pipe({ name: 'apifilter' })
export class ApiFilterPipe implements PipeTransform {
  transform(keys: readonly ApiKey[], activeOnly: boolean): readonly ApiKey[] {
    if (!activeOnly) return keys;
    return keys.filter(({ RevokedAtUtc, ExpiresAt }) => !RevokedAtUtc && (!ExpiresAt || dayjs().isBefore(ExpiresAt)));
  }
}
