/*
 * Sets up the self-service kiosk of a store and the customers who are to use it. `addKiosk` builds
 * the screens and rules as one settings object and keeps it as JSON text on the store.
 * `addKioskCustomers` then places an order that is ready but unpaid, and puts two people in the
 * service queue. Its times count back from the context's `now`, not from the machine's clock.
 */
import { randomUUID } from 'node:crypto';
import dayjs from 'dayjs';
import { findContact } from '../contacts/contacts';
import type { StoreContext } from '../frame/context';
import { serviceRequests } from '../service-queue/service-requests';
import { stores } from '../stores/store-records';
import { openCounter } from './counter';
import { person } from './customers';
import { placeOrder } from './place-order';
import { addKioskTemplates, type Shop } from './templates';

/**
 * In plain text for whoever has to type it; `generateCompany` hashes it before it is passed to
 * `addKiosk`.
 */
export const KIOSK_EXIT_PIN = '2468';

const TERMS = `<h3>Our care</h3>
<p>We follow each garment's care label, and tell you first when a stain or a repair needs more than that.</p>
<h3>Collection</h3>
<p>Please collect your order within three months. Payment is due on collection.</p>
<h3>Your details</h3>
<p>We use your phone number and e-mail address only to tell you about your orders.</p>`;

/**
 * The payload is either a page's id or `menu`.
 */
const goTo = (payload: string) => ({ type: 'goto', payload });

/**
 * Each page gets a fresh id, so buttons have to take it from the returned object, as the check-in
 * button does with `thanks.pageId`.
 */
function page(name: string, title: string, subtitle: string) {
  return { pageId: randomUUID(), name, title, subtitle, buttons: [{ name: 'Done', actions: [goTo('menu')] }] };
}

/** No button prints and no code is asked for: a browser cannot print, and the demo sends nothing. */
export function addKiosk(context: StoreContext, shop: Shop, exitPin: string): void {
  addKioskTemplates(context, shop);
  const thanks = page('Thank you', 'Thank you', 'You are in the queue. Please take a seat, and we will call you.');
  const collected = page('Collected', 'All done', 'Your order is paid. We will bring it to the counter.');
  const byPhone = { matchByPhone: true, matchByEmail: false, andor: 'and' };
  // Customers are matched by phone alone, which is why the phone field is required and the e-mail
  // field is not. After payment the order is first marked as collected, and then the closing page
  // opens.
  const settings = {
    address: shop.address,
    phone: shop.phone,
    exitPin,
    enableCheckIn: true,
    enableCollection: true,
    menuPageContent:
      '<h1 style="text-align: center">Welcome</h1><p style="text-align: center">Dropping off? Check in. Picking up? Choose Collection.</p>',
    transactionSearchHeader: 'Please enter your order number and phone',
    checkinSearchHeader: 'Please enter your phone number',
    terms: TERMS,
    pages: [thanks, collected],
    customerFields: [
      { type: 'number', placeholder: 'Phone', matchingFieldName: 'Phone', required: true, minLength: 0, maxLength: 0 },
      { type: 'email', placeholder: 'Email', matchingFieldName: 'Email', required: false, minLength: 0, maxLength: 0 },
    ],
    checkInSettings: { ...byPhone, checkInButton: { name: 'Check in', actions: [goTo(thanks.pageId)] } },
    collectionSettings: {
      ...byPhone,
      paymentCompletedButton: {
        name: 'Payment completed',
        actions: [{ type: 'mark collected', payload: '' }, goTo(collected.pageId)],
      },
    },
  };
  // The settings go on an existing store record; if none is found, the kiosk stays without
  // settings and no error is raised.
  const store = stores.find(context, context.storeId);
  if (store) stores.update(context, store, { KioskSettingsJson: JSON.stringify(settings) });
}

/** Comes before every other order, so that the README can name its number. */
export function addKioskCustomers(context: StoreContext, [collector, regular]: string[], transactionId: string): void {
  const ago = (amount: number, unit: 'days' | 'minutes') => dayjs(context.now).subtract(amount, unit).toISOString();
  // Ready and to be paid on collection, so that paying and collecting are both still to be done at
  // the kiosk.
  placeOrder(context, openCounter(context), {
    transactionId,
    customerId: collector,
    state: 'ready',
    payOnCollection: true,
    at: ago(30, 'days'),
    lines: [{ item: 'Shirt', quantity: 4 }],
  });

  // This person is not saved as a contact here: the details exist only in the JSON of the request,
  // under a new id.
  const newcomer = { ContactId: randomUUID(), ...person('Maya', 'Lindgren', '0491570159') };
  [findContact(context, regular), newcomer].forEach((contact, index) => {
    // The regular asked 6 minutes ago and the newcomer 2 minutes ago (6 - 4 * 1), so the regular
    // is ahead in the queue.
    const RequestDateTime = ago(6 - 4 * index, 'minutes');
    serviceRequests.create(context, { RequestDateTime, ContactJson: JSON.stringify(contact) });
  });
}
