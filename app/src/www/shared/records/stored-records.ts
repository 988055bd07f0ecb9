/*
 * Looks up one record as the back-end holds it now. The record's `Controller` chooses the request:
 * an entry in `CALLS` for kinds with a listing of their own, or else the `Stores` reply with the
 * company and the store. The rows found are searched for the record's key. Callers have to keep
 * the two empty results apart: undefined means that the list came without the record, null that no
 * list came.
 */
import { inject, Injectable } from '@angular/core';
import { type BackendCall, toQuery } from '@core/http/backend-call';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { StateProvider } from '@core/state/state-provider';
import { dayjs, type Dayjs } from '@core/utilities/dates';
import type { Entity } from '@model/entity';
import { firstValueFrom } from 'rxjs';
import { shortDate } from '../dates/short-date';
import { type Fields, keyNameOf, keyOf } from './record-fields';
import { sameId } from './same-id';

interface Call extends Pick<BackendCall, 'method' | 'path' | 'body'> {
  /** Where each row of the reply has the record. */
  part?: string;
}

interface CompanyAndStore {
  Company: Fields & { Users: Fields[]; Stores: { StoreUsers: Fields[] }[] };
  Store: Fields;
}

/** The records that do not come with the store, and the call that lists them. */
const CALLS: Partial<Record<string, (record: Fields, months: number) => Call>> = {
  Images: () => ({ method: 'GET', path: 'Images' }),
  // Each row wraps the invoice together with other data, so `part` names the property to unwrap.
  Invoices: ({ InvoiceDate }, months) => {
    const [fromDateString, toDateString] = monthsAround(InvoiceDate, months).map(shortDate);
    const path = `InvoicesReport/InvoicesWithTotals?${toQuery({ fromDateString, toDateString })}`;
    return { method: 'GET', path, part: 'Invoice' };
  },
  Items: ({ ItemId }) => ({ method: 'POST', path: 'Items/ByItemIds', body: [ItemId] }),
  Pages: () => ({ method: 'GET', path: 'Pages' }),
  StoreItems: ({ ItemId }) => ({
    method: 'GET',
    path: `Items/GetItemAvailability?itemId=${ItemId as string}&parentItemId=`,
  }),
  Subscribers: ({ IsRecurringTransaction }) => ({
    method: 'GET',
    path: `Subscribers/ContactSubscriptions/empty?recurring=${!!IsRecurringTransaction}`,
  }),
  // `StoreIds` is no field of the time log; `#listed` adds it from the company in the state.
  TimeLogs: ({ UserId, LogDateTime, StoreIds }, months) => {
    const [FromDate, ToDate] = monthsAround(LogDateTime, months).map((time) => time.toISOString());
    return {
      method: 'POST',
      path: 'EmployeesReport/QueryTimeLogsByStoreIds',
      body: { UserId, StoreIds, FromDate, ToDate },
    };
  },
};

/** These are listed by their dates. One that is not near the date may have been moved further, and not deleted. */
const DATED = ['Invoices', 'TimeLogs'];
/**
 * Months on either side of the date. An invoice of 15 March is looked for from 15 February to 15
 * April, and if it is not there, ten years both ways.
 */
const NEAR = 1;
const FAR = 120;

/**
 * Without a date, day.js takes the present moment, so the span then lies around today.
 */
function monthsAround(date: unknown, months: number): [Dayjs, Dayjs] {
  const day = dayjs(date as Dayjs | undefined);
  return [day.subtract(months, 'month'), day.add(months, 'month')];
}

/** Reads a record as the back-end holds it now, which another device may have changed. */
@Injectable({ providedIn: 'root' })
export class StoredRecords {
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #state = inject(StateProvider);

  /** Its own fields. Undefined when the record is gone, and null when the back-end does not answer. */
  async find(record: Entity): Promise<Fields | null | undefined> {
    const near = await this.#findWithin(NEAR, record);
    // Only undefined widens the search. A null is passed on, since asking again would not tell
    // whether the record exists.
    return near === undefined && DATED.includes(record.Controller) ? this.#findWithin(FAR, record) : near;
  }

  async #findWithin(months: number, record: Entity): Promise<Fields | null | undefined> {
    const rows = await this.#listed(months, record);
    const key = keyOf(record);
    // An empty list is truthy and so gives undefined, "gone", while null stays null.
    return rows && rows.find((row) => sameId(row[keyNameOf(record)], key));
  }

  async #listed(months: number, record: Entity): Promise<Fields[] | null> {
    // `StoreIds` comes after the spread, so it wins over a field of that name in the record.
    const call = CALLS[record.Controller]?.({ ...record, StoreIds: this.#storeIds }, months);
    if (!call) return listIn(await this.#ask<CompanyAndStore>({ method: 'GET', path: 'Stores' }), record.Controller);
    const { part, ...request } = call;
    const rows = await this.#ask<Fields[]>(request);
    return part && rows ? rows.map((row) => row[part] as Fields) : rows;
  }

  get #storeIds(): string[] | undefined {
    return this.#state.Company?.Stores.map(({ StoreId }) => StoreId);
  }

  /**
   * Offline, no request is made. A failed call is neither repeated nor reported to the user here;
   * it becomes null, and the caller decides what to say.
   */
  async #ask<Reply>(call: Call): Promise<Reply | null> {
    if (!this.#connection.IsOnline) return null;
    const sending = this.#http.send<Reply>({ ...call, retryWithoutConnection: false, reportFailure: false });
    const { kind, reply } = await firstValueFrom(sending);
    return kind === 'answered' ? reply : null;
  }
}

/**
 * Flattens the reply into lists by controller name. The company's lists replace the store's where
 * names coincide, users are also found under `Jwt`, and `StoreUsers` is gathered from all the
 * company's stores. A controller without a list gives an empty one, so its records count as
 * deleted; such a kind needs an entry in `CALLS`.
 */
function listIn(reply: CompanyAndStore | null, controller: string): Fields[] | null {
  if (!reply) return null;
  const { Company, Store } = reply;
  const StoreUsers = Company.Stores.flatMap((store) => store.StoreUsers);
  const lists = { ...Store, ...Company, Companies: [Company], Jwt: Company.Users, StoreUsers } as Fields;
  return (lists[controller] as Fields[] | undefined) ?? [];
}
