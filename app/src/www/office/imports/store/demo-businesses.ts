/*
 * Requests the list of businesses on construction and keeps it, with its load status, in two
 * signals for a template to read. It calls inject(), so it must be constructed in an injection
 * context, such as a component's field initializer.
 */
import { inject, signal } from '@angular/core';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { StateProvider } from '@core/state/state-provider';
import { fillAll } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { ResellerDemoBusiness } from '@model/reseller/reseller';
import type { LoadStatus } from '@shared/load-state/load-state';
import { firstValueFrom } from 'rxjs';

/** The businesses that the company's reseller offers. Made while a component is, which it loads them for. */
export class DemoBusinesses {
  readonly list = signal<ResellerDemoBusiness[]>([]);
  readonly status = signal<LoadStatus>('loading');

  readonly #factory = inject(ModelFactory);
  readonly #http = inject(HttpServiceProvider);
  /**
   * Read once, so a later change of company needs a new instance.
   */
  readonly #resellerId = inject(StateProvider).Company?.ResellerId;

  constructor() {
    void this.load();
  }

  /**
   * Can be called again to retry; after a failure the former list stays.
   */
  async load(): Promise<void> {
    this.status.set('loading');
    const path = `ResellerDemoBusinesses${this.#resellerId ? `/${this.#resellerId}` : ''}`;
    const call = this.#http.send<object[]>({ method: 'GET', path, reportFailure: false });
    const { kind, reply } = await firstValueFrom(call);
    if (kind === 'answered') this.list.set(fillAll(this.#factory.createResellerDemoBusiness, reply ?? []));
    this.status.set(kind === 'answered' ? 'ready' : 'failed');
  }
}
