export interface CheckoutSession {
  id: string;
  sessionData: string;
}

export interface CheckoutHandlers {
  /** "Authorised", or why not. */
  onCompleted(resultCode: string): void;
  /** Such as "NETWORK_ERROR" and "ERROR". */
  onError(name: string): void;
  onChange(isValid: boolean): void;
  /** Enter was pressed in a field of the card. The kit submits nothing by itself. */
  onEnter(): void;
}

/** The card form of one session. What is typed into it goes straight to the processor. */
export interface CheckoutCard {
  showValidation(): void;
  submit(): void;
  unmount(): void;
}

/** The checkout on which the own pay service runs. */
export abstract class CheckoutKit {
  /** Rejects when the kit cannot load or does not accept the session. */
  abstract mountCard(host: HTMLElement, session: CheckoutSession, handlers: CheckoutHandlers): Promise<CheckoutCard>;
}
