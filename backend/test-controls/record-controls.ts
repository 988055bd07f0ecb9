/*
 * Lets a test read and change a company's stored rows, place orders, and look at ledgers and
 * queued messages. Rows are reached through a Table, which is either one of the special ones here
 * or the collection of that name, so listing, patching and adding work alike on both. Controls
 * that are given a record's name resolve it through recordNamed, which throws when nothing
 * matches, so a misspelt name stops them before they write.
 */
import { hashPin } from '@core/access/pin-hash';
import { z } from 'zod';
import { NO_COMPANY } from '../accounts/short-links';
import { fullNameOf } from '../catalogue/item-names';
import { itemsOfStore, saveItem } from '../catalogue/items';
import { changeContact, type Contact, contactsChangedSince, contactSchema, saveContact } from '../contacts/contacts';
import { openCounter } from '../demo/counter';
import { placeOrder } from '../demo/place-order';
import type { StoreContext } from '../frame/context';
import { ofService } from '../help/service';
import { inStoreCredits, loyaltyPoints } from '../ledgers/ledger';
import { queuedEmails, queuedTextMessages } from '../messaging/outbox';
import { type Fields, parseList } from '../storage/fields';
import { collectionNamed } from '../storage/records';
import { roles, users } from '../stores/store-records';
import type { OrderRequest } from '../testing/controls-types';
import type { StoredTransaction } from '../transactions/transaction-schema';
import { wholeTransaction, writeTransaction } from '../transactions/transactions';
import { control } from './control';

/** One way to reach the rows of any controller, wherever they are kept. */
interface Table<Row extends Fields = Fields> {
  /**
   * The field that holds a row's id; recordNamed accepts its value as a name.
   */
  key: string;
  list(context: StoreContext): Row[];
  update(context: StoreContext, stored: Row, changes: Fields): unknown;
  create(context: StoreContext, fields: Fields): unknown;
}

/**
 * The rows arrive as JSON text, so each is parsed before its fields can be compared.
 */
const allContacts = (context: StoreContext) =>
  contactsChangedSince(context, -1, { size: -1, skip: 0 }).map((text) => JSON.parse(text) as Contact);

const SPECIAL_TABLES: Record<string, Table> = {
  Items: {
    key: 'ItemId',
    list: itemsOfStore,
    // The changes are laid over the stored row, because saveItem is given a whole item here;
    // fields that are not named keep their values.
    update: (context, stored, changes) => saveItem(context, { ...stored, ...changes }),
    create: saveItem,
  },
  Contacts: {
    key: 'ContactId',
    list: allContacts,
    update: changeContact,
    // A ContactId among the fields replaces the random one, so a test can choose the id. The
    // schema throws on fields it does not accept.
    create: (context, fields) =>
      saveContact(context, contactSchema.parse({ ContactId: crypto.randomUUID(), ...fields })),
  },
  Transactions: {
    key: 'TransactionId',
    // Selected by company alone, so the store in the context does not narrow this query.
    list: (context) =>
      context.db
        .bodies<StoredTransaction>('SELECT body FROM transactions WHERE company_id = ? ORDER BY id', context.companyId)
        .map((transaction) => wholeTransaction(context, transaction)),
    update: (context, stored: StoredTransaction, changes) => writeTransaction(context, { ...stored, ...changes }),
    create: () => fail('Use addOrder, or POST Transactions.'),
  },
};

/**
 * Returns never, so it can stand after "??" as an expression, where a throw statement cannot.
 */
function fail(message: string): never {
  throw new Error(message);
}

function collectionOf(controller: string) {
  return collectionNamed(controller) ?? fail(`There is no collection "${controller}".`);
}

function tableOf(controller: string): Table {
  // The special tables come first; a name that is neither special nor a collection throws.
  return SPECIAL_TABLES[controller] ?? collectionOf(controller);
}

