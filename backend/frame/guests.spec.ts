/*
 * Checks both limits on what strangers and customers may send: the length of a single text, by
 * calling the routes directly, and the size of the whole call, over HTTP. Staff serve as the
 * counterexample.
 */
import { expect, it } from 'vitest';
import { customerClaims } from '../accounts/accounts';
import { ROUTES } from '../routes';
import { clientOf, useBackend } from '../testing/test-backend';
import { GUEST_BODY_LIMIT, isGuest, TOO_MUCH } from './guests';

const backend = useBackend();

it('reads no long text of a stranger or a customer, whatever they call', async () => {
  const context = await backend.context();
  const somebody = { companyId: 'c', storeId: 's', userId: 'u', contactId: 'k' };
  const bearer = await context.tokens.issue(customerClaims(somebody));
  // Two characters repeated 524,288 times make 1,048,576, far beyond the 2,000 allowed.
  const text = 'a.'.repeat(GUEST_BODY_LIMIT);
  const served = ROUTES.filter(({ serves }) => serves.some(isGuest));
  // Guards the loop: with an empty list it would pass without testing anything.
  expect(served.length).toBeGreaterThan(40);
  for (const route of served) {
    const inQuery = route.answer(context, { bearer, params: { text }, body: null });
    await expect(inQuery, route.address).rejects.toThrow(TOO_MUCH);
    const inBody = route.answer(context, { bearer, params: {}, body: [{ Email: text }] });
    await expect(inBody, route.address).rejects.toThrow(TOO_MUCH);
  }
});

it('takes a large call from staff only', async () => {
  const { company, client } = await backend.open();
  const { ContactId } = await company.record('Contacts', 'Ben Carter');
  // The text alone fills the limit, so the JSON around it takes the call over.
  const large = [{ Copy: 'x'.repeat(GUEST_BODY_LIMIT) }];
  const customer = clientOf(company.host, await company.token({ Role: 'Customer', ContactId }));

  expect((await clientOf(company.host).send('POST', 'SupportTickets', large)).status).toBe(401);
  expect(await customer.post('QueuedEmails', large)).toEqual({ Error: TOO_MUCH });
  expect(await client.post('Transactions/GetMissingParts', large)).not.toEqual({ Error: TOO_MUCH });
});
