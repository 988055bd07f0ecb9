/*
 * Covers doubled and missing slashes, and pieces that are empty or undefined, which change
 * nothing.
 */
import { expect, it } from 'vitest';
import { joinRoute } from './join-route';

it('puts exactly one slash between the pieces', () => {
  expect(joinRoute('/app/', '/pin')).toBe('/app/pin');
  expect(joinRoute('/app', undefined, 'transact/', '/summary')).toBe('/app/transact/summary');
  expect(joinRoute('/app/', '')).toBe('/app/');
});
