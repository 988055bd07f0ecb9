/*
 * Drives the real LogProvider and reads what it leaves in ErrorQueueProvider and on a silenced
 * console. The tests cover the length of the ring, the masking of secrets, the limit on large
 * values, values that throw, and an error that is dropped on mobile.
 */
import { TestBed } from '@angular/core/testing';
import { actAsBuild } from '@www/testing/act-as-build';
import { expect, it, vi } from 'vitest';
import { ErrorQueueProvider } from './error-queue-provider';
import { LogProvider } from './log-provider';

/**
 * The reset clears the calls of earlier tests, so `printed` holds only what the current one logs.
 */
function setUp() {
  const printed = vi
    .spyOn(console, 'log')
    .mockReset()
    .mockImplementation(() => undefined);
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  return { log: TestBed.inject(LogProvider), ring: TestBed.inject(ErrorQueueProvider), printed };
}

it('keeps the last 200 lines, and every error on top of them', () => {
  const { log, ring } = setUp();
  // Writes 201 lines, so "Step 0" is pushed out and "Step 1" becomes the oldest.
  for (let step = 0; step <= 200; step++) log.log(`Step ${step}`);
  log.log('Not kept', true);
  expect(ring.Logs).toHaveLength(200);
  expect(ring.Logs[0]).toMatch(/^\d\d:\d\d:\d\d Log message: "Step 1"$/);
  expect(ring.logged.value).toBe('Step 200');

  log.handleError(new Error('Broken'));
  log.log('Next');
  // The error is added without trimming, which makes 201. "Next" makes 202 and drops a single old
  // line, so the list stays one longer than the ring.
  expect(ring.Logs).toHaveLength(201);
  expect(ring.Logs.at(-2)).toMatch(/ Error message: Broken Error stack= "Error: Broken/);
});

it('masks secrets at every depth, in the ring and on the console', () => {
  const { log, ring, printed } = setUp();
  // Some secrets sit under a key that is masked by name. Others, such as `Key`, are covered only
  // because the object around them is masked whole, and `row.Value` only by the look of its text.
  const store = {
    Name: 'High Street',
    StoreUsers: [{ Pin: 'secret', User: { Password: 'secret' } }],
    PaymentMethods: [{ Processor: { Key: 'secret' }, ProcessorSettings: 'secret' }],
    HttpRequestTemplates: [{ RequestHeaders: '[{"Value":"secret"}]', HttpRequestHeaders: [{ Value: 'secret' }] }],
    KioskSettingsJson: 'secret',
    Customer: { PaymentTokens: '{"Stripe":"secret"}', PaymentTokensDic: { Stripe: 'secret' } },
    kiosk: { exitPin: 'secret' },
    reply: { access_token: 'secret', refreshToken: 'secret', ApiKey: 'secret' },
    row: { Value: 'eyJhbGci.secret.secret' },
  };
  log.log(store);
  log.handleError(store);

  const everything = JSON.stringify([ring.Logs, ring.logged.value, printed.mock.calls]);
  expect(everything).toContain('High Street');
  expect(everything).not.toContain('secret');
  // Masking works on a copy, so the store in use keeps its values.
  expect(store.StoreUsers[0].Pin).toBe('secret');
});

it('stops reading a large value at 64 kB', () => {
  const { log, ring } = setUp();
  const toJSON = vi.fn(() => ({ Name: 'x'.repeat(100) }));
  log.log({ Items: Array(20_000).fill({ toJSON }) });

  // The 30 leave space for the time and the words before the value, 22 characters together.
  expect(ring.Logs[0].length).toBeLessThan(64 * 1024 + 30);
  // An item takes 1 for the object, 8 for its key and 102 for its text. 64 kB hold about 590 of
  // these 111, so the other items are never read.
  expect(toJSON.mock.calls.length).toBeLessThan(700);
});

it('survives a value that cannot be read', () => {
  const { log, ring } = setUp();
  log.log({ toJSON: () => JSON.parse('{') as unknown });
  expect(ring.Logs[0]).toContain('stringify crashed on log');
});

it.each([
  [true, 0],
  [false, 1],
])('with the mobile host %s, a "readyState" error leaves %d lines', (isMobileApp, lines) => {
  const { log, ring } = setUp();
  actAsBuild({ isMobileApp });
  log.handleError(new Error('Cannot read readyState'));
  expect(ring.Logs).toHaveLength(lines);
});
