/*
 * Holds the zod schemas that card routes share for amounts, references, payment methods and typed
 * cards.
 */
import { z } from 'zod';

export const name = z.string().min(1);
export const textOrEmpty = z.string().default('');
/**
 * Query text is coerced first: "1250" becomes 1250, while "0", "-5" and "12.5" are refused.
 */
export const cents = z.coerce.number().int().positive();
/** Terminals are sent currency units. */
export const unitsAsCents = z.coerce
  .number()
  .nonnegative()
  .transform((units) => Math.round(units * 100));

/**
 * Loose, so the method's other fields pass through unchanged.
 */
export const sentMethod = z.looseObject({ PaymentMethodId: name, Processor: z.string().nullish() });

/** What the stand-in card forms send. */
export const typedCard = z.object({
  number: z.string().regex(/^\d{13,19}$/),
  month: z.int().min(1).max(12),
  year: z.int(),
});
export type TypedCard = z.output<typeof typedCard>;
