/*
 * Merges one contact into another: whatever refers to the secondary is pointed at the primary, and
 * then the two records are joined. Sales, ledger rows, invoices, messages and group members move
 * first. The secondary is emptied next, cards follow, and the primary is written last with the
 * joined fields and summed balances. The order matters, since some of these steps save the primary
 * as well and the final write builds on the latest copy.
 */
import { joinedContact } from '@model/contact/joined-contact';
import { roundToCents } from '@model/transaction/line-amounts';
import { z } from 'zod';
import { storedCards } from '../cards/stored-cards';
import { asStripeCustomer, tokensOf } from '../cards/stripe-customers';
import type { CompanyContext } from '../frame/context';
import { route } from '../frame/route';
import { invoices } from '../invoices/invoices';
import { merges } from '../merges/merged-ids';
import { queuedEmails, queuedTextMessages } from '../messaging/outbox';
import { stores } from '../stores/store-records';
import { subscribers } from '../subscribers/subscribers';
import type { StoredTransaction } from '../transactions/transaction-schema';
import { writeTransaction } from '../transactions/transactions';
import { changeContact, type Contact, findContact } from './contacts';

interface Move {
  from: string;
  to: string;
}

/**
 * The query in moveTransactions has to look at the same four roles, or a sale would keep the old
 * id in the one left out.
 */
const ROLES_ON_A_SALE = ['CustomerId', 'CustomerGroupContactId', 'linkedGroupId', 'ReferrerContactId'];

function moveTransactions(context: CompanyContext, { from, to }: Move): void {
  const sql = `SELECT body FROM transactions
               WHERE company_id = ? AND ? IN (customer_id, group_id, referrer_id, body ->> '$.linkedGroupId')`;
  for (const sale of context.db.bodies<StoredTransaction>(sql, context.companyId, from)) {
    // One contact can hold several roles on a sale, for example customer and referrer. Only the
    // roles that name the secondary are changed; others keep whoever they name.
    const roles = ROLES_ON_A_SALE.filter((role) => sale[role] === from);
    writeTransaction(context, { ...sale, ...Object.fromEntries(roles.map((role) => [role, to])) });
  }
}

function moveLedgerRows({ db, companyId }: CompanyContext, { from, to }: Move): void {
  // The id is kept both in a column and inside the JSON body, and the two must stay the same.
  const sql = `UPDATE ledger SET contact_id = ?, body = json_set(body, '$.ContactId', ?)
               WHERE company_id = ? AND contact_id = ?`;
  db.run(sql, to, to, companyId, from);
}

function moveRecords(context: CompanyContext, { from, to }: Move): void {
  const changes = { ContactId: to };
  for (const row of subscribers.childrenOf(context, from)) subscribers.update(context, row, changes);
  for (const row of invoices.childrenOf(context, from)) invoices.update(context, row, changes);
  for (const row of queuedEmails.childrenOf(context, from)) queuedEmails.update(context, row, changes);
  for (const row of queuedTextMessages.childrenOf(context, from)) queuedTextMessages.update(context, row, changes);
}

function moveMembers(context: CompanyContext, { from, to }: Move): void {
  const sql = 'SELECT body FROM contacts WHERE company_id = ? AND group_id = ?';
  for (const member of context.db.bodies<Contact>(sql, context.companyId, from)) {
    // If the primary was a member of the secondary, it leaves the group, because otherwise it
    // would become a member of itself.
    changeContact(context, member, { ContactGroupId: member.ContactId === to ? null : to });
  }
}

/**
 * The holder may be a contact id or a Stripe customer id; withCardsOf calls this once for each
 * kind.
 */
function moveCards(context: CompanyContext, { from, to }: Move): void {
  for (const card of storedCards.childrenOf(context, from)) storedCards.update(context, card, { Holder: to });
}

/** A subscription that moves along is still to be paid by its customer's card. */
function withCardsOf(context: CompanyContext, secondary: Contact, primary: Contact): Contact {
  moveCards(context, { from: secondary.ContactId, to: primary.ContactId });
  const { Stripe: from } = tokensOf(secondary);
  if (!from) return primary;
  // The primary needs a Stripe customer to hold the cards only when the secondary has one. The
  // returned contact is passed on, so that the last write in merge starts from it.
  const holder = asStripeCustomer(context, primary);
  moveCards(context, { from, to: tokensOf(holder)['Stripe'] ?? from });
  return holder;
}

/** The secondary contact is left with nothing that can be spent or scanned, so a repeat moves nothing. */
function merge(context: CompanyContext, primary: Contact, secondary: Contact): Contact {
  const move = { from: secondary.ContactId, to: primary.ContactId };
  moveTransactions(context, move);
  moveLedgerRows(context, move);
  moveRecords(context, move);
  moveMembers(context, move);
  // The searchable id is taken from the secondary only if the primary has none; otherwise both
  // keep their own.
  const movesCard = !primary['SearchableId'];
  // This saves a new object and leaves the variable as it was, so the balances and fields from
  // before the emptying can still be added below.
  changeContact(context, secondary, {
    TotalPoints: 0,
    InStoreCredits: 0,
    ...(movesCard && { SearchableId: '' }),
  });
  // A secondary that is not deleted can go on buying for itself, so its id is not redirected.
  if (secondary.IsDeleted) merges.create(context, { MergedId: move.from, IntoId: move.to });
  // It may have been a member itself.
  const kept = withCardsOf(context, secondary, findContact(context, primary.ContactId) ?? primary);
  // The totals come after the joined fields so that they win. Rounding removes floating-point
  // remainders, as in 0.1 + 0.2 = 0.30000000000000004.
  return changeContact(context, kept, {
    ...joinedContact(kept, secondary, stores.find(context, primary.StoreId)?.CountryCode),
    TotalPoints: roundToCents(primary.TotalPoints + secondary.TotalPoints),
    InStoreCredits: roundToCents(primary.InStoreCredits + secondary.InStoreCredits),
  });
}

export const mergeContactsRoute = route(
  'GET Contacts/Merge',
  { params: { primaryContactId: z.string(), secondaryContactId: z.string() } },
  (context, { primaryContactId, secondaryContactId }) => {
    const primary = findContact(context, primaryContactId);
    const secondary = findContact(context, secondaryContactId);
    // A contact merged with itself would have its own balance added twice, 20 becoming 40, so
    // equal ids end here with null.
    if (!primary || !secondary || primary.IsDeleted || primary.Id === secondary.Id) return null;
    return merge(context, primary, secondary);
  },
);
