/*
 * Fills an empty installation with the demonstration company and a reseller, and prints how to get
 * into them. The constants are shared by both halves, so the printed log-ins and links match the
 * seeded data. Seeding depends on the owner's account being absent, which lets it be called at
 * every start.
 */
import { shortenGuid } from '@core/utilities/guid';
import { findAccount } from '../accounts/accounts';
import { contextOf, type Services } from '../frame/context';
import { DEMO_INVOICE_ID } from './bulk-invoice';
import { generateCompany } from './generate-company';
import { KIOSK_EXIT_PIN } from './kiosk';
import { PREVIOUS_SERVICE } from './previous-customers';
import { addReseller } from './reseller';
import { STAFF } from './staff';

const MAIL_DOMAIN = 'harbourcleaners.example';
const RESELLER_DOMAIN = 'coastline.example';
/** Fixed, so that its pay link can be printed. */
const KIOSK_ORDER_ID = '6e0b7c1d-53f2-4a86-9d2e-b1c47f08a935';
const OWNER_LOGIN = `owner@${MAIL_DOMAIN}`;

export const DEMO_OPTIONS = {
  mailDomain: MAIL_DOMAIN,
  stores: 2,
  pictures: true,
  accounts: true,
  messages: true,
  diary: true,
  kiosk: true,
  kioskOrderId: KIOSK_ORDER_ID,
  customerApp: true,
  administration: true,
  invoiceId: DEMO_INVOICE_ID,
  extraCustomers: 60,
  orders: 240,
  workedDays: 42,
  automaticActions: true,
  cardMethods: true,
  trimmedRegisters: true,
  author: true,
  twins: true,
} as const;

export async function seedDemoOnce(services: Services, password: string): Promise<void> {
  // The owner's account marks a finished seeding. Changing `OWNER_LOGIN` would make existing data
  // count as unseeded.
  if (findAccount(contextOf(services), OWNER_LOGIN)) return;
  const company = await generateCompany(services, { ...DEMO_OPTIONS, password });
  // Runs second because it takes the generated company as an argument.
  await addReseller(services, company, {
    mailDomains: [RESELLER_DOMAIN, 'stitchintime.example'],
    secondClient: { pictures: true, extraCustomers: 20, orders: 60, workedDays: 42 },
  });
}

/** Every log-in, PIN and link that the README's tour needs. */
export function describeDemo(address: string, password: string): string {
  const pins = Object.values(STAFF).map(({ name, role, pin }) => `${pin} ${name} (${role.toLowerCase()})`);
  // The kiosk order's phone number is the one `addRegulars` gives its first customer, so the two
  // must change together.
  const lines = {
    'Log-in': `${OWNER_LOGIN} / ${password}`,
    PINs: pins.join(', '),
    Customer: `customer@${MAIL_DOMAIN} / ${password}, at ${address}/app/start/customer`,
    'Pay link': `${address}/invoice/pay/${shortenGuid(DEMO_INVOICE_ID)}`,
    Kiosk: `order 1, phone 0491570006, to be paid at ${address}/transaction/pay/${shortenGuid(KIOSK_ORDER_ID)}; exit PIN ${KIOSK_EXIT_PIN}`,
    Reseller: `partner@${RESELLER_DOMAIN}, or support@${RESELLER_DOMAIN} for one store, with the same password`,
    Import: `the previous service's API key ${PREVIOUS_SERVICE.apiKey}, pin ${PREVIOUS_SERVICE.pin}`,
  };
  // Pads the names to one column. The longest have eight characters, which leaves two spaces; a
  // name of ten or more would touch its text.
  return Object.entries(lines)
    .map(([name, text]) => `${name.padEnd(10)}${text}`)
    .join('\n');
}
