import { createEnvironmentInjector, EnvironmentInjector, runInInjectionContext } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { StateProvider } from '@core/state/state-provider';
import { Subject } from 'rxjs';
import { expect, it } from 'vitest';
import { LatestLoad } from './latest-load';

it('holds the buttons until its reply, or until its screen is left', async () => {
  const state = TestBed.inject(StateProvider);
  const screen = createEnvironmentInjector([], TestBed.inject(EnvironmentInjector));
  const load = runInInjectionContext(screen, () => new LatestLoad());
  const replies = [new Subject<string>(), new Subject<string>()];

  const first = load.run(replies[0]);
  expect(state.IsBusy).toBe(true);
  replies[0].next('figures');
  expect([await first, state.IsBusy, load.status()]).toEqual(['figures', false, 'ready']);

  const second = load.run(replies[1]);
  expect(state.IsBusy).toBe(true);
  screen.destroy();
  await expect.poll(() => state.IsBusy).toBe(false);
  replies[1].next('late figures');
  expect(await second).toBe('late figures');
});
