/*
 * Finds the host object that the desktop shell leaves on the global scope, hands it out as the
 * channel and derives the platform checks from it.
 */
import { Injectable } from '@angular/core';
import { DESKTOP_HOST_GLOBAL, type DesktopChannel, type DesktopHost } from './desktop-channel';

function findHost(): DesktopHost | undefined {
  return (globalThis as { [DESKTOP_HOST_GLOBAL]?: DesktopHost })[DESKTOP_HOST_GLOBAL];
}

/** The interface's one door to the desktop shell. */
@Injectable({ providedIn: 'root' })
export class DesktopBridge {
  #channel: DesktopChannel | undefined;

  get isDesktopApp(): boolean {
    return navigator.userAgent.includes('Electron') || this.channel !== undefined;
  }

  /** Absent outside the desktop host. */
  get channel(): DesktopChannel | undefined {
    // Only a host that was found is kept: while there is none, `??=` looks again on each read, so
    // one that appears later is still picked up.
    return (this.#channel ??= findHost());
  }

  get platform(): string {
    return findHost()?.platform ?? '';
  }

  get isMacOS(): boolean {
    return this.isDesktopApp && this.platform === 'darwin';
  }

  get isWindows(): boolean {
    return this.isDesktopApp && this.platform === 'win32';
  }

  get isLinux(): boolean {
    return this.isDesktopApp && this.platform === 'linux';
  }
}
