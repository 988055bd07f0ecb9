import { inject, type Signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { StateProvider } from '@core/state/state-provider';
import { StorageProvider } from '@core/storage/storage-provider';
import { fillAll } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { ResellerDemoBusiness } from '@model/reseller/reseller';
import { map } from 'rxjs';

/** The businesses that the company's reseller offers: nothing while they load, none after a failure. */
export function loadDemoBusinesses(): Signal<ResellerDemoBusiness[] | undefined> {
  const { createResellerDemoBusiness } = inject(ModelFactory);
  const resellerId = inject(StateProvider).Company?.ResellerId ?? '';
  const reply = inject(StorageProvider).getCollection<object[]>('ResellerDemoBusinesses', resellerId, '');
  return toSignal(reply.pipe(map((rows) => fillAll(createResellerDemoBusiness, Array.isArray(rows) ? rows : []))));
}
