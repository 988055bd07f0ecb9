/*
 * Lets the users of a reseller's portal see their clients with stores, roles and users, move text
 * messages to a client, and get a token to work in a client's store. Handlers first look up the
 * portal user, mostly with the right that the call needs, and then narrow the data to the clients
 * that this user may reach. The token call instead asks `mayWorkAs`. Records are cut down to named
 * fields before they are sent, so a new field stays private until it is listed.
 */
import { z } from 'zod';
import { staffClaims } from '../accounts/accounts';
import { AccountRefusal, NotAllowed } from '../frame/errors';
import { resellerRoute } from '../frame/route';
import { pick } from '../storage/fields';
import { companies, companyOf, roles, stores, users } from '../stores/store-records';
import { allowedClients, atClient, mayTakeRole, mayWorkAs, openSeats, portalUser } from './portal-access';
import { rightsOf } from './reseller-users';
import { atReseller, findReseller, resellers } from './resellers';

const COMPANY_FIELDS = ['CompanyId', 'Name', 'PrePaidTextMessageBalance'];
const STORE_FIELDS = [
  'StoreId',
  'CompanyId',
  'Name',
  'Culture',
  'CurrencyCode',
  'CurrencyDisplay',
  'TimeZoneId',
  'FirstDayOfWeek',
  'TransactionsPrefix',
];

/**
 * A missing value becomes NaN and is refused, while an empty one becomes 0; a `pageSize` of 0
 * gives an empty page.
 */
const count = z.coerce.number().int().min(0);

export const resellerClientRoutes = [
  resellerRoute('GET ResellerApp/GetResellerApp', {}, (context) =>
    pick(findReseller(context, portalUser(context).ResellerId) ?? {}, [
      'ResellerId',
      'Name',
      'Email',
      'TextMessageBalance',
    ]),
  ),

  // The reports and the editor of the rights need the stores too.
  resellerRoute(
    'GET ResellerApp/GetCompanies',
    { params: { skip: count, pageSize: count } },
    (context, { skip, pageSize }) => {
      const user = portalUser(context, 'canAccessStores', 'canAccessReports', 'canViewUsers');
      // Users with different rights share this call, so the pay structures go only to those who
      // may open the reports.
      const fields = [...COMPANY_FIELDS, ...(rightsOf(user).canAccessReports ? ['EmployeePayStructuresJson'] : [])];
      return allowedClients(context, user)
        .slice(skip, skip + pageSize)
        .map((client) => ({
          ...pick(client.company, fields),
          Stores: client.stores.map((store) => pick(store, STORE_FIELDS)),
        }));
    },
  ),

  // Nothing tells a repeat from a second transfer, so the client sends this once.
  resellerRoute(
    'GET ResellerApp/AddTextMessage',
    { params: { companyId: z.string(), quantity: z.string().transform(Number) } },
    (context, { companyId, quantity }) => {
      const user = portalUser(context, 'canApplySMSCredits');
      const client = atClient(context, user, companyId);
      const [reseller, company] = [findReseller(context, user.ResellerId), companyOf(client)];
      if (!reseller) throw new NotAllowed();
      // The parameter is turned into a number without a check, so text such as "abc" arrives here
      // as NaN and is refused together with fractions.
      if (!Number.isInteger(quantity)) throw new AccountRefusal('The quantity must be a whole number.');

      // A negative quantity takes messages back. With 100 at the reseller and 20 at the client, 30
      // gives 70 and 50, while -30 would leave the client at -10 and is refused.
      const resellerTextMessageBalance = reseller.TextMessageBalance - quantity;
      const companyTextMessageBalance = company.PrePaidTextMessageBalance + quantity;
      if (resellerTextMessageBalance < 0 || companyTextMessageBalance < 0)
        throw new AccountRefusal('There are not enough text messages left for this transfer.');
      // Both balances are checked before either is written, so a refusal changes nothing. There is
      // no `await` between reading and writing them; one would let another request change a
      // balance in the meantime.
      resellers.update(atReseller(context, user.ResellerId), reseller, {
        TextMessageBalance: resellerTextMessageBalance,
      });
      companies.update(client, company, { PrePaidTextMessageBalance: companyTextMessageBalance });
      return { companyTextMessageBalance, resellerTextMessageBalance };
    },
  ),

  resellerRoute('GET ResellerApp/GetCompanyRoles', { params: { companyId: z.string() } }, (context, { companyId }) => {
    const user = portalUser(context, 'canAccessStores');
    // Leaves out the roles that this user may not take on, even within a client that is open to
    // them.
    return roles
      .list(atClient(context, user, companyId))
      .filter((role) => mayTakeRole(user, role))
      .map((role) => pick(role, ['RoleId', 'Name', 'BooleanPermissions']));
  }),

  resellerRoute(
    'GET ResellerApp/getStoreUsersByRoleId',
    { params: { roleId: z.string(), storeId: z.string() } },
    (context, { roleId, storeId }) =>
      openSeats(context, portalUser(context, 'canAccessStores'), storeId)
        .filter(({ RoleId }) => RoleId === roleId)
        .map((seat) => ({
          ...pick(seat, ['StoreUserId', 'StoreId', 'UserId', 'RoleId']),
          User: pick(users.findPublic(context, seat.UserId) ?? {}, ['UserId', 'DisplayName']),
        })),
  ),

  resellerRoute(
    'GET jwt/GetResellerToken',
    { params: { storeId: z.string(), companyId: z.string(), userId: z.string() } },
    async (context, { storeId, companyId, userId }) => {
      const ResellerUserId = context.resellerUserId;
      // `mayWorkAs` is given only the store and the user, so the company has to be checked here:
      // the store must be found under the company named in the call, or the claims could pair it
      // with a wrong one.
      if (!stores.find({ ...context, companyId }, storeId) || !mayWorkAs(context, ResellerUserId, { storeId, userId }))
        throw new NotAllowed();
      // The claims are those of staff, with the portal user added, so the token still tells who is
      // working under the staff user's id.
      const claims = { ...staffClaims(companyId, userId, storeId), ResellerUserId };
      return { access_token: await context.tokens.issue(claims) };
    },
  ),
];
