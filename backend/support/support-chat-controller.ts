import { z } from 'zod';
import { route } from '../frame/route';
import { Collection } from '../storage/records';
import { users } from '../stores/store-records';

const supportAgents = new Collection<{ status: string }>({
  controller: 'SupportAgents',
  key: 'SupportAgentId',
  owner: 'company',
});

/** The staff chat is offered to a company that has support staff. The demo has none. */
export const supportChatRoutes = [
  route('GET Bitrix24/CheckServerCertificate', {}, (context) => supportAgents.list(context).length > 0),
  route('GET Bitrix24/GetDepartmentUsers', {}, (context) => supportAgents.list(context)),
  // The chat knows a visitor by the user's own record, so there is nothing to create.
  route('GET Bitrix24/CreateChatUser', { params: { userId: z.string() } }, (context, { userId }) => {
    const user = users.find(context, userId);
    return user && { id: user.UserId, name: user.DisplayName };
  }),
];
