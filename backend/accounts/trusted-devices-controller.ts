/*
 * Lets a registered device renew its access token without a password. A signed-in device first
 * asks for a refresh token, of which only the hash is stored. Later it sends that token with its
 * old access token, and gets a fresh one as long as the device is not removed and the user still
 * works in the store. Removing a device only marks its record, and the marked record then blocks
 * both routes.
 */
import { hash, randomBytes } from 'node:crypto';
import { z } from 'zod';
import { identify } from '../frame/callers';
import { publicRoute, route } from '../frame/route';
import { mayWorkAs } from '../resellers/portal-access';
import { withoutClientFields } from '../storage/fields';
import { Collection } from '../storage/records';
import { worksInStore } from './accounts';

const devices = new Collection<{ DeviceId: string; TokenHash: string; FormerTokenHash?: string; IsRemoved: boolean }>({
  controller: 'RefreshTokens',
  key: 'RefreshTokenId',
  owner: 'company',
  parent: 'DeviceId',
});

const hashOf = (refreshToken: string) => hash('sha256', refreshToken);

export const trustedDeviceRoutes = [
  // The first call registers the device. A removed one is remembered, or its next start would register it again.
  route(
    'GET jwt/GetNewRefreshToken',
    { params: { deviceId: z.string().min(1), companyId: z.string().optional(), deviceName: z.string().default('') } },
    (context, { deviceId, companyId, deviceName }) => {
      const [device] = devices.childrenOf(context, deviceId);
      if (device?.IsRemoved || (companyId && companyId !== context.companyId)) return null;

      // Each call makes a new token and moves the hash of the last one to `FormerTokenHash`. After
      // tokens A, B and C have been given in turn, B and C work and A does not.
      const refreshToken = randomBytes(32).toString('base64url');
      const fields = {
        DeviceId: deviceId,
        DeviceName: deviceName,
        LoginDateTime: context.now,
        TokenHash: hashOf(refreshToken),
        // Still good, as the device keeps it when this reply is lost.
        FormerTokenHash: device?.TokenHash,
      };
      if (device) devices.update(context, device, fields);
      else devices.create(context, fields);
      return refreshToken;
    },
  ),

  // The refresh token stays the same, so that a lost reply or a second window does not end the session.
  publicRoute(
    'POST jwt/refresh',
    { body: z.object({ token: z.string(), refreshToken: z.string() }) },
    async (context, { body }) => {
      // The access token may have expired, which is the usual reason for this call, but its
      // signature must still hold. Customers and other callers that are not staff are turned away.
      const staff = identify(['staff'], await context.tokens.verifyEvenIfExpired(body.token));
      if (!staff) return null;

      // The route is public, so the company comes from the signed claims.
      const company = { ...context, companyId: staff.companyId };
      const given = hashOf(body.refreshToken);
      const isTrusted = devices
        .list(company)
        .some((device) => !device.IsRemoved && [device.TokenHash, device.FormerTokenHash].includes(given));
      // Asked again at each refresh, so that somebody taken off the store cannot renew a session
      // by means of a device that is still trusted.
      if (!isTrusted || !worksInStore(company, staff.userId, staff.storeId)) return null;
      const { ResellerUserId } = staff.claims;
      if (ResellerUserId && !mayWorkAs(context, ResellerUserId, staff)) return null;
      return { token: await context.tokens.issue(staff.claims), refreshToken: body.refreshToken };
    },
  ),

  route('GET Companies/GetTrustedDevices', {}, (context) =>
    devices
      .list(context)
      .filter((device) => !device.IsRemoved)
      .map((device) => withoutClientFields(device, ['TokenHash', 'FormerTokenHash'])),
  ),

  route(
    'GET Companies/RemoveTrustedDevice',
    { params: { refreshTokenId: z.string() } },
    (context, { refreshTokenId }) => {
      // An id that the company does not have changes nothing and gives false.
      const device = devices.find(context, refreshTokenId);
      // The hashes stay in the record; it is the mark that `jwt/refresh` looks at.
      if (device) devices.update(context, device, { IsRemoved: true });
      return Boolean(device);
    },
  ),
];
