import { escapeHtml } from '@core/utilities/escape-html';
import { z } from 'zod';
import type { Fields } from '../storage/fields';

const detail = z
  .string()
  .nullish()
  .transform((text) => text?.trim() ?? '');

/** What a store says about itself on prints and in messages. */
export const storeDetails = z.object({
  StoreName: z.string().trim().min(1),
  Email: detail,
  Website: detail,
  AddressLine1: detail,
  AddressLine2: detail,
  Phone: detail,
  Logo: detail.transform((address) => (/^https?:\/\//i.test(address) ? address : '')),
});
export type StoreDetails = z.infer<typeof storeDetails>;

/** Stands for a detail in a template that is made to be copied. */
export const placeholder = (name: keyof StoreDetails) => `[[${name}]]`;

const PLACEHOLDER = new RegExp(`\\[\\[(${Object.keys(storeDetails.shape).join('|')})]]`, 'g');

type Encoder = (value: string, name: string) => string;

export const ENCODERS = {
  text: (value) => value,
  json: (value) => JSON.stringify(value).slice(1, -1),
  html: (value, name) =>
    name === 'Logo' && value ? `<img src="${escapeHtml(value)}" alt="" style="max-width: 150px">` : escapeHtml(value),
} satisfies Record<string, Encoder>;

/** Fills the placeholders in. `encode` is for the template's body; its other fields are plain text. */
export function withDetails(template: Fields, details: StoreDetails, encode: Encoder): Fields {
  const fill = (text: string, encoder: Encoder) =>
    text.replace(PLACEHOLDER, (_, name: keyof StoreDetails) => encoder(details[name], name));
  return Object.fromEntries(
    Object.entries(template).map(([field, value]) => [
      field,
      typeof value === 'string' ? fill(value, field === 'Template' ? encode : ENCODERS.text) : value,
    ]),
  );
}
