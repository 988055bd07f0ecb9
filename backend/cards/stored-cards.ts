import type { CompanyContext } from '../frame/context';
import { Collection } from '../storage/records';
import type { StoredTransaction } from '../transactions/transaction-schema';
import type { TypedCard } from './card-inputs';
import {
  announce,
  type CardDetails,
  type Charge,
  charges,
  DECLINED,
  isLinkPayment,
  newReference,
  settle,
} from './charges';

/** A card's last four digits say how its bank behaves. */
const ALWAYS_DECLINED = '0002';
const DECLINED_ONCE_STORED = '0341';
const ASKS_FOR_AUTHENTICATION = '3184';

interface StoredCard extends CardDetails {
  CardId: string;
  /** Stripe's customer id, or the own pay service's shopper reference. */
  Holder: string;
}

/** The cards that the simulated processors keep. Their numbers are never stored. */
export const storedCards = new Collection<StoredCard>({
  controller: 'StoredCards',
  key: 'CardId',
  owner: 'company',
  parent: 'Holder',
});

export function detailsOf({ number, month, year }: TypedCard): CardDetails {
  return { Brand: number.startsWith('4') ? 'visa' : 'mastercard', Last4: number.slice(-4), Month: month, Year: year };
}

/** A declined card leaves the charge open, so that the customer can try another. */
export function payByTypedCard(context: CompanyContext, charge: Charge, card: TypedCard): Charge {
  if (charge.State !== 'open') return charge;
  if (card.number.endsWith(ALWAYS_DECLINED)) {
    announce(context, charge, DECLINED);
    return charge;
  }
  if (charge.KeepCardFor) {
    const details = detailsOf(card);
    const isHolderKnown = charge.Channel === 'stripe' || isLinkPayment(charge);
    if (!isHolderKnown) return settle(context, { ...charge, UnclaimedCard: details }, 'approved');
    keepCard(context, charge.KeepCardFor, details);
  }
  return settle(context, charge, 'approved');
}

/**
 * A till's session has no token, so anyone could name a customer in one. Its card is kept only when the staff save its
 * payment on a transaction of that customer.
 */
export function claimCards(
  context: CompanyContext,
  { Payments, CustomerId, CustomerGroupContactId }: StoredTransaction,
): void {
  for (const { ProcessorRef } of Payments.filter((payment) => payment['ProcessorRef'])) {
    const charge = charges.find(context, ProcessorRef);
    if (!charge?.UnclaimedCard || !charge.KeepCardFor) continue;
    if (![CustomerId, CustomerGroupContactId].includes(charge.KeepCardFor)) continue;
    keepCard(context, charge.KeepCardFor, charge.UnclaimedCard);
    charges.update(context, charge, { UnclaimedCard: undefined });
  }
}

function keepCard(context: CompanyContext, Holder: string, card: CardDetails): void {
  if (storedCards.childrenOf(context, Holder).some(({ Last4 }) => Last4 === card.Last4)) return;
  storedCards.create(context, { ...card, CardId: `card_${newReference()}`, Holder });
}

export function payByStoredCard(context: CompanyContext, charge: Charge, card: StoredCard | undefined): Charge {
  return settle(context, charge, !card || card.Last4 === DECLINED_ONCE_STORED ? 'declined' : 'approved');
}

export function cardOf(context: CompanyContext, holder: string, cardId: string): StoredCard | undefined {
  return storedCards.childrenOf(context, holder).find((card) => card.CardId === cardId);
}

export function asksForAuthentication(card: StoredCard | undefined): boolean {
  return card?.Last4 === ASKS_FOR_AUTHENTICATION;
}
