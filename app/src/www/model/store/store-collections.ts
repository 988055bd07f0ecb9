/*
 * Describes as data how a store's collections are built: field, factory method and log line. The
 * satisfies clause makes the compiler reject a name that Store or ModelFactory does not have,
 * while `as const` keeps the exact names for the code that uses the table. Store and ModelFactory
 * are imported as types only, so this module does not load theirs at run time.
 */
import type { ModelFactory } from '../model-factory';
import type { Store } from './store';

/**
 * The collections that a rebuild makes after the items, each with its log line. The order matters: registers look up
 * their payment methods in the store while they are built.
 */
export const STORE_COLLECTIONS = [
  ['PrintTemplates', 'createPrintTemplate', 'Initializing prints...'],
  ['PaymentMethods', 'createPaymentMethod', 'Initializing paymentmethods...'],
  ['ProcessLabels', 'createProcessLabel', 'Initializing processLabels...'],
  ['Notes', 'createNote', 'Initializing notes...'],
  ['PriceBooks', 'createPriceBook', 'Initializing price books...'],
  ['StoreUsers', 'createStoreUser', 'Initializing storeUsers...'],
  ['Categories', 'createCategory', 'Initializing categories...'],
  ['SurchargeDiscountLabels', 'createSurchargeDiscountLabel', 'Initializing discount labels ...'],
  ['Taxes', 'createTax', 'Initializing taxes...'],
  ['Actions', 'createAction', 'Initializing actions...'],
  ['EmailTemplates', 'createEmail', 'Initializing email temnplates...'],
  ['PageTemplates', 'createPageTemplate', 'Initializing page temnplates...'],
  ['HttpRequestTemplates', 'createHttpRequestTemplate', 'Initializing API request temnplates...'],
  ['TextMessageTemplates', 'createTextMessage', 'Initializing textMessage temnplates...'],
  ['Registers', 'createRegister', 'Initializing registers...'],
  ['Layouts', 'createLayout', 'Initializing layouts...'],
  ['Attributes', 'createAttribute', 'Initializing attributes...'],
] as const satisfies readonly (readonly [keyof Store, keyof ModelFactory, string])[];

/**
 * Derived from the table, so a new row there appears here too. Items and Images are not in the
 * table and are named by hand, ahead of the rest.
 */
export const COLLECTION_NAMES = ['Items', 'Images', ...STORE_COLLECTIONS.map(([name]) => name)];
