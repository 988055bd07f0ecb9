import type { z } from 'zod';
import type { CompanyContext } from '../frame/context';
import { Collection } from '../storage/records';
import type { typedCard } from './card-inputs';
import { announce, type Charge, newReference, settle } from './charges';

/** A card's last four digits say how its bank behaves. */
const ALWAYS_DECLINED = '0002';
const DECLINED_ONCE_STORED = '0341';
const ASKS_FOR_AUTHENTICATION = '3184';

interface StoredCard {
  CardId: string;
  /** Stripe's customer id, or the own pay service's shopper reference. */
  Holder: string;
  Brand: string;
  Last4: string;
  Month: number;
  Year: number;
}

/** The cards that the simulated processors keep. Their numbers are never stored. */
export const storedCards = new Collection<StoredCard>({
  controller: 'StoredCards',
  key: 'CardId',
  owner: 'company',
  parent: 'Holder',
});

/** A declined card leaves the charge open, so that the customer can try another. */
export function payByTypedCard(context: CompanyContext, charge: Charge, card: z.output<typeof typedCard>): Charge {
  if (charge.State !== 'open') return charge;
  const Last4 = card.number.slice(-4);
  if (Last4 === ALWAYS_DECLINED) {
    announce(context, charge, false);
    return charge;
  }
  const Holder = charge.KeepCardFor;
  if (Holder && !storedCards.childrenOf(context, Holder).some((kept) => kept.Last4 === Last4)) {
    const Brand = card.number.startsWith('4') ? 'visa' : 'mastercard';
    storedCards.create(context, {
      CardId: `card_${newReference()}`,
      Holder,
      Brand,
      Last4,
      Month: card.month,
      Year: card.year,
    });
  }
  return settle(context, charge, 'approved');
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
