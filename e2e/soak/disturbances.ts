import type { Random } from '@backend/demo/random';
import { setTimeout as pause } from 'node:timers/promises';
import type { BackOffice } from './back-office';
import type { CustomerWindow } from './customer-window';
import type { Device } from './device';
import type { DeviceWindow } from './device-window';
import type { Register } from './register';
import { TERMINAL_CALL } from './till-window';

export interface Shop {
  office: BackOffice;
  registers: Register[];
  customers: Device<CustomerWindow>[];
}

/** The calls at which it hurts: `calls` as the back-end's faults name them, `pattern` as a window reports them. */
const TARGETS = {
  save: { calls: { path: 'Transactions', method: 'POST' }, pattern: /^POST Transactions\/?$/ },
  update: { calls: { path: 'Transactions', method: 'PUT' }, pattern: /^PUT Transactions/ },
  terminal: { calls: { path: 'PaymentProcessors' }, pattern: TERMINAL_CALL },
  card: { calls: { path: 'CardSimulator' }, pattern: /^POST CardSimulator/ },
  booking: { calls: { path: 'CustomerApp/InsertTransaction' }, pattern: /InsertTransaction/ },
  push: { calls: { path: 'Transactions/UpdateMulti' }, pattern: /UpdateMulti/ },
};
type Target = keyof typeof TARGETS;

/** A call that does not come by then is not waited for. */
const AIM_MS = 15_000;
/** Longer than a call's ten resends, and than the till takes to go offline. */
const OUTAGE_MS = 6500;
/** Long enough for a till to notice. */
const SILENCE_MS = 20_000;
/** All that a till needs but its terminals: another processor's would hold the cashier up for five minutes. */
const SWALLOWED = ['Stores', 'Transactions', 'Contacts', 'InStoreCredits', 'batch'];

/** All that goes wrong in a day. Each disturbance is over when it settles. */
export function disturbancesOf(
  { office, registers, customers }: Shop,
  random: Random,
): Record<string, () => Promise<void>> {
  const { company } = office;
  const devices: Device[] = [...registers, ...customers];
  const windows = devices.flatMap((device) => device.windows);
  const moment = (most: number) => pause(random.between(0, most));
  const outage = () => pause(OUTAGE_MS + random.between(0, 3000));
  const deviceOf = (window: DeviceWindow) => devices.find((own) => own.windows.includes(window)) ?? devices[0];
  const anyTarget = () => random.pick<Target>(['save', 'update', 'terminal', 'card', 'booking']);

  /** The window that next makes such a call. */
  async function nextAt(target: Target): Promise<DeviceWindow> {
    const caller = Promise.withResolvers<DeviceWindow>();
    const timer = setTimeout(caller.resolve, AIM_MS, random.pick(windows));
    for (const window of windows)
      window.onCall = (call) => TARGETS[target].pattern.test(call) && caller.resolve(window);
    return caller.promise.finally(() => clearTimeout(timer));
  }

  /** Lets the fault meet one window's call, and ends it after `then`. */
  async function strike(
    fault: 'fail' | 'cut' | 'hold' | 'dropReply',
    target: Target,
    then: (window: DeviceWindow) => Promise<unknown>,
  ): Promise<void> {
    await company[fault](TARGETS[target].calls);
    const window = await nextAt(target);
    await moment(400);
    await then(window);
    await company.comeBack();
  }

  async function offline(device: Device, meanwhile?: () => Promise<unknown>): Promise<void> {
    await device.setOffline(true);
    await outage();
    await meanwhile?.();
    await device.setOffline(false);
  }

  const reload = (window: DeviceWindow) => window.load();
  const kill = (window: DeviceWindow) => deviceOf(window).killAndRestart();
  const briefly = () => moment(1500);

  return {
    'the network drops during a call': async () => offline(deviceOf(await nextAt(anyTarget()))),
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
    'the line falls silent': async () => {
      for (const path of SWALLOWED) await company.swallow({ path });
      await nextAt(random.pick<Target>(['save', 'update']));
      await pause(SILENCE_MS);
      await company.comeBack();
    },
    "a guest network answers in the back-end's place": async () => {
      await company.answerWithForeignPage();
      await nextAt(anyTarget());
      await outage();
      await company.comeBack();
    },

    'replies hang': () => strike('hold', anyTarget(), outage),
    'every resend fails': () => strike('fail', anyTarget(), outage),
    'the reply to every resend is lost': () => strike('dropReply', anyTarget(), outage),
    'a reply is lost, and then the network': () => strike('dropReply', 'save', (window) => offline(deviceOf(window))),
    'a page reloads': async () => {
      await moment(3000);
      await reload(random.pick(windows));
    },
    'a page reloads while a save fails': () => strike('fail', 'save', reload),
    'a page reloads while an update hangs': () => strike('hold', 'update', reload),
    'the browser is killed at any call': () => strike('hold', anyTarget(), kill),
    'the browser is killed while offline': () => {
      const device = random.pick(devices);
      return offline(device, () => device.killAndRestart().then(outage));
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
export const ESSENTIAL_DISTURBANCES = 9;
