import { expect, it } from 'vitest';
import { localNumber } from './company-setup-data';

it.each([
  ['0412 345 678', '412 345 678'],
  ['+61 412 345 678', '412 345 678'],
  ['0061 (0)412 345 678', '412 345 678'],
  ['6141 2345', '6141 2345'],
  ['+44 7911 123456', '+44 7911 123456'],
])('%s beside "+61" is stored as %s', (typed, stored) => {
  expect(localNumber(typed, '61')).toBe(stored);
});
