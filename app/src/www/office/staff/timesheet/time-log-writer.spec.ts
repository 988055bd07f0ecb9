/*
 * Checks that an entry repeated after lost replies is stored once, while the same entry made after
 * a confirmed save becomes a second log.
 */
import { TestBed } from '@angular/core/testing';
import { dayjs } from '@core/utilities/dates';
import { WIDGET_PROVIDERS } from '@www/testing/render';
import { signInTestSession, skipResendPauses } from '@www/testing/test-session';
import { expect, it, vi } from 'vitest';
import { TimeLogWriter } from './time-log-writer';

it('stores a log once when every reply was lost and it is entered again', async () => {
  const { backend } = await signInTestSession({}, WIDGET_PROVIDERS);
  vi.spyOn(window, 'alert').mockReturnValue();
  skipResendPauses();
  const writer = TestBed.inject(TimeLogWriter);
  const enter = () =>
    writer.add({ UserId: backend.users.owner.userId, LogType: false, LogDateTime: dayjs('2026-03-02T17:00') });

  // Enough replies must be dropped to outlast the first entry's own repeats, or it would not end
  // in null.
  await backend.dropReply({ path: 'TimeLogs', method: 'POST', times: 11 });
  expect(await enter()).toBeNull();
  expect(await enter()).toMatchObject({ LogType: false });
  expect(await backend.records('TimeLogs')).toHaveLength(1);
  await enter();
  expect(await backend.records('TimeLogs')).toHaveLength(2);
});
