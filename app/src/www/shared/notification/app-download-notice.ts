import { inject, Injectable } from '@angular/core';
import { detectDevice } from '@core/device/device-detector';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { NotificationType } from '@model/messaging/notification';
import { markup } from '@model/tags/markup';
import { Notices } from './notices';

const APP_STORES: Partial<Record<string, string>> = { ios: 'App Store', android: 'Google Play' };

interface Wording {
  title: string;
  limit: string;
  remedy: string;
  toast: string;
}

/** What the web build cannot do, said for each kind of device. */
export interface AppAdvice {
  type: NotificationType;
  mobile: Wording;
  desktop: Wording;
}

/** Tells a user of the web build where to get the app. */
@Injectable({ providedIn: 'root' })
export class AppDownloadNotice {
  readonly #logProvider = inject(LogProvider);
  readonly #notices = inject(Notices);
  readonly #stateProvider = inject(StateProvider);
  readonly #toastProvider = inject(ToastProvider);
  readonly #utilitiesProvider = inject(UtilitiesProvider);

  show(advice: AppAdvice): void {
    const { title, limit, remedy, toast, afterLink, action, duration } = this.#forThisDevice(advice);

    this.#utilitiesProvider.getAppDownloadUrl().subscribe((url) => {
      this.#logProvider.log(url);
      const link = markup`<a href="${url}" target="_blank" rel="noopener">click here</a>`;
      const body = markup`${limit}<br>${remedy}<br><br>Please ${link}${afterLink}`;
      this.#notices.addNotification(advice.type, title, body.html);
      // At the kiosk, the toast's button would be a way out.
      if (!this.#stateProvider.isWithStaff) return;
      this.#toastProvider
        .toast(toast, action, duration)
        .onAction()
        .subscribe(() => this.#utilitiesProvider.openUrl(url));
    });
  }

  #forThisDevice({ mobile, desktop }: AppAdvice) {
    const { os, isPhone, isTablet } = detectDevice();
    if (isPhone || isTablet) {
      const appStore = APP_STORES[os] ?? '';
      const afterLink = ` to download the app from ${appStore}.`;
      return { ...mobile, afterLink, action: `Download from ${appStore}`, duration: 5000 };
    }
    const afterLink = ' to download the desktop app for your current device.';
    return { ...desktop, afterLink, action: `Download ${this.#stateProvider.appName} Desktop`, duration: 10_000 };
  }
}
