/*
 * Picks advice for the device at hand, fetches the download address, and then gives the same
 * advice twice: as a notification with a link and as a toast with a button. The two advice
 * builders only supply texts and a duration, while show puts them together once the address has
 * arrived.
 */
import { inject, Injectable } from '@angular/core';
import { detectDevice } from '@core/device/device-detector';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { NotificationType } from '@model/messaging/notification';
import { markup } from '@model/tags/markup';
import { NotificationsProvider } from '@www/messaging/notifications/notifications-provider';

const APP_STORES: Partial<Record<string, string>> = { ios: 'App Store', android: 'Google Play' };

const mobileAdvice = (appStore: string) => ({
  title: 'Use the app to print',
  limit: 'You are currently using the web version which is not capable of fully connecting to your POS printer(s).',
  remedy: 'To enable advanced print functions, download and install the app.',
  afterLink: ` to download the app from ${appStore}.`,
  toast: 'Install the app to print',
  action: `Download from ${appStore}`,
  duration: 5000,
});

/**
 * Has the same fields as mobileAdvice, so show can use either without asking which one it got.
 */
const desktopAdvice = (appName: string) => ({
  title: 'Use desktop version to print',
  limit: 'You are currently using the web version which is not capable of fully connecting to your POS printer.',
  remedy: 'To enable advanced print functions, download and install the desktop version.',
  afterLink: ' to download the desktop app for your current device.',
  toast: 'Install the app to enable advanced print functions',
  action: `Download ${appName} Desktop`,
  duration: 10_000,
});

/** Tells a user of the web build where to get the app that can drive their printer. */
@Injectable({ providedIn: 'root' })
export class WebBuildNotice {
  readonly #notificationsProvider = inject(NotificationsProvider);
  readonly #stateProvider = inject(StateProvider);
  readonly #toastProvider = inject(ToastProvider);
  readonly #utilitiesProvider = inject(UtilitiesProvider);

  /**
   * A phone or tablet is sent to its store, so an os of "android" gives the button "Download from
   * Google Play". Any other device gets the desktop texts with the app's name.
   */
  show(): void {
    const { os, isPhone, isTablet } = detectDevice();
    const advice =
      isPhone || isTablet ? mobileAdvice(APP_STORES[os] ?? '') : desktopAdvice(this.#stateProvider.appName);

    // Both the link and the toast's button need the address, so nothing is shown before it comes.
    this.#utilitiesProvider.getAppDownloadUrl().subscribe((url) => {
      // The link stays a markup value inside the body, and only body.html turns the whole into a
      // string.
      const link = markup`<a href="${url}" target="_blank" rel="noopener">click here</a>`;
      const body = markup`${advice.limit}<br>${advice.remedy}<br><br>Please ${link}${advice.afterLink}`;
      this.#notificationsProvider.addNotification(NotificationType.UseAppForPrints, advice.title, body.html);
      this.#toastProvider
        .toast(advice.toast, advice.action, advice.duration)
        .onAction()
        .subscribe(() => this.#utilitiesProvider.openUrl(url));
    });
  }
}
