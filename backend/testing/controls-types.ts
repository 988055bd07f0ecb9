// What passes between the test controls and their client. No imports: browser tests read this file too.

export type StaffRole = 'owner' | 'manager' | 'cashier';

export interface CompanyOptions {
  /** With two, a log-in ends at the store choice. Default 1. */
  stores?: 1 | 2;
  /** Who works there. Default all three. */
  staff?: StaffRole[];
  /** After how many idle seconds a register locks, whoever uses it; 0 for never. Default as in the demo. */
  timeOutSecs?: number;
  /** Default true. */
  cacheContacts?: boolean;
  /** Whether the store load brings the items, or the client has to fetch them. Default false. */
  itemsWithStore?: boolean;
  /** Generated on top of the fixed catalogue and the fixed customers. Default none. */
  extraItems?: number;
  extraCustomers?: number;
  /** Generated orders of the last weeks, in every state. Default none. */
  orders?: number;
  /** The staff have clocked their rostered days this far back, and are on a pay structure. Default none. */
  workedDays?: number;
  /** Whether the registers mail a receipt and text when an order is ready. Default false. */
  automaticActions?: boolean;
  /** Adds the payment methods "Countertop terminal", "Pay terminal", "Pay online" and "Stripe". Default false. */
  cardMethods?: boolean;
  /** Each register offers only a few methods and quick actions, as in the demo. Default false. */
  trimmedRegisters?: boolean;
  /** Each store has the demo's kiosk, with its templates and the exit PIN 2468. Default false. */
  kiosk?: boolean;
  /** The first store takes online bookings, and Alice Morgan logs in as "customer@" the staff's domain. Default false. */
  customerApp?: boolean;
  /** The items get their drawings. Default false. */
  pictures?: boolean;
  /** Whether the owner's password also opens the service's pages for writing. Default false. */
  author?: boolean;
  /** Each store has a "Leather jacket" of its own, with its own attribute and picture. Default false. */
  twins?: boolean;
  /** The stores have staff and nothing else, as before the setup wizard. Default false. */
  emptyStore?: boolean;
  /** The company is a reseller's client, as in the demo. Default false. */
  reseller?: boolean;
  seed?: number;
}

export interface CompanyDescription {
  companyId: string;
  /** The first store's. */
  storeId: string;
  storeIds: string[];
  /** The owner's; the others' are in `users`. All have the same password. */
  userName: string;
  password: string;
  users: Record<StaffRole, { userId: string; userName: string; displayName: string; pin: string }>;
  reseller?: ResellerDescription;
}

/** It has 2,000 text messages, and its users have the company's password. */
export interface ResellerDescription {
  resellerId: string;
  /** May do everything. */
  userName: string;
  /** May enter the company's first store and read its reports. */
  limitedUserName: string;
  /** "Stitch in Time", with the store "Market Lane" and as many orders as the company. */
  secondClient: CompanyDescription;
}

/** How far an order has come. From `paid` on it is paid in full. */
export type OrderState =
  'parked' | 'quote' | 'unpaid' | 'partPaid' | 'paid' | 'inProgress' | 'ready' | 'collected' | 'voided';

/** A pickup or a delivery. */
export interface Trip {
  /** An ISO time. */
  at: string;
  /** A user's id. */
  by?: string;
  /** Words that find a place of the gazetteer ("5 Wattle Glebe"), or the fields of an address. */
  address: string | object;
}

export interface OrderRequest {
  /** By name, with a variant's values after it: "Suit 2 piece Dry clean". */
  lines: {
    item: string;
    quantity?: number;
    amount?: number;
    addOns?: string[];
    notes?: string;
    discount?: string;
    /** An ISO time, and a user's id. */
    bookedAt?: string;
    bookedWith?: string;
  }[];
  /** A `TransactionType`. Default an invoice, or a quote in that state. */
  type?: number;
  /** Default true. */
  confirmed?: boolean;
  pickup?: Trip;
  delivery?: Trip;
  /** A display name. */
  customer?: string;
  /** Default `unpaid`. */
  state?: OrderState;
  /** Leaves an order that is in progress or ready unpaid. */
  payOnCollection?: boolean;
  /** A payment method's name. Default "Cash". */
  paidBy?: string;
  /** The name of a percentage label for the whole sale. A line can have one too. */
  discount?: string;
  /** ISO times. Default now, and three days later. */
  at?: string;
  dueAt?: string;
  storeId?: string;
}

/** What a terminal does with one request. */
export interface TerminalStep {
  /**
   * `inProgress` waits for `finishTerminal` or a cancel. `button` asks whether the signature matches ("No", "Yes").
   * `approveDespiteCancel` waits, and charges the card when the cancel arrives.
   */
  outcome: 'approve' | 'decline' | 'inProgress' | 'button' | 'approveDespiteCancel';
  /** Sends no realtime notice. */
  silent?: boolean;
}

/** Money that a simulated processor has moved. */
export interface LedgerEntry {
  /** In currency units; negative for a refund. */
  amount: number;
  channel: 'terminal' | 'checkout' | 'stripe';
  reference: string;
  processorRef: string;
}

export interface Fault {
  /**
   * Without doing anything, `fail` answers `status`, `cut` breaks the connection, `swallow` never answers, and `foreignPage`
   * answers with the page of a guest network. After the work is done, `hold` keeps the reply until it is released, `drop`
   * breaks the connection, and `half` does so in the middle of the reply.
   */
  kind: 'fail' | 'cut' | 'swallow' | 'foreignPage' | 'hold' | 'drop' | 'half';
  /** Calls whose path begins with this, in any letter case. Default all. */
  path?: string;
  method?: string;
  /** Default: until the faults are cleared. */
  times?: number;
  /** For `hold`: after so long, the reply is sent by itself. */
  forMs?: number;
  /** For `fail`. Default 500; with 200, `body` makes a refusal. */
  status?: number;
  body?: unknown;
}

export interface LoggedCall {
  method: string;
  /** Without the leading slash and the query. */
  path: string;
  query: string;
  body: unknown;
  /** The HTTP status once answered. 404 is an unknown path. */
  outcome: number | 'pending' | 'held' | 'cut' | 'dropped' | 'swallowed';
}
