/*
 * Links a payment method to a simulated Stripe account and unlinks it again. ConnectStart stores
 * an invitation under a random code and gives the address of a page that carries it. The code is
 * redeemed by accept, either when that page is opened or when the code is posted to Connect, and
 * both end in the same update of the payment method. ConnectionStatus and Disconnect then work
 * from the StripeUserId stored there.
 */
import { randomUUID } from 'node:crypto';
import type { FastifyInstance } from 'fastify';
import { type CompanyContext, contextOf, type Services } from '../frame/context';
import { route } from '../frame/route';
import { STRIPE_PROCESSOR_ID } from '../settings/payment-processors';
import { paymentMethods } from '../settings/settings-records';
import { Collection } from '../storage/records';
import { name } from './card-inputs';
import { newReference } from './charges';

/**
 * Shared by the address that ConnectStart gives out and the page served below, which must agree.
 */
const PAGE = '/api/card-simulator/connect';

/** Invitations to link a payment method. The key is the authorisation code, and works once. */
const invitations = new Collection<{ Code: string; CompanyId: string; PaymentMethodId: string }>({
  controller: 'StripeInvitations',
  key: 'Code',
  owner: 'company',
});

const method = { paymentMethodId: name };

function accept(context: CompanyContext, code: string): string | undefined {
  const invited = paymentMethods.find(context, invitations.find(context, code)?.PaymentMethodId);
  if (!invited) return undefined;
  const StripeUserId = `acct_${newReference()}`;
  // The settings are encoded twice: this text becomes a field of the JSON below, so a reader has
  // to parse Processor and then its Value.
  const Value = JSON.stringify([{ Key: 'StripeUserId', Value: StripeUserId }]);
  const Processor = JSON.stringify({ Key: STRIPE_PROCESSOR_ID, Value });
  paymentMethods.update(context, invited, { StripeUserId, Processor });
  // Comes after the update, so a code whose payment method is not found is not used up.
  invitations.remove(context, code);
  return StripeUserId;
}

export const stripeConnectRoutes = [
  route('GET StripePayment/ConnectStart', { params: method }, (context, { paymentMethodId }) => {
    const { Code } = invitations.create(context, { Code: randomUUID(), PaymentMethodId: paymentMethodId });
    return { url: `${PAGE}/${Code}` };
  }),

  route('GET StripePayment/ConnectionStatus', { params: method }, (context, { paymentMethodId }) => {
    const stripeUserId = paymentMethods.find(context, paymentMethodId)?.['StripeUserId'];
    return { connected: !!stripeUserId, stripeUserId };
  }),

  route('POST StripePayment/Connect', { params: { authorizationCode: name } }, (context, { authorizationCode }) => {
    const account = accept(context, authorizationCode);
    return account
      ? { stripe_user_id: account }
      : { error: 'invalid_grant', error_description: 'The authorization code is not valid.' };
  }),

  route('POST StripePayment/Disconnect', { params: method }, (context, { paymentMethodId }) => {
    const linked = paymentMethods.find(context, paymentMethodId);
    if (!linked) return false;
    // A processor that was connected after Stripe stays.
    const Processor = String(linked['Processor']).includes(STRIPE_PROCESSOR_ID) ? null : linked['Processor'];
    paymentMethods.update(context, linked, { StripeUserId: null, EcommerceRegisterId: null, Processor });
    return true;
  }),
];

/** Stands for Stripe's authorisation page, where opening it is consent enough. */
export function serveStripeConnect(app: FastifyInstance, services: Services): void {
  app.get<{ Params: { code: string } }>(`${PAGE}/:code`, ({ params: { code } }) => {
    const context = contextOf(services);
    const companyId = invitations.findPublic(context, code)?.CompanyId;
    // The page knows only the code, so the invitation supplies the company. The transaction keeps
    // the link and the removal of the code together.
    return companyId && context.db.transaction(() => accept({ ...context, companyId }, code))
      ? 'The simulated Stripe account is connected. You can close this window.'
      : 'This link is no longer valid.';
  });
}
