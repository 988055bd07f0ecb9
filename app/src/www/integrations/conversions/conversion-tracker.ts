/** Tells the maker's advertising that a visitor has become a customer. */
export abstract class ConversionTracker {
  abstract track(): Promise<void>;
}
