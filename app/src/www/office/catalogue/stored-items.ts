import { ChangeDetectorRef, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Item } from '@model/catalogue/item';
import { fillAll } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { firstValueFrom, interval, merge, mergeMap, type Observable } from 'rxjs';
import { HeldItems } from './held-items';

const ASK_EVERY_MS = 10_000;

/** For a component that shows a stock: nobody announces what the tills sell. Asks at each cue, and every few seconds. */
export function followStock(cue: Observable<unknown>, ask: () => Promise<void>): void {
  const view = inject(ChangeDetectorRef);
  merge(cue, interval(ASK_EVERY_MS))
    .pipe(mergeMap(ask), takeUntilDestroyed())
    .subscribe(() => view.markForCheck());
}

/** The company's items as the back-end has them now. */
@Injectable({ providedIn: 'root' })
export class StoredItems {
  readonly #factory = inject(ModelFactory);
  readonly #held = inject(HeldItems);
  readonly #http = inject(HttpServiceProvider);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);

  /** By their ids; nothing when the call fails. */
  async find(itemIds: string[]): Promise<Map<string, Item> | undefined> {
    if (!itemIds.length) return new Map();
    const { kind, reply } = await firstValueFrom(
      this.#http.send<Pick<Item, 'CompanyId'>[]>({
        method: 'POST',
        path: 'Items/ByItemIds',
        body: itemIds,
        reportFailure: false,
      }),
    );
    if (kind !== 'answered' || !reply) return undefined;
    const rows = reply.filter(({ CompanyId }) => CompanyId === this.#state.Company?.CompanyId);
    return new Map(this.#log.muted(() => fillAll(this.#factory.createItem, rows)).map((item) => [item.ItemId, item]));
  }

  /** Counts those of the items that are counted, for this device too. */
  async renewStock(items: readonly Item[]): Promise<void> {
    const counted = items.filter(({ StockTracking }) => StockTracking);
    const stored = await this.find(counted.map(({ ItemId }) => ItemId));
    if (stored?.size) this.#held.takeStock([...stored.values()]);
  }
}
