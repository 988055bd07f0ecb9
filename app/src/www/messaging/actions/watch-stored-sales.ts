import { inject, Injector } from '@angular/core';
import { StorageProvider } from '@core/storage/storage-provider';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';

/**
 * Lets the messages that wait follow each sale that is stored, whoever stores it, for as long as the application runs. Their
 * code is fetched when the first one may have to: the PIN pad must not wait for it.
 */
export function watchStoredSales(): void {
  const [injector, factory] = [inject(Injector), inject(ModelFactory)];
  inject(StorageProvider).storedSales.subscribe(({ row, sent }) => {
    const before = sent?.told;
    if (!before?.customerId) return;
    const order = filled(factory.createTransaction(), row);
    if (JSON.stringify(order.told) === JSON.stringify(before)) return;
    void import('./waiting-messages').then(({ WaitingMessages }) =>
      injector.get(WaitingMessages).follow(order, before),
    );
  });
}