function recordNamed(context: StoreContext, controller: string, name: string): Fields {
  const table = tableOf(controller);
  // An item also goes by its full name, which tells variants apart, and a StoreUsers row by the
  // DisplayName of the user it points to.
  const namesOf = (row: Fields) => [
    row[table.key],
    row['DisplayName'],
    row['Name'],
    controller === 'Items' && fullNameOf(row),
    controller === 'StoreUsers' && users.find(context, row['UserId'])?.DisplayName,
  ];
  // Where several rows share a name, the first in the table's order is taken.
  return table.list(context).find((row) => namesOf(row).includes(name)) ?? fail(`${controller} has no "${name}".`);
}

const controller = z.string();
const name = z.string();
/**
 * A Pin of "1234" is hashed, while one with any other character is kept as given. A missing Pin
 * becomes the text "undefined", fails the digit test and leaves the row alone. The transform is
 * async, so zod can only parse this schema asynchronously.
 */
const fields = z
  .looseObject({})
  .transform(async (row) =>
    /^\d+$/.test(String(row['Pin'])) ? { ...row, Pin: await hashPin(String(row['Pin'])) } : row,
  );

export const recordControls = {
  serviceMails: control({ to: z.string() }, (context, { to }) => {
    // The service's own messages belong to no company or store, so the owner's ids are replaced
    // before the queues are listed.
    const service = { ...context, companyId: NO_COMPANY, storeId: undefined };
    return [...queuedEmails.list(service), ...queuedTextMessages.list(service)].filter((mail) => mail.Recipient === to);
  }),

  records: control({ controller }, (context, input) => tableOf(input.controller).list(context)),

  supportMessages: control({ controller }, (context, input) =>
    collectionOf(input.controller)
      .list(ofService(context))
      .map((row) => row['Message']),
  ),

  record: control({ controller, name }, (context, input) => recordNamed(context, input.controller, input.name)),

  patch: control({ controller, name, changes: fields }, (context, input) =>
    tableOf(input.controller).update(context, recordNamed(context, input.controller, input.name), input.changes),
  ),

  add: control({ controller, fields }, (context, input) => tableOf(input.controller).create(context, input.fields)),

  remove: control({ controller, name }, (context, input) => {
    // Removal needs a real collection, since a Table has no remove; the name is then turned into
    // the id that remove is given.
    const collection = collectionOf(input.controller);
    collection.remove(context, String(recordNamed(context, input.controller, input.name)[collection.key]));
  }),

  permissions: control(
    { role: name, permissions: z.record(z.string(), z.boolean()) },
    (context, { role, permissions }) => {
      const stored = recordNamed(context, roles.controller, role);
      // Drops the stored entries about to be replaced, so that no type is listed twice. With {
      // "12": false }, the entry of type 12 goes and the others stay; "in" compares the number as
      // a text key.
      const kept = parseList(stored['BooleanPermissions'], z.looseObject({ type: z.number() })).filter(
        ({ type }) => !(type in permissions),
      );
      const changed = Object.entries(permissions).map(([type, value]) => ({
        type: Number(type),
        value,
        days: -1,
        date: '',
      }));
      // The permissions are one JSON text, so the kept entries must be written back along with the
      // changed ones.
      tableOf(roles.controller).update(context, stored, { BooleanPermissions: JSON.stringify([...kept, ...changed]) });
    },
  ),

  order: control({ order: z.custom<OrderRequest>() }, (context, { order }) => {
    // Turns the customer's name into an id before anything is placed, so an unknown customer
    // throws and leaves no order. Without a customer there is no lookup.
    const customerId = order.customer && String(recordNamed(context, 'Contacts', order.customer)['ContactId']);
    return wholeTransaction(context, placeOrder(context, openCounter(context), { ...order, customerId }));
  }),

  ledgers: control({ contact: name }, (context, { contact }) => {
    const contactId = String(recordNamed(context, 'Contacts', contact)['ContactId']);
    return {
      LoyaltyPoints: loyaltyPoints.ofContact(context, contactId),
      InStoreCredits: inStoreCredits.ofContact(context, contactId),
    };
  }),
};
