/** Stripe's answer to a confirmation: paid, unless it carries an error. */
export interface StripeAnswer {
  error?: { message?: string };
}

export interface NewCardDetails {
  billingName: string;
  futureUse: 'off_session' | 'on_session';
}

/** Stripe's card element. What is typed into it goes straight to Stripe. */
export interface StripeCard {
  confirmNewCard(clientSecret: string, details: NewCardDetails): Promise<StripeAnswer>;
  /** Takes the card holder through their bank's check. */
  confirmStoredCard(clientSecret: string, storedCardId: string): Promise<StripeAnswer>;
  /** Whether an intent has been paid, whatever its confirmation said. Undefined while nobody can tell. */
  isPaid(clientSecret: string): Promise<boolean | undefined>;
  destroy(): void;
}

export abstract class StripeKit {
  /** `onChange` gets the element's complaint about the input, or the empty text. Rejects when the kit cannot load. */
  abstract mountCard(host: HTMLElement, account: string, onChange: (problem: string) => void): Promise<StripeCard>;
}
