import { route } from '../frame/route';
import { Collection } from '../storage/records';

const supportAgents = new Collection<{ status: string }>({
  controller: 'SupportAgents',
  key: 'SupportAgentId',
  owner: 'company',
});

/** The staff chat is offered to a company that has support staff. The demo has none. */
export const supportChatRoutes = [
  route('GET Bitrix24/CheckServerCertificate', {}, (context) => supportAgents.list(context).length > 0),
  route('GET Bitrix24/GetDepartmentUsers', {}, (context) => supportAgents.list(context)),
];
