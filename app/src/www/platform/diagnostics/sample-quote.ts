import { inject, Injectable } from '@angular/core';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Transaction } from '@model/transaction/transaction';
import { firstValueFrom } from 'rxjs';

/** The record in "json.json". It is a quote without payments, so that saving it changes no takings. */
@Injectable({ providedIn: 'root' })
export class SampleQuote {
  readonly #factory = inject(ModelFactory);
  readonly #http = inject(HttpServiceProvider);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);

  /** A new transaction of the store that is signed in; nothing when the file cannot be read. */
  async read(): Promise<Transaction | undefined> {
    const plainly = { viaProxy: false, withAuth: false, checkToken: false, retryOnFailure: false, logRequest: false };
    const { reply } = await firstValueFrom(
      this.#http.send<object>({ method: 'GET', path: 'assets/json.json', ...plainly }),
    );
    if (!reply) return undefined;
    this.#log.log(reply);
    return filled(this.#factory.createTransaction(), { ...reply, StoreId: this.#state.Store?.StoreId });
  }

  async save(): Promise<void> {
    await (await this.read())?.saveWithOutcome();
  }
}
