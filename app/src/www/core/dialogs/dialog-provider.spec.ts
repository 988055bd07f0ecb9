import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { MATERIAL_ANIMATIONS } from '@angular/material/core';
import { MatDialogClose, MatDialogState } from '@angular/material/dialog';
import { firstValueFrom } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { StateProvider } from '../state/state-provider';
import { ViewSize } from '../state/view-size';
import { DialogProvider } from './dialog-provider';
import { MDialog } from './m-dialog/m-dialog';

@Component({
  imports: [MatDialogClose],
  template: '<button mat-dialog-close="one">one</button><button mat-dialog-close="two">two</button>',
})
class Choice {}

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
  await userEvent.keyboard('{Escape}');
  await page.getByRole('button', { name: button }).click();
  expect(await question).toBe(answer);
});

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
  vi.useFakeTimers();
  const progress = dialogProvider.openDialog(MDialog).componentInstance;
  progress.showProgressBar.set(true);
  TestBed.tick();
  await vi.advanceTimersByTimeAsync(5000);
  progress.close();
  await vi.advanceTimersByTimeAsync(5000);
  expect(progress.loadedPercentage()).toBe(5);
});

it('opens a dialog or question once when its button is pressed again while it loads, and answers the first press alone', async () => {
  const answers: unknown[] = [];
  const button = document.body.appendChild(document.createElement('button'));
  button.onclick = async () => {
    await new Promise((loaded) => setTimeout(loaded));
    const dialog = dialogProvider.openDialog<Choice, string>(Choice);
    answers.push(await firstValueFrom(dialog.afterClosed()));
  };
  for (const choice of ['one', 'two']) {
    button.click();
    button.click();
    await page.getByRole('dialog').getByText(choice).click();
    await expect.poll(() => answers).toEqual([choice, undefined]);
    answers.length = 0;
  }
  button.onclick = () => setTimeout(async () => answers.push(await dialogProvider.confirm(QUESTION)));
  button.click();
  button.click();
  await page.getByRole('dialog').getByText('Delete it').click();
  await expect.poll(() => answers).toEqual([true, false]);

  button.onclick = null;
  button.click();
  button.click();
  // Without a press, as a scan opens them.
  for (let scans = 0; scans < 2; scans++) {
    const dialog = dialogProvider.openDialog(Choice);
    expect(dialog.getState()).toBe(MatDialogState.OPEN);
    await userEvent.keyboard('{Escape}');
    await expect.poll(() => dialog.getState()).toBe(MatDialogState.CLOSED);
  }
  button.remove();
});
