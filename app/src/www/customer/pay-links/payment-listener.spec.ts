/*
 * Drives the listener from a subject in place of the realtime feed, so that the test decides what
 * arrives and can tell from `observed` whether the listener is subscribed.
 */
import { TestBed } from '@angular/core/testing';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { Realtime, type RealtimeMessage } from '@www/integrations/realtime/realtime';
import { Subject } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { PaymentListener } from './payment-listener';

it('hands on each authorisation once, outlives a bad one, logs no payload, and stops', () => {
  const messages = new Subject<RealtimeMessage>();
  TestBed.configureTestingModule({
    providers: [PaymentListener, { provide: Realtime, useValue: { messages: () => messages } }],
  });
  const log = vi.spyOn(TestBed.inject(LogProvider), 'log');
  const handleError = vi.spyOn(TestBed.inject(LogProvider), 'handleError').mockReturnValue();
  const listener = TestBed.inject(PaymentListener);
  const pushed: unknown[] = [];
  TestBed.inject(StateProvider).PaymentAuthorization.subscribe((notice) => pushed.push(notice));

  listener.setupRealtimeListenner('A');
  // A second subscription for the same company would push R twice.
  listener.setupRealtimeListenner('A');
  messages.next({ functionId: 'textReply', payload: '{"Copy":"secret"}' });
  // The function name is compared with its case, so this one is passed over.
  messages.next({ functionId: 'Authorization', payload: '{"requestRef":"other"}' });
  // The empty payload is dropped before parsing and the cut one throws, which leaves one logged
  // error; the third must still get through.
  for (const payload of ['', '{cut', '{"requestRef":"R"}']) messages.next({ functionId: 'authorization', payload });

  expect(pushed).toEqual([{ requestRef: 'R' }]);
  expect(handleError).toHaveBeenCalledOnce();
  expect(log).toHaveBeenCalledWith('Realtime data arrived: textReply');
  expect(JSON.stringify(log.mock.calls)).not.toContain('secret');

  listener.stop();
  expect(messages.observed).toBe(false);
  // The company is the same as before, but its closed subscription lets the listener start again.
  listener.setupRealtimeListenner('A');
  expect(messages.observed).toBe(true);
});
