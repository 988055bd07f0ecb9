import type { CompanyContext } from '../frame/context';
import type { Fields } from '../storage/fields';
import { stores } from './store-records';
import { withCheckedZone } from './store-zone';

const FIRST_SETTINGS = {
  TimeZoneId: 'UTC',
  Culture: 'en-US',
  CurrencyCode: 'USD',
  CurrencyDisplay: 'symbol-narrow',
  FirstDayOfWeek: 0,
  TransactionsPrefix: '',
  ProductionPerHour: 80,
  CapitalizeFirstLast: true,
};

/** A store as every store begins: its own record, and no staff, items, registers or templates. */
export function createEmptyStore(context: CompanyContext, fields: Fields) {
  const given = Object.entries(fields).filter(([, value]) => value !== undefined && value !== null);
  return stores.create(context, withCheckedZone({ ...FIRST_SETTINGS, ...Object.fromEntries(given) }));
}
