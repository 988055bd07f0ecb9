/*
 * Keeps the store's queue of check-ins. A check-in is validated, found or created under its id and
 * returned with its number, and both adding and deleting then announce the new count to the
 * company's listeners.
 */
import { z } from 'zod';
import type { StoreContext } from '../frame/context';
import { Refusal } from '../frame/errors';
import { route } from '../frame/route';
import { followMerges } from '../merges/merged-ids';
import { publish } from '../realtime/publish';
import { optionalDateTime, optionalText } from '../storage/fields';
import { serviceRequests } from './service-requests';

const checkIn = z.object({
  QueuedServiceRequestId: optionalText,
  RequestDateTime: optionalDateTime,
  ContactJson: optionalText,
});

export const serviceQueueRoutes = [
  // Who was merged into another customer since is served as that one.
  route('GET QueuedServiceRequests/GetRequests', {}, (context) => followMerges(context, serviceRequests.list(context))),
  route('GET QueuedServiceRequests/GetTotalRequests', {}, (context) => serviceRequests.list(context).length),

  route('POST QueuedServiceRequests', { body: checkIn }, (context, { body }) => {
    if (!isJsonObject(body.ContactJson)) throw new Refusal('A check-in needs its customer.');
    // A repeat with the same id gets the stored check-in back, so it takes no second number.
    const request =
      serviceRequests.find(context, body.QueuedServiceRequestId) ??
      serviceRequests.create(context, { ...body, RequestDateTime: body.RequestDateTime ?? context.now });
    if (request['StoreId'] !== context.storeId) throw new Refusal('The check-in belongs to another store.');
    announceCount(context);
    return request;
  }),

  // One that is gone already counts as deleted, so that a repeat succeeds. Another store's does not.
  route('DELETE QueuedServiceRequests/:key', { params: { key: z.string() } }, (context, { key }) => {
    const stored = serviceRequests.findPublic(context, key);
    // A foreign check-in stops here. A missing one passes on, and the count is announced again.
    if (stored && stored['StoreId'] !== context.storeId) return false;
    serviceRequests.remove(context, key);
    announceCount(context);
    return true;
  }),
];

/**
 * Counts the list as it stands, so call it after the change.
 */
function announceCount(context: StoreContext): void {
  publish(context, 'updateQueue', { storeId: context.storeId, count: serviceRequests.list(context).length });
}

/**
 * Missing text is parsed as '', which throws and gives false. '[]' and 'null' are valid JSON but
 * fail the schema.
 */
function isJsonObject(text: string | null | undefined): boolean {
  try {
    return z.looseObject({}).safeParse(JSON.parse(text ?? '')).success;
  } catch {
    return false;
  }
}
