import { inject, Injectable } from '@angular/core';
import { environment } from '@www/environments/environment';
import { DesktopBridge } from '../desktop/desktop-bridge';
import { LogProvider } from '../log/log-provider';
import { StateProvider } from '../state/state-provider';
import { isInstalledApp } from '../utilities/addresses';
import { mobileHost } from './mobile-host';
import { openAtPress } from './open-at-press';
import { mayOpenOutside, moveToHost, parseAddress } from './outside-address';

/** Opens addresses outside the application, in the way that the host allows. */
@Injectable({ providedIn: 'root' })
export class LinkOpener {
  readonly #desktopBridge = inject(DesktopBridge);
  readonly #logProvider = inject(LogProvider);
  readonly #stateProvider = inject(StateProvider);

  /** For an address that has to be asked for first. Gives it too, or nothing when there is none. */
  async atPress(ask: () => Promise<string | undefined>): Promise<string | undefined> {
    const opened = isInstalledApp() ? null : openAtPress();
    const address = await ask();
    if (opened && address && mayOpenOutside(address)) {
      // What it leads to must not reach back into the application.
      opened.opener = null;
      opened.location.replace(address);
    } else {
      opened?.close();
      if (address) this.openUrl(address);
    }
    return address;
  }

  openUrl(address: string, target = '_blank'): void {
    // A browser can open the application's own pages and files too.
    const url = !isInstalledApp() && address ? (parseAddress(address, document.baseURI)?.href ?? '') : address;

    if (!mayOpenOutside(url)) {
      this.#logProvider.log(`Not opening an address that is no web, e-mail or phone link: ${address}`);
    } else if (environment.isDesktopApp) {
      this.#desktopBridge.channel?.sendSync({ name: 'openExternal', payload: url });
    } else if (mobileHost.cordova?.InAppBrowser) {
      mobileHost.cordova.InAppBrowser.open(url, '_blank');
    } else {
      window.open(url, target, 'noopener');
    }
  }

  /** Lets a link that asks for a new window leave the desktop or mobile application. */
  handleClick(event: Event): void {
    if (!isInstalledApp()) return;
    // The link's own directive and the dialog around it both pass the same click on.
    if (event.defaultPrevented) return;

    const link = event.target instanceof Element ? event.target.closest('a[href]') : null;
    if (!(link instanceof HTMLAnchorElement)) return;
    this.#logProvider.log(`Link clicked: ${link.href}`);
    if (link.target !== '_blank' && link.target !== 'blank') return;

    event.preventDefault();
    const url = parseAddress(link.href);
    if (!url) return;
    const isOwnFile = url.protocol === 'file:' || (environment.isMobileApp && url.hostname === 'localhost');
    this.openUrl(isOwnFile ? moveToHost(url, this.#stateProvider.host) : url.href);
  }
}
