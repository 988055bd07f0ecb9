/*
 * Holds the demo staff and creates their roles, accounts, user records and store memberships.
 * hashSecrets has to be awaited first, because hireStaff itself is synchronous and takes the
 * finished hashes. For each person it creates a role, then an account and a user under one shared
 * id, and then a membership with the PIN for each store where they work. What a role may do is
 * derived from the client's menu table, minus what the person's entry closes or refuses.
 */
import { randomUUID } from 'node:crypto';
import { hashPin } from '@core/access/pin-hash';
import english from '@www/assets/i18n/en.json' with { type: 'json' };
import { createAccount, makeAuthor } from '../accounts/accounts';
import { hashPassword } from '../accounts/passwords';
import type { CompanyContext } from '../frame/context';
import { EMPTY_GUID } from '../storage/fields';
import { roles, storeUsers, users } from '../stores/store-records';
import type { CompanyDescription, StaffRole } from '../testing/controls-types';

interface Person {
  name: string;
  role: string;
  pin: string;
  timeOutSecs: number;
  pay: { HourlyRate: number; TransactionsCommissionRate: number; ProcessesCommissionRate: number };
  /** The menus whose pages the role may not open, and the features that it lacks. */
  closedMenus: string[];
  /**
   * Keys of the menu table. Those below FIRST_NOTIFICATION are granted unless listed here; those
   * from it upwards are refused unless listed in `notifications`.
   */
  refused: number[];
  notifications?: number[];
}

const REPORTS = 30;
const LOCAL_DATABASES = 29;
const SETUP_WIZARD = 134;
const VIEW_WAGES = 356;
const TIMESHEET_NOTICES = [400, 410];
const CASHIER_REFUSED = [
  199, 301, 302, 303, 306, 307, 308, 309, 310, 311, 320, 321, 330, 331, 332, 334, 335, 340, 346, 350, 360, 378,
];

/**
 * Names need exactly a first and a last part, since hiring splits them at the space. The last two
 * digits of the PIN also end the phone number, so distinct endings keep the numbers apart.
 */
export const STAFF: Record<StaffRole, Person> = {
  owner: {
    name: 'Olivia Hart',
    role: 'Owner',
    pin: '1111',
    pay: { HourlyRate: 40, TransactionsCommissionRate: 1, ProcessesCommissionRate: 2 },
    timeOutSecs: 0,
    closedMenus: [],
    refused: [],
    notifications: TIMESHEET_NOTICES,
  },
  manager: {
    name: 'Marco Silva',
    role: 'Manager',
    pin: '2222',
    pay: { HourlyRate: 34, TransactionsCommissionRate: 2, ProcessesCommissionRate: 4 },
    timeOutSecs: 900,
    closedMenus: ['AccountSettings'],
    refused: [LOCAL_DATABASES, 330, VIEW_WAGES],
  },
  cashier: {
    name: 'Chloe Nguyen',
    role: 'Cashier',
    pin: '3333',
    pay: { HourlyRate: 27, TransactionsCommissionRate: 2, ProcessesCommissionRate: 5 },
    timeOutSecs: 300,
    closedMenus: ['Settings', 'AccountSettings', 'CustomerAccess', 'Reports', 'EmployeeReports', 'CustomerReports'],
    refused: [...CASHIER_REFUSED, LOCAL_DATABASES, REPORTS, SETUP_WIZARD, VIEW_WAGES],
  },
};

/**
 * The order in STAFF decides the employee references: E-001 for the owner, E-002 for the manager
 * and E-003 for the cashier.
 */
export const STAFF_ROLES = Object.keys(STAFF) as StaffRole[];

const FIRST_NOTIFICATION = 400;

export interface Secrets {
  passwordHash: string;
  pinHashes: Map<string, string>;
}

const secretsByPassword = new Map<string, Secrets>();

