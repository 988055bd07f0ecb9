/*
 * Chooses the wording for a mobile phone: CELL for country code '1', MOBILE for any other.
 */
import type { VisitorInfo } from '@core/visitor/visitor-info';

const CELL = { short: 'Cell', label: 'Cell phone', noun: 'cell phone' };
const MOBILE = { short: 'Mobile', label: 'Mobile', noun: 'mobile' };

export function phoneWordsFor({ CountryCode }: VisitorInfo) {
  return CountryCode === '1' ? CELL : MOBILE;
}
