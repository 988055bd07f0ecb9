/*
 * Checks how a role's stored permissions combine with the defaults, and what a store user may then
 * open. `memberWith` puts a role and a user into a company, so that filling a store user has to
 * find both by their ids, and the tests read the outcome from that member.
 */
import { describe, expect, it, vi } from 'vitest';
import { filled } from '../entity';
import { entityWorld, json } from '../testing/entity-world';

function memberWith(permissions: object[], row: object = {}) {
  const Roles = [{ RoleId: 'r', BooleanPermissions: json(permissions) }];
  const { factory } = entityWorld({ company: { Roles, Users: [{ UserId: 'u' }] } });
  return { factory, member: filled(factory.createStoreUser(), { RoleId: 'r', UserId: 'u', ...row }) };
}

describe('Role', () => {
  it('starts with pages and features granted, but for those withheld or absent from the brand', () => {
    const { factory, state } = entityWorld();
    state.enableProgressTracking = false;
    const rows = factory.createRole().BooleanPermissionsArray;
    // 29 is on the list of withheld types, and 400 is the first number that counts as a
    // notification.
    expect(rows.filter((row) => !row.value).map((row) => row.type)).toEqual([29, 400]);
    // Without progress tracking the row is left out altogether, not merely refused.
    expect(rows.map((row) => row.type)).not.toContain(341);
  });

  it('lays stored rows over the defaults, and uses a fallback only for a type that MENUS lacks', () => {
    const { Role } = memberWith([
      { type: 341, value: false },
      { type: 215, value: false },
      { type: 218, value: true },
      { type: 310, value: true },
    ]).member;
    expect(Role).toMatchObject({ canMarkDone: false, canVoid: true, canRefund: false, canOutsource: true });
    // 218 keeps its own stored value, while 219 has none and takes the `false` of the older type
    // 215.
    expect([218, 219].map((type) => Role.getPermission(type)?.value)).toEqual([true, false]);
  });
});

describe('StoreUser', () => {
  const ROUTES = ['/app/transact', '/app/reports/payments', '/app/unlisted'];

  it.each([
    ['follows its role', {}, [true, false, true]],
    ['refuses an inactive user everything', { User: { IsActive: false } }, [false, false, false]],
    ['refuses everything when the role is unknown', { RoleId: 'gone' }, [false, false, false]],
  ])('%s', (_, row, allowed) => {
    const { member, factory } = memberWith([{ type: 20, value: false }], row);
    // The second user is filled from the first, so a role already marked as missing must be
    // recognised again and not pass for a real one.
    for (const storeUser of [member, filled(factory.createStoreUser(), member)]) {
      // The unlisted route has no permission type and is open by default, but an inactive user or
      // a missing role is refused before that rule applies.
      expect(ROUTES.map((route) => storeUser.checkAccess(route))).toEqual(allowed);
    }
  });

  it('has no permission or capability without a role', () => {
    const { Role } = memberWith([], { RoleId: undefined }).member;
    expect(Role.BooleanPermissionsArray.some((row) => row.value)).toBe(false);
    expect(Role.canVoid).toBeFalsy();
  });

  // A date outweighs `days`: 7 to 10 March, both included, makes 4. A date still to come gives 0,
  // while zero days or an unreadable date mean no limit.
  it.each([
    [{ date: '2024-03-07', days: 30 }, 4],
    [{ days: 30 }, 30],
    [{ date: '2024-03-12' }, 0],
    [{ days: 0 }, -1],
    [{ date: 'soon' }, -1],
  ])('limits a report with %j to %i days', (limit, days) => {
    const { member } = memberWith([
      { type: 20, value: true, ...limit },
      { type: 1, value: true, days: 5 },
    ]);
    vi.setSystemTime('2024-03-10T15:00:00');
    // The first route stays at -1 although its row says 5 days, because only types with a date
    // picker are limited.
    expect(ROUTES.map((route) => member.getDaysAccess(route))).toEqual([-1, days, -1]);
  });
});
