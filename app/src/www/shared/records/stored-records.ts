import { inject, Injectable } from '@angular/core';
import type { BackendCall } from '@core/http/backend-call';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { StateProvider } from '@core/state/state-provider';
import { dayjs, type Dayjs } from '@core/utilities/dates';
import { Utilities } from '@core/utilities/utilities';
import type { Entity } from '@model/entity';
import { firstValueFrom } from 'rxjs';
import { sameId } from './same-id';

export type Fields = Record<string, unknown>;

type Call = Pick<BackendCall, 'method' | 'path' | 'body'>;

interface CompanyAndStore {
  Company: Fields & { Users: Fields[]; Stores: { StoreUsers: Fields[] }[] };
  Store: Fields;
}

/** The records that do not come with the store, and the call that lists them. */
const CALLS: Partial<Record<string, (record: Fields) => Call>> = {
  Images: () => ({ method: 'GET', path: 'Images' }),
  Items: ({ ItemId }) => ({ method: 'POST', path: 'Items/ByItemIds', body: [ItemId] }),
  Pages: () => ({ method: 'GET', path: 'Pages' }),
  StoreItems: ({ ItemId }) => ({ method: 'GET', path: `Items/GetItemAvailability?itemId=${ItemId as string}` }),
  Subscribers: ({ IsRecurringTransaction }) => ({
    method: 'GET',
    path: `Subscribers/ContactSubscriptions/empty?recurring=${!!IsRecurringTransaction}`,
  }),
  TimeLogs: ({ UserId, LogDateTime, StoreIds }) => ({
    method: 'POST',
    path: 'EmployeesReport/QueryTimeLogsByStoreIds',
    body: { UserId, StoreIds, ...daysAround(dayjs(LogDateTime as Dayjs | undefined)) },
  }),
};

/** A clock-in may have been moved on its day. */
function daysAround(time: Dayjs) {
  return { FromDate: time.subtract(1, 'day').toISOString(), ToDate: time.add(1, 'day').toISOString() };
}

/** Reads a record as the back-end holds it now, which another device may have changed. */
@Injectable({ providedIn: 'root' })
export class StoredRecords {
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #state = inject(StateProvider);

  /** Its own fields. Undefined when the record is gone, and null when the back-end does not answer. */
  async find(record: Entity): Promise<Fields | null | undefined> {
    const call = CALLS[record.Controller];
    const rows = call
      ? await this.#ask<Fields[]>(call({ ...record, StoreIds: this.#storeIds }))
      : listIn(await this.#ask<CompanyAndStore>({ method: 'GET', path: 'Stores' }), record.Controller);
    const key = keyOf(record);
    return rows && rows.find((row) => sameId(row[keyNameOf(record)], key));
  }

  get #storeIds(): string[] | undefined {
    return this.#state.Company?.Stores.map(({ StoreId }) => StoreId);
  }

  async #ask<Reply>(call: Call): Promise<Reply | null> {
    if (!this.#connection.IsOnline) return null;
    const sending = this.#http.send<Reply>({ ...call, retryWithoutConnection: false, reportFailure: false });
    const { kind, reply } = await firstValueFrom(sending);
    return kind === 'answered' ? reply : null;
  }
}

function listIn(reply: CompanyAndStore | null, controller: string): Fields[] | null {
  if (!reply) return null;
  const { Company, Store } = reply;
  const StoreUsers = Company.Stores.flatMap((store) => store.StoreUsers);
  const lists = { ...Store, ...Company, Companies: [Company], Jwt: Company.Users, StoreUsers } as Fields;
  return (lists[controller] as Fields[] | undefined) ?? [];
}

export function keyNameOf({ Controller }: Entity): string {
  return Controller === 'Jwt' ? 'UserId' : Utilities.getKeyName(Controller);
}

export function keyOf(record: Entity): string {
  return Reflect.get(record, keyNameOf(record)) as string;
}
