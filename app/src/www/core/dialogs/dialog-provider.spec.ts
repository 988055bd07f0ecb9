/*
 * Runs `DialogProvider` with real dialogs in a browser: the tests open them, press their buttons,
 * and compare the answers or the panel's size. The progress test moves a fake clock instead of
 * pressing anything, and the last test covers `loadOnce` without a dialog.
 */
import { TestBed } from '@angular/core/testing';
import { MATERIAL_ANIMATIONS } from '@angular/material/core';
import { firstValueFrom } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { StateProvider } from '../state/state-provider';
import { ViewSize } from '../state/view-size';
import { DialogProvider } from './dialog-provider';
import { loadOnce } from './load-once';
import { MDialog } from './m-dialog/m-dialog';

const QUESTION = { title: 'Delete', text: 'Delete A12?', yes: 'Delete it' };

let dialogProvider: DialogProvider;

beforeEach(() => {
  TestBed.configureTestingModule({
    providers: [{ provide: MATERIAL_ANIMATIONS, useValue: { animationsDisabled: true } }],
  });
  dialogProvider = TestBed.inject(DialogProvider);
});

afterEach(() => vi.useRealTimers());

it.each([
  ['Void it', true],
  ['Keep it', false],
  ['Not now', undefined],
])('a question ignores Escape, and answers "%s" with %s', async (button, answer) => {
  const question = firstValueFrom(
    dialogProvider.showYesNo('Void', 'Void <b>A12</b>?', 'Void it', 'Keep it', 'Not now'),
  );
  await expect.element(page.getByRole('dialog', { name: 'Void' }).getByText('Void A12?')).toBeVisible();
  // The question is opened with `disableClose`, so Escape must leave it standing for the button
  // pressed next.
  await userEvent.keyboard('{Escape}');
  await page.getByRole('button', { name: button }).click();
  expect(await question).toBe(answer);
});

// An unknown size counts as XS, where the caller's `minHeight` is dropped. At SM the 300 passed
// below reaches the panel as 300px.
it.each([
  [undefined, ['100vw', '']],
  [ViewSize.XS, ['100vw', '']],
  [ViewSize.SM, ['500px', '300px']],
])('sizes a dialog for the view size %s', (size, widthAndMinHeight) => {
  TestBed.inject(StateProvider).viewSizeChange.next(size);
  dialogProvider.openFullScreenNarrowVarHeight(MDialog, { minHeight: 300 });
  const panel = document.querySelector<HTMLElement>('.full-screen-dialog-variable-height');
  expect([panel?.style.width, panel?.style.minHeight]).toEqual(widthAndMinHeight);
});

it('moves the progress bar on by itself until the dialog closes', async () => {
  // The fake clock has to be in place before the dialog sets a timer, or advancing it would not
  // move the bar.
  vi.useFakeTimers();
  const progress = dialogProvider.openDialog(MDialog).componentInstance;
  progress.showProgressBar.set(true);
  TestBed.tick();
  await vi.advanceTimersByTimeAsync(5000);
  progress.close();
  await vi.advanceTimersByTimeAsync(5000);
  // The first five seconds bring the bar to 5, and the five after closing must add nothing.
  expect(progress.loadedPercentage()).toBe(5);
});

it('asks a question once at a time, and answers whoever asked first', async () => {
  const answers = Promise.all([dialogProvider.confirm(QUESTION), dialogProvider.confirm(QUESTION)]);
  await page.getByRole('dialog').getByText('Delete it').click();
  // The second call finds an open dialog with the same title and text, so it opens none. It gets
  // undefined when that one closes, which `confirm` turns into false.
  expect(await answers).toEqual([true, false]);
  const again = dialogProvider.confirm(QUESTION);
  await page.getByRole('dialog').getByText('Delete it').click();
  expect(await again).toBe(true);
});

it('loads the code of a dialog for the first press alone', async () => {
  const load = loadOnce(() => Promise.resolve('code'));
  // The second call comes while the first is still loading and gets undefined. Once that load has
  // finished, a new call gets the code again.
  expect(await Promise.all([load(), load()])).toEqual(['code', undefined]);
  expect(await load()).toBe('code');
});
