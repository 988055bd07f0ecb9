/*
 * Checks that a record of the fitting kind replaces each tag listed for its template type in the
 * English texts. Each row pairs a type with a function that builds the record from a newly opened
 * shop.
 */
import english from '@www/assets/i18n/en.json';
import { expect, it } from 'vitest';
import { filled } from '../entity';
import { CUSTOMER, line, openShop, type Shop } from '../transaction/testing/shop';

const { TYPES } = english.SETTINGS.TEMPLATES;

const sale = (shop: Shop) => shop.sale([line(10)], { Customer: CUSTOMER });
const contact = ({ factory }: Shop) =>
  filled(factory.createContact(), { ...CUSTOMER, verificationCode: '1234', queueNumber: 7 });
const invoice = (shop: Shop) =>
  filled(shop.factory.createInvoice(), { Customer: CUSTOMER, Transactions: [sale(shop)] });

it.each([
  ['TRANSACTION', sale],
  ['CUSTOMER', contact],
  ['STORECREDIT', contact],
  ['REGISTER', ({ factory }: Shop) => factory.createRegisterClosure()],
  ['TRANSACTIONSLIST', invoice],
  ['CUSTOMERTRANSACTIONSLIST', invoice],
  ['BULKINVOICE', invoice],
  ['EMPLOYEESCHEDULE', ({ factory }: Shop) => factory.createUser()],
] as const)('fills every tag that the editor offers for a %s template', (type, recordOf) => {
  const record = recordOf(openShop());
  // A tag that comes back unchanged in its braces counts as unfilled, while one replaced by empty
  // text passes. Comparing the leftover list with an empty one makes a failure name the tags.
  expect(TYPES[type].TAGS.filter((tag) => record.replaceTags(`{${tag}}`) === `{${tag}}`)).toEqual([]);
});
