/*
 * Plays eight finished sales against the provider with scripted yes/no answers, then checks how
 * often it asked, which follow-up it opened and what it stored. Dialog, feedback screen and link
 * opener are stubbed, while the counters really pass through localStorage.
 */
import { TestBed } from '@angular/core/testing';
import { LinkOpener } from '@core/device/link-opener';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { HelpScreens } from '@core/dialogs/help-screens';
import { setUpWidgets } from '@www/testing/render';
import { of } from 'rxjs';
import { describe, expect, it, vi } from 'vitest';
import { RatingPromptProvider } from './rating-prompt-provider';

describe('RatingPromptProvider', () => {
  it.each([
    ['two declines', [false, false], { declineCount: 2 }, 0],
    ['two postponements', [true, false, true, false], { laterCount: 2 }, 0],
    ['a rating', [true, true], { outcome: 'rated' }, 1],
  ])('asks after every second sale, and never again after %s', async (_, answers, outcome, reviews) => {
    const askForFeedback = vi.fn(() => Promise.resolve());
    TestBed.configureTestingModule({ providers: [{ provide: HelpScreens, useValue: { askForFeedback } }] });
    setUpWidgets();
    // Not valid JSON, so load() has to fall back to its defaults and the first sale still counts
    // as 1.
    localStorage.setItem('ratingPromptState', 'unreadable');
    // A copy, because shift() empties it while answers.length is still needed below.
    const left = [...answers];
    const ask = vi.spyOn(TestBed.inject(DialogProvider), 'showYesNo').mockImplementation(() => of(left.shift()));
    const open = vi.spyOn(TestBed.inject(LinkOpener), 'openUrl').mockReturnValue();
    const prompt = TestBed.inject(RatingPromptProvider);

    for (let sale = 1; sale <= 8; sale++) {
      prompt.onTransactionFinished();
      // onTransactionFinished() returns before the questions are answered. This lets the pending
      // promises settle, so that the answer is tallied before the next sale counts.
      await new Promise((resolve) => setTimeout(resolve));
      if (sale === 1) expect(ask).not.toHaveBeenCalled();
    }
    expect(ask).toHaveBeenCalledTimes(answers.length);
    expect(askForFeedback).toHaveBeenCalledTimes(prompt.load().declineCount);
    expect(open).toHaveBeenCalledTimes(reviews);
    expect(prompt.load()).toMatchObject({ txCount: 0, ...outcome });
  });
});
