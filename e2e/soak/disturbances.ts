import type { Random } from '@backend/demo/random';
import { setTimeout as pause } from 'node:timers/promises';
import type { BackOffice } from './back-office';
import type { Register } from './register';
import { TERMINAL_CALL, type TillWindow } from './till-window';

export interface Shop {
  office: BackOffice;
  registers: Register[];
}

/** The calls at which it hurts: `calls` as the back-end's faults name them, `pattern` as a window reports them. */
const TARGETS = {
  save: { calls: { path: 'Transactions', method: 'POST' }, pattern: /^POST Transactions\/?$/ },
  update: { calls: { path: 'Transactions', method: 'PUT' }, pattern: /^PUT Transactions/ },
  terminal: { calls: { path: 'PaymentProcessors' }, pattern: TERMINAL_CALL },
  push: { calls: { path: 'Transactions/UpdateMulti' }, pattern: /UpdateMulti/ },
};
type Target = keyof typeof TARGETS;

/** A call that does not come by then is not waited for. */
const AIM_MS = 15_000;
/** Longer than a call's ten resends, and than the till takes to go offline. */
const OUTAGE_MS = 6500;

/** All that goes wrong in a day. Each disturbance is over when it settles. */
export function disturbancesOf({ office, registers }: Shop, random: Random): Record<string, () => Promise<void>> {
  const { company } = office;
  const windows = registers.flatMap((register) => register.windows);
  const moment = (most: number) => pause(random.between(0, most));
  const outage = () => pause(OUTAGE_MS + random.between(0, 3000));
  const registerOf = (window: TillWindow) => registers.find((own) => own.windows.includes(window)) ?? registers[0];
  const anyTarget = () => random.pick<Target>(['save', 'update', 'terminal']);

  /** The window that next makes such a call. */
  async function nextAt(target: Target): Promise<TillWindow> {
    const caller = Promise.withResolvers<TillWindow>();
    const timer = setTimeout(caller.resolve, AIM_MS, random.pick(windows));
    for (const window of windows)
      window.onCall = (call) => TARGETS[target].pattern.test(call) && caller.resolve(window);
    return caller.promise.finally(() => clearTimeout(timer));
  }

  /** Lets the fault meet one window's call, and ends it after `then`. */
  async function strike(
    fault: 'fail' | 'cut' | 'hold' | 'dropReply',
    target: Target,
    then: (window: TillWindow) => Promise<unknown>,
  ): Promise<void> {
    await company[fault](TARGETS[target].calls);
    const window = await nextAt(target);
    await moment(400);
    await then(window);
    await company.comeBack();
  }

  async function offline(register: Register, meanwhile?: () => Promise<unknown>): Promise<void> {
    await register.setOffline(true);
    await outage();
    await meanwhile?.();
    await register.setOffline(false);
  }

  const reload = (window: TillWindow) => window.load();
  const kill = (window: TillWindow) => registerOf(window).killAndRestart();
  const briefly = () => moment(1500);

  return {
    'the network drops during a call': async () => offline(registerOf(await nextAt(anyTarget()))),
    'replies fail': () => strike(random.pick(['fail', 'cut']), anyTarget(), briefly),
    'replies are lost after the write': () => strike('dropReply', anyTarget(), briefly),
    'tokens expire': async () => {
      await nextAt(anyTarget());
      await company.expireTokens();
    },
    'a page reloads while the terminal hangs': () => strike('hold', 'terminal', reload),
    'the browser is killed while a save hangs': () => strike('hold', 'save', kill),
    'the back-end is killed': async () => {
      await nextAt(anyTarget());
      await moment(30);
      await office.kill();
      await moment(OUTAGE_MS);
      await office.restart();
    },

    'replies hang': () => strike('hold', anyTarget(), outage),
    'every resend fails': () => strike('fail', anyTarget(), outage),
    'the reply to every resend is lost': () => strike('dropReply', anyTarget(), outage),
    'a reply is lost, and then the network': () => strike('dropReply', 'save', (window) => offline(registerOf(window))),
    'a page reloads': async () => {
      await moment(3000);
      await reload(random.pick(windows));
    },
    'a page reloads while a save fails': () => strike('fail', 'save', reload),
    'a page reloads while an update hangs': () => strike('hold', 'update', reload),
    'the browser is killed at any call': () => strike('hold', anyTarget(), kill),
    'the browser is killed while offline': () => {
      const register = random.pick(registers);
      return offline(register, () => register.killAndRestart().then(outage));
    },
    'the back-end is cut off, and the push that follows goes wrong': async () => {
      await company.goDown();
      await outage();
      await outage();
      await company.comeBack();
      await strike(random.pick(['fail', 'dropReply', 'hold']), 'push', random.pick([briefly, reload]));
    },
  };
}

/** The first so many hold one of each kind, which is what a short day has room for. */
export const ESSENTIAL_DISTURBANCES = 7;
