/*
 * Keeps lists of customers under a hash of an API key and a pin, and returns a list when the same
 * pair is sent again. Storing and looking up share one hash function, so both must change
 * together.
 */
import { hash } from 'node:crypto';
import { z } from 'zod';
import type { CompanyContext } from '../frame/context';
import { route } from '../frame/route';
import type { Fields } from '../storage/fields';
import { Collection } from '../storage/records';

const credentials = z.object({ apiKey: z.string(), pin: z.string() });
type Credentials = z.infer<typeof credentials>;

/** Stands in for the service that a company used before. */
const accounts = new Collection<{ Secret: string; Customers: Fields[] }>({
  controller: 'PreviousAccounts',
  key: 'PreviousAccountId',
  owner: 'company',
});

/**
 * Hashing a JSON array keeps the parts apart: "ab" with "c" differs from "a" with "bc". Spaces
 * around the key are ignored, but those in the pin count.
 */
const secretOf = ({ apiKey, pin }: Credentials) => hash('sha256', JSON.stringify([apiKey.trim(), pin]));

export function openPreviousAccount(context: CompanyContext, access: Credentials, Customers: Fields[]): void {
  accounts.create(context, { Name: 'Previous service', Secret: secretOf(access), Customers });
}

export const previousServiceRoute = route(
  'POST Vendaro/ImportCustomersFromVendaro',
  { body: credentials },
  (context, { body }) =>
    accounts.list(context).find(({ Secret }) => Secret === secretOf(body))?.Customers ?? {
      ErrorMessage: 'The API key or the pin is not correct.',
    },
);
