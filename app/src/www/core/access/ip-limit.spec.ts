/*
 * Runs a table of limits and addresses through isIpAllowed.
 */
import { expect, it } from 'vitest';
import { isIpAllowed } from './ip-limit';

// "10.0.0" is not a complete address, so it is read as an expression and admits 10.0.0.77.
it.each([
  ['', undefined, true],
  ['.*', undefined, false],
  ['10.0.0.1', '10.0.0.1', true],
  ['10.0.0.1', '110.0.0.12', false],
  ['10.0.0.1, 10.0.0.2', '10.0.0.2', true],
  ['2001:db8::1', '2001:db8::12', false],
  ['^10\\.0\\.', '10.0.3.4', true],
  ['10.0.0', '10.0.0.77', true],
  ['(', '10.0.0.1', false],
])('the limit %j admits %s: %s', (limit, address, isAllowed) => expect(isIpAllowed(limit, address)).toBe(isAllowed));
