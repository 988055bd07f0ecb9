import { findAccount } from '../accounts/accounts';
import { contextOf, type Services } from '../frame/context';
import { DEMO_INVOICE_ID } from './bulk-invoice';
import { generateCompany } from './generate-company';
import { PREVIOUS_SERVICE } from './previous-customers';
import { STAFF } from './staff';

const MAIL_DOMAIN = 'harbourcleaners.example';
const OWNER_LOGIN = `owner@${MAIL_DOMAIN}`;

export const DEMO_OPTIONS = {
  mailDomain: MAIL_DOMAIN,
  stores: 2,
  pictures: true,
  accounts: true,
  messages: true,
  diary: true,
  kiosk: true,
  kioskCustomers: true,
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
  if (findAccount(contextOf(services), OWNER_LOGIN)) return;
  await generateCompany(services, { ...DEMO_OPTIONS, password });
}

export function describeDemo(password: string): string {
  const pins = Object.values(STAFF).map(({ name, role, pin }) => `${pin} ${name} (${role.toLowerCase()})`);
  return `Demo log-in: ${OWNER_LOGIN} / ${password}\nPINs: ${pins.join(', ')}\nPrevious service: API key ${PREVIOUS_SERVICE.apiKey}, pin ${PREVIOUS_SERVICE.pin}`;
}