/** Hashing is slow by design, so the companies that one process generates share their hashes. */
export async function hashSecrets(password: string): Promise<Secrets> {
  // The map is keyed by the password alone, because the PINs are the same in each company. A
  // repeated call with a known password gets the same object back, so callers must not change it.
  const secrets = secretsByPassword.get(password) ?? {
    passwordHash: await hashPassword(password),
    pinHashes: new Map(
      await Promise.all(Object.values(STAFF).map(async ({ pin }) => [pin, await hashPin(pin)] as const)),
    ),
  };
  secretsByPassword.set(password, secrets);
  return secrets;
}

/** Gives the new role's id. */
export function createRole(context: CompanyContext, staffRole: StaffRole): string {
  const person = STAFF[staffRole];
  return roles.create(context, { Name: person.role, BooleanPermissions: permissionsOf(person), IntegerPermissions: '' })
    .RoleId;
}

interface Hiring {
  storeIds: string[];
  /** The others have a log-in, but work in no store. */
  working: StaffRole[];
  mailDomain: string;
  secrets: Secrets;
  /** Default: each has their own. */
  timeOutSecs?: number;
}

export function hireStaff(
  context: CompanyContext,
  { storeIds, working, mailDomain, secrets, timeOutSecs }: Hiring,
): CompanyDescription['users'] {
  // Each call makes a new role, even for somebody who works in no store; that person gets an
  // account and a user record, but no membership and so no PIN.
  const hire = (staffRole: StaffRole) => {
    const person = STAFF[staffRole];
    const [FirstName, LastName] = person.name.split(' ');
    const [userId, userName] = [randomUUID(), `${staffRole}@${mailDomain}`];
    const RoleId = createRole(context, staffRole);

    createAccount(context, {
      userId,
      userName,
      companyId: context.companyId,
      passwordHash: secrets.passwordHash,
      setupUrlId: null,
    });
    // The id is the same as the account's, which ties the log-in to this record. The pay structure
    // starts as the empty id and is set later by addPayroll for the team that it is given.
    users.create(context, {
      UserId: userId,
      DisplayName: person.name,
      FirstName,
      LastName,
      Email: userName,
      Phone: `04915701${person.pin.slice(2)}`,
      JobTitle: person.role,
      EmployeeRef: `E-00${STAFF_ROLES.indexOf(staffRole) + 1}`,
      ...person.pay,
      ProductionCapacity: 100,
      PayStructure: EMPTY_GUID,
      PreferencesJson: JSON.stringify({ showLiveChatAtStartup: false, showVideosAtStartup: false }),
    });
    for (const storeId of working.includes(staffRole) ? storeIds : []) {
      // The store keeps the hash of the PIN, while the returned description has the PIN itself for
      // whoever logs in. The `??` lets a time-out of 0, such as the owner's, stand.
      const membership = {
        UserId: userId,
        RoleId,
        Pin: secrets.pinHashes.get(person.pin),
        TimeOutSecs: timeOutSecs ?? person.timeOutSecs,
      };
      storeUsers.create({ ...context, storeId }, { ...membership, DefaultPage: 'transact', LimitAccessFromIPs: '' });
    }
    return { userId, userName, displayName: person.name, pin: person.pin };
  };
  return { owner: hire('owner'), manager: hire('manager'), cashier: hire('cashier') };
}

/** `UserType` only shows the Admin menu; the mark on the account gives the right. */
export function appointAuthor(context: CompanyContext, userId: string): void {
  makeAuthor(context, userId);
  const user = users.find(context, userId);
  // Without a user record only the account is marked.
  if (user) users.update(context, user, { UserType: 1 });
}

/** A row for every entry of the menu table, since the client grants what a role leaves out. */
function permissionsOf({ closedMenus, refused, notifications = [] }: Person): string {
  // For example, key 330 is refused to the manager and the cashier by their lists and granted to
  // the owner, while 400 is true for the owner alone, the only one with notifications. An entry
  // without a MENUID can only be refused by its key.
  const entries: { KEY: number; MENUID?: string }[] = Object.values(english.MENUS);
  const rows = entries.map(({ KEY, MENUID = '' }) => ({
    type: KEY,
    value:
      KEY < FIRST_NOTIFICATION ? !refused.includes(KEY) && !closedMenus.includes(MENUID) : notifications.includes(KEY),
    days: -1,
    date: '',
  }));
  return JSON.stringify(rows);
}
