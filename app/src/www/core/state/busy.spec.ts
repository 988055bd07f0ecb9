/*
 * Runs four pieces of work at once and ends them in four different ways, checking that the shared
 * flag falls only with the last. Each one adds to a single count in `Busy`, which goes from 4 to
 * 0.
 */
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { expect, it } from 'vitest';
import { Busy } from './busy';
import { StateProvider } from './state-provider';

it('stays busy until the last of several pieces of work has ended', async () => {
  const [busy, state] = [TestBed.inject(Busy), TestBed.inject(StateProvider)];
  const [saving, failing, charging, abandoned] = Array.from({ length: 4 }, () => new Subject<string>());
  const saved = busy.during(saving);
  const failed = busy.during(failing).catch(() => 'failed');
  const flagAtReply: boolean[] = [];
  charging.pipe(busy.untilReply()).subscribe(() => flagAtReply.push(state.IsBusy));
  const waiting = abandoned.pipe(busy.untilReply()).subscribe();

  failing.error(new Error('Refused'));
  expect([await failed, state.IsBusy]).toEqual(['failed', true]);
  waiting.unsubscribe();
  saving.next('stored');
  expect([await saved, state.IsBusy]).toEqual(['stored', true]);

  // The reply is released before it reaches the subscriber, which therefore reads false.
  // Completion releases again without effect.
  charging.next('accepted');
  charging.complete();
  expect([flagAtReply, state.IsBusy]).toEqual([[false], false]);
  await busy.idle();
});
