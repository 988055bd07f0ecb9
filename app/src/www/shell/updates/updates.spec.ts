/*
 * Tests both services against a signed-in session. The first test follows an update from the
 * dialog about the installed version to the reload offer, through the moments when the offer must
 * be hidden. The others feed the error watch with stale code, ordinary errors and a dead line, and
 * check who is asked, mailed or told. Stale code is handled by a service of its own, so these
 * tests start that next to the watch.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { SwUpdate } from '@angular/service-worker';
import { LocalKey } from '@core/databases/local-key';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { ErrorQueueProvider } from '@core/log/error-queue-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { StaleCode } from '@core/version/stale-code';
import { environment } from '@www/environments/environment';
import { WIDGET_PROVIDERS } from '@www/testing/render';
import { signInTestSession } from '@www/testing/test-session';
import { firstValueFrom, NEVER, Subject, type Subscription } from 'rxjs';
import { expect, it, onTestFinished, vi } from 'vitest';
import { page } from 'vitest/browser';
import { ErrorViewer } from '../error-viewer/error-viewer';
import { ErrorWatch } from './error-watch';
import { UpdateNotices } from './update-notices';

/**
 * Ends the service with the test, so its timers and listeners do not reach into the next one.
 */
function run(work: Subscription): void {
  onTestFinished(() => work.unsubscribe());
}

it('tells of a version that has been installed, and of one that is ready', async () => {
  const worker = { isEnabled: true, versionUpdates: new Subject(), checkForUpdate: () => Promise.resolve(false) };
  await signInTestSession({}, [...WIDGET_PROVIDERS, { provide: SwUpdate, useValue: worker }]);
  const keys = TestBed.inject(LocalStorageProvider);
  const state = TestBed.inject(StateProvider);
  // Without an older version in the storage the dialog would not come up.
  await firstValueFrom(keys.setItem(LocalKey.LastSoftwareVersion, '0.0.0-old'));

  run(TestBed.inject(UpdateNotices).start());
  await expect.element(page.getByText(`Your Vendaro has been updated to version ${state.version}.`)).toBeVisible();
  expect(await firstValueFrom(keys.getItem(LocalKey.LastSoftwareVersion))).toBe(state.version);

  const offer = page.getByText('Application updated. Press OK to update');
  // RxJS timers run on setInterval, so faking it lets the ten seconds pass at once. setTimeout
  // stays real, because the pause in expectNoOffer depends on it. The fakes come after the dialog
  // is up and before the wait for a quiet moment begins.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const rest = () => vi.advanceTimersByTime(10_000);
  // The short real pause gives an offer that is wrongly made the time to appear; checking at once
  // would prove little.
  const expectNoOffer = async (message: string) => {
    await new Promise((resolve) => setTimeout(resolve, 100));
    await expect.element(offer, { message }).not.toBeInTheDocument();
  };
  worker.versionUpdates.next({ type: 'VERSION_READY' });
  await expectNoOffer('not while somebody is at work');
  // The ten seconds are over, but the dialog about the installed version is still open, so the
  // device does not count as free.
  rest();
  await expectNoOffer('not over a dialog');
  // This click closes the dialog and also starts the quiet time anew, hence the second rest.
  await page.getByRole('button', { name: 'OK' }).click();
  rest();
  await expect.element(offer).toBeVisible();
  state.showHeader = false;
  await expectNoOffer('not while a customer has the device');
  // The quiet time was not interrupted, so the offer returns without another rest.
  state.showHeader = true;
  await expect.element(offer).toBeVisible();
  document.body.click();
  await expectNoOffer('not once the work goes on');
  // The offer came up twice, but the one ready version left a single notification.
  expect(state.notifications).toMatchObject([{ Header: 'Vendaro updated' }]);
});

it('offers one reload for stale code, and mails other errors only in debug mode', async () => {
  const { backend } = await signInTestSession();
  // The question stays unanswered, so the test page is not reloaded.
  const questions = vi.spyOn(TestBed.inject(DialogProvider), 'showYesNo').mockReturnValue(NEVER);
  const log = TestBed.inject(LogProvider);
  // Mails go out in production alone. The flag is shared by all tests in the file and has to be
  // put back.
  environment.production = true;
  onTestFinished(() => void (environment.production = false));
  run(TestBed.inject(ErrorWatch).start());
  run(TestBed.inject(StaleCode).watch().subscribe());

  // Debug mode is still off, so this error sends no mail by itself.
  log.handleError(new Error('Before debugging'));
  Object.assign(TestBed.inject(StateProvider).Store ?? {}, { DebugMode: true });
  // Two different wordings of stale code, which together may lead to one question and to no mail.
  log.handleError(new TypeError('Failed to fetch dynamically imported module: chunk-A.js'));
  log.handleError(new Error('Loading chunk 12 failed'));
  log.handleError(new Error('Boom'));

  // The report for 'Boom' has taken the collected lines and left an empty queue.
  expect(TestBed.inject(ErrorQueueProvider).Logs).toEqual([]);
  await expect.poll(() => questions.mock.calls).toHaveLength(1);
  // The single entry shows that one mail went out. The 59 dashes are the line between the device
  // data and the log.
  await expect
    .poll(async () => (await backend.outbox()).emails.map((mail) => mail['Copy']))
    .toEqual([expect.stringMatching(/Current user: Olivia Hart.*-{59}.*Boom/)]);
});

it.each([
  ['is refused', true],
  ['never comes', false],
])('offers no reload for code that %s because the line is dead, and says what to do', async (_, isRefused) => {
  const { backend } = await signInTestSession({}, WIDGET_PROVIDERS);
  const questions = vi.spyOn(TestBed.inject(DialogProvider), 'showYesNo').mockReturnValue(NEVER);
  const router = TestBed.inject(Router);
  // The promise either fails at once or stays open for good, which is what a request on a silent
  // line looks like to the router.
  const loadComponent = () =>
    new Promise<never>((_, reject) => {
      if (isRefused) reject(new TypeError('Failed to fetch dynamically imported module: chunk-A.js'));
    });
  // Another part of the page does come.
  const children = [{ path: '', loadComponent: () => Promise.resolve(ErrorViewer) }];
  router.resetConfig([{ path: 'pay', loadComponent, children }]);
  const toast = vi.spyOn(TestBed.inject(ToastProvider), 'toastError');
  run(TestBed.inject(ErrorWatch).start());
  run(TestBed.inject(StaleCode).watch().subscribe());

  await backend.goDown();
  // When the code never comes, no request for it fails, so the status is set by hand here.
  if (!isRefused) TestBed.inject(ConnectionStatusProvider).IsOnline = false;
  const opened = router.navigateByUrl('/pay').catch((error: unknown) => TestBed.inject(LogProvider).handleError(error));
  // The watch acts at the first tick after 4 seconds at the earliest, so 9 seconds leave room for
  // a second tick at 8.
  await expect
    .poll(() => toast.mock.calls, { timeout: 9000 })
    .toEqual([[expect.stringMatching('This page is not on this device yet.')]]);
  // An aborted navigation resolves to false, and a failed one goes through the log's handler.
  // Neither may count as opened.
  expect(await opened).toBeFalsy();
  expect(questions).not.toHaveBeenCalled();
});
