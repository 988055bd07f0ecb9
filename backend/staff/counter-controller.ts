import { z } from 'zod';
import { route } from '../frame/route';
import { deleteRoute } from '../settings/record-routes';
import { optionalDateTime } from '../storage/fields';
import { Collection } from '../storage/records';

export const timeLogs = new Collection<{ LogDateTime: string }>({
  controller: 'TimeLogs',
  key: 'TimeLogId',
  owner: 'store',
  parent: 'UserId',
});

export const serviceRequests = new Collection({
  controller: 'QueuedServiceRequests',
  key: 'QueuedServiceRequestId',
  owner: 'store',
  twins: ['Contact'],
});

const timeLog = z.object({ UserId: z.string(), LogType: z.boolean(), LogDateTime: optionalDateTime });

/** What the shell asks when a user takes over the counter. */
export const counterRoutes = [
  route('GET TimeLogs/GetLastTimeLog', { params: { userId: z.string() } }, (context, { userId }) =>
    timeLogs
      .childrenOf(context, userId)
      .sort((a, b) => a.LogDateTime.localeCompare(b.LogDateTime))
      .at(-1),
  ),

  route('POST TimeLogs', { body: timeLog }, (context, { body }) =>
    timeLogs.create(context, { ...body, LogDateTime: body.LogDateTime ?? context.now }),
  ),

  route('GET QueuedServiceRequests/GetTotalRequests', {}, (context) => serviceRequests.list(context).length),
  deleteRoute(serviceRequests),
];
