/*
 * Checks which member of one household namesake picks for a typed name.
 */
import { expect, it } from 'vitest';
import { namesake } from './namesakes';

const HOUSEHOLD = ['Jon Smith', 'Jane Smith-Lee', 'Tan Wei Ming', 'Śárka Smith', 'Seaview'].map((DisplayName) => ({
  DisplayName,
}));

// One letter apart passes in four (3 < 4, john) but not in three (3 < 3, joe).
it.each([
  ['jon smith', 'Jon Smith'],
  ['Lee Smith, Jane', 'Jane Smith-Lee'],
  ['Sarka Smith', 'Śárka Smith'],
  ['John Smith', 'Jon Smith'],
  ['Jane Smith', 'Jane Smith-Lee'],
  ['Tan Mei Ling', undefined],
  ['Joe Smith', undefined],
  ['Ann Lee', undefined],
])('the name "%s" is that of: %s', (name, expected) => {
  expect(namesake(name, HOUSEHOLD)?.DisplayName).toBe(expected);
});
