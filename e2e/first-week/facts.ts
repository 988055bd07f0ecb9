/**
 * Holds the people, import files and prices that the first-week journey types in, and derives from
 * the orders the figures it expects to read back. Each order is priced once, and the sums, totals
 * and commission follow from it. Nothing here places an order, so the trading steps must sell
 * exactly these items for the reports to agree.
 */
export const SHOP = 'Pins & Needles';
export const SECOND_STORE = 'Market stall';

export const OWNER = { name: 'Ann Lee', email: 'ann@pins.example', pin: '7701' };

/**
 * The keys under pay double as labels of the form fields that addCashier fills, which is why the
 * rates are text.
 */
export const SAM = {
  name: 'Sam Cruz',
  email: 'sam@pins.example',
  pin: '7702',
  pay: { 'Base hourly rate': '28', 'Transactions commission': '2', 'Processes commission': '10' },
};

export const KIOSK_PIN = '2468';

/** Books online, so the shop does not know her yet. */
export const BEA = { name: 'Bea Brand', email: 'bea@mail.example' };
export const CAL = { name: 'Cal Cole', email: 'cal@mail.example', phone: '0491570156' };
export const DOT = { name: 'Dot Dunn', email: 'dot@mail.example' };

export const ITEMS_FILE = `Name,Category,Price,SKU,Tax 1,Due date/time tracking,Progress tracking,Collection tracking
Invisible mending,Alterations,50,MEND,TAX,1,1,1
Curtain lining,Alterations,18.50,LINING,TAX,1,1,1`;

export const CUSTOMERS_FILE = `First name,Last name,Email,Mobile
Cal,Cole,${CAL.email},${CAL.phone}
Dot,Dunn,${DOT.email},0491570157`;

/** What each customer orders, in dollars. */
const ORDERS = {
  bea: { 'Hem trousers': 22, 'Take in waist': 30 },
  cal: { 'Curtain lining': 2 * 18.5, 'Hem dress': 35 },
  dot: { 'Invisible mending': 2 * 50, 'Garment bag': 9 },
  passerBy: { 'Cedar hanger': 12 },
};

const sum = (amounts: number[]) => amounts.reduce((total, amount) => total + amount, 0);
/**
 * The names take the sums by position, so they must follow the order of the keys in ORDERS: 52,
 * 72, 109 and 12.
 */
const [bea, cal, dot, passerBy] = Object.values(ORDERS).map((order) => sum(Object.values(order)));

/**
 * All four make 245. Without the hanger and the garment bag 224 is left as work, so the commission
 * is (245 * 2 + 224 * 10) / 100 = 27.30.
 */
const sold = bea + cal + dot + passerBy;
/** Goods from the shelf are no work. */
const processed = bea + cal + dot - ORDERS.dot['Garment bag'];

/** What the week's reports have to say. */
export const FIGURES = {
  bea,
  cal,
  dot,
  sold,
  processed,
  byItem: Object.assign({}, ...Object.values(ORDERS)) as Record<string, number>,
  soldToCustomers: bea + cal + dot,
  paidOnline: bea + cal,
  paidInCash: passerBy,
  paid: bea + cal + passerBy,
  owing: dot,
  commission:
    (sold * Number(SAM.pay['Transactions commission']) + processed * Number(SAM.pay['Processes commission'])) / 100,
};
