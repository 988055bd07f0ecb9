import { Collection } from '../storage/records';

/** The check-ins of the kiosk. `Id` is the queue number, which is never given twice. */
export const serviceRequests = new Collection({
  controller: 'QueuedServiceRequests',
  key: 'QueuedServiceRequestId',
  owner: 'store',
});
