import { items, storeItems } from '../catalogue/items';
import type { StoreContext } from '../frame/context';
import { images } from '../media/images-controller';
import { DELIVERY, queuedEmails, queuedTextMessages } from '../messaging/outbox';
import { STORE_SETTINGS } from '../settings/settings-records';
import { GUIDS } from '../storage/fields';
import type { Collection } from '../storage/records';
import { stores } from './store-records';

const SETTINGS: Collection[] = [...STORE_SETTINGS, images];
const MESSAGES: Collection[] = [queuedEmails, queuedTextMessages];
const STAFF_KINDS = ['StoreUsers', 'UserScheduleRanges', 'TimeLogs'];
/** What the store's own record holds about the things that go. */
const DEPENDENT_FIELD =
  /PageTemplateId$|^(Appointment|Kiosk|PickupDelivery|Ui)SettingsJson$|^SelectNActionPresetsJson$/;

/** Empties the store. Customers and their balances, staff and counters stay, as does whatever other stores use. */
export function resetStore(context: StoreContext): void {
  removeSales(context);
  removeOwnRecords(context);
  removeSettings(context);

  const store = stores.find(context, context.storeId);
  const cleared = Object.keys(store ?? {}).filter((name) => DEPENDENT_FIELD.test(name));
  if (store) stores.update(context, store, Object.fromEntries(cleared.map((name) => [name, null])));
}

function removeSales({ db, companyId, storeId }: StoreContext): void {
  const ownedBy = (parent: string, key: string) =>
    `company_id = ?1 AND ${key} IN (SELECT ${key} FROM ${parent} WHERE company_id = ?1 AND store_id = ?2)`;
  const removeWithChildren = (parent: string, key: string) => {
    const children = db.tablesWith(key).filter((table) => ![parent, 'ledger'].includes(table));
    for (const table of [...children, parent])
      db.run(`DELETE FROM ${table} WHERE ${ownedBy(parent, key)}`, companyId, storeId);
  };

  // The ledger explains the balances, so its rows only let go of their sales.
  db.run(
    `UPDATE ledger SET transaction_id = NULL, body = json_set(body, '$.TransactionId', NULL)
     WHERE ${ownedBy('transactions', 'transaction_id')}`,
    companyId,
    storeId,
  );
  removeWithChildren('transactions', 'transaction_id');
  removeWithChildren('closures', 'closure_id');
}

/** The catalogue, invoices, subscriptions and the like; and of the messages, those that have not gone out. */
function removeOwnRecords({ db, companyId, storeId }: StoreContext): void {
  const kept = [...STAFF_KINDS, ...[...SETTINGS, ...MESSAGES].map(({ controller }) => controller)];
  db.run(
    `DELETE FROM records WHERE company_id = ? AND store_id = ?
     AND (kind NOT IN (SELECT value FROM json_each(?)) OR body ->> 'DeliveryStatus' = ?)`,
    companyId,
    storeId,
    JSON.stringify(kept),
    DELIVERY.PENDING,
  );
  db.run(
    `DELETE FROM records WHERE company_id = ?1 AND kind = ?2
     AND key NOT IN (SELECT parent_key FROM records WHERE company_id = ?1 AND kind = ?3)`,
    companyId,
    items.controller,
    storeItems.controller,
  );
}

function removeSettings(context: StoreContext): void {
  const { db, companyId, storeId } = context;
  const hasOtherStores = stores.list(context).length > 1;
  const elsewhere = db.all<{ body: string }>(
    'SELECT body FROM records WHERE company_id = ? AND (store_id <> ? OR kind = ?) AND kind <> ?',
    companyId,
    storeId,
    items.controller,
    images.controller,
  );
  const usedElsewhere = new Set(elsewhere.flatMap(({ body }) => body.match(GUIDS) ?? []));

  for (const collection of SETTINGS) {
    const sql = 'SELECT key FROM records WHERE company_id = ? AND kind = ? AND coalesce(store_id, ?) = ?';
    // A shared record belongs to no store, and goes only when there is no other to share it with.
    const rows = db.all<{ key: string }>(sql, companyId, collection.controller, hasOtherStores ? '' : storeId, storeId);
    for (const { key } of rows) if (!usedElsewhere.has(key)) collection.remove(context, key);
  }
}
