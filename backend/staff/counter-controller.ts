import { route } from '../frame/route';
import { deleteRoute } from '../settings/record-routes';
import { Collection } from '../storage/records';

export const serviceRequests = new Collection({
  controller: 'QueuedServiceRequests',
  key: 'QueuedServiceRequestId',
  owner: 'store',
  twins: ['Contact'],
});

/** What the shell asks when a user takes over the counter. */
export const counterRoutes = [
  route('GET QueuedServiceRequests/GetTotalRequests', {}, (context) => serviceRequests.list(context).length),
  deleteRoute(serviceRequests),
];
