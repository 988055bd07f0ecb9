/*
 * Watches for new versions in two ways and tells the user about both. A web build that is ready
 * goes into the notifications at once, while the offer to reload waits until staff have the device
 * and nobody is working on it. A desktop download just sets a flag in the state. Separately, the
 * version stored at the last start is compared with the running one, to announce an update that is
 * already in place. All of it ends with the subscription that start returns.
 */
import { DOCUMENT, inject, Injectable } from '@angular/core';
import { MatDialog } from '@angular/material/dialog';
import { NavigationEnd, Router } from '@angular/router';
import { SwUpdate } from '@angular/service-worker';
import { LocalKey } from '@core/databases/local-key';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { comeUnasked } from '@core/device/double-tap-guard';
import { DesktopBridge } from '@core/desktop/desktop-bridge';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { NotificationType } from '@model/messaging/notification';
import { markup } from '@model/tags/markup';
import { RELOAD_LINK } from '@shared/notification/notices';
import { HelpDialogs } from '@www/platform/help/help-dialogs';
import {
  combineLatest,
  concat,
  distinctUntilChanged,
  EMPTY,
  filter,
  fromEvent,
  map,
  merge,
  Observable,
  of,
  startWith,
  Subscription,
  switchMap,
  tap,
  timer,
} from 'rxjs';
import { NotificationsProvider } from '../notifications/notifications-provider';

/**
 * Half an hour: 30 × 60 × 1000.
 */
const UPDATE_CHECK_MS = 1_800_000;
const UNTIL_DISMISSED = 0;
/** Nobody who is in the middle of something pauses for so long. */
const RESTING_MS = 10_000;

/** A counter runs for days without a reload, so it has to be told about new versions. */
@Injectable({ providedIn: 'root' })
export class UpdateNotices {
  readonly #desktopBridge = inject(DesktopBridge);
  readonly #dialogProvider = inject(DialogProvider);
  readonly #dialogs = inject(MatDialog);
  readonly #document = inject(DOCUMENT);
  readonly #help = inject(HelpDialogs);
  readonly #localStoreProvider = inject(LocalStorageProvider);
  readonly #logProvider = inject(LogProvider);
  readonly #notificationsProvider = inject(NotificationsProvider);
  readonly #router = inject(Router);
  readonly #stateProvider = inject(StateProvider);
  readonly #swUpdate = inject(SwUpdate, { optional: true });
  readonly #toastProvider = inject(ToastProvider);
  readonly #utilitiesProvider = inject(UtilitiesProvider);

  /** At any other moment the offer would lie on what somebody reads or is about to press. */
  readonly #isResting = merge(
    fromEvent(this.#document, 'click'),
    fromEvent(this.#document, 'keyup'),
    this.#router.events.pipe(filter((event) => event instanceof NavigationEnd)),
  ).pipe(
    startWith(undefined),
    switchMap(() => concat(of(false), timer(RESTING_MS).pipe(map(() => this.#isFree())))),
  );

  start(): Subscription {
    const running = new Subscription();
    if (this.#swUpdate?.isEnabled) running.add(this.#watchWebBuild(this.#swUpdate));
    // Without a desktop channel the expression is undefined, which add passes over.
    running.add(
      this.#desktopBridge.channel?.on('updateDownloaded', () => (this.#stateProvider.updateAvailable = true)),
    );
    running.add(this.#tellOfNewVersion());
    this.#utilitiesProvider.checkMinimumSoftwareVersion();
    return running;
  }

  /**
   * Each ready version adds one notification, and after that the offer comes and goes with the two
   * conditions. Repeated equal results are dropped, so a toast that is already showing is not
   * closed and opened again.
   */
  #watchWebBuild(worker: SwUpdate): Subscription {
    const watch = worker.versionUpdates
      .pipe(
        filter(({ type }) => type === 'VERSION_READY'),
        tap(() => this.#notify()),
        switchMap(() => combineLatest([this.#stateProvider.isWithStaffChange, this.#isResting])),
        map((fits) => fits.every(Boolean)),
        distinctUntilChanged(),
        switchMap((fits) => (fits ? this.#offerReload(worker) : EMPTY)),
      )
      .subscribe();
    // A failed check is logged and the next one still comes half an hour later. The first runs
    // right away, after the subscription above, so its result is not missed.
    const check = () => void worker.checkForUpdate().catch(() => this.#logProvider.log('The update check failed'));
    watch.add(timer(0, UPDATE_CHECK_MS).subscribe(check));
    return watch;
  }

  /**
   * Asked once, after ten quiet seconds. If a dialog is open at that moment the answer stays no
   * until a click, a key or a navigation starts the wait again.
   */
  #isFree(): boolean {
    const { currentStoreUser, IsBusy } = this.#stateProvider;
    return !!currentStoreUser && !IsBusy && !this.#stateProvider.inHand().content && !this.#dialogs.openDialogs.length;
  }

  /** The offer stands for as long as this is subscribed. */
  #offerReload(worker: SwUpdate): Observable<never> {
    return new Observable(() => {
      const reload = () => this.#document.location.reload();
      comeUnasked();
      const toast = this.#toastProvider.toast('Application updated. Press OK to update', 'OK', UNTIL_DISMISSED);
      // Reloads even if the activation fails, so that OK has an effect either way.
      toast.onAction().subscribe(() => void worker.activateUpdate().then(reload, reload));
      return () => toast.dismiss();
    });
  }

  #notify(): void {
    const { appName } = this.#stateProvider;
    const link = markup`<a href="${RELOAD_LINK}">click here</a>`;
    const body = markup`${appName} has been updated. Please ${link} to start using the new update.`;
    this.#notificationsProvider.addNotification(NotificationType.SoftwareUpdate, `${appName} updated`, body.html);
  }

  /**
   * The running version is stored before the comparison, so an update is announced at one start
   * and not at the next. On a device with nothing stored there is no dialog: nothing has been
   * updated there.
   */
  #tellOfNewVersion(): Subscription {
    const { appName, version } = this.#stateProvider;
    return this.#localStoreProvider.getItem(LocalKey.LastSoftwareVersion).subscribe((lastVersion) => {
      this.#localStoreProvider.setItem(LocalKey.LastSoftwareVersion, version).subscribe();
      if (!lastVersion || lastVersion === version) return;
      const news = `Your ${appName} has been updated to version ${version}.`;
      this.#dialogProvider.showYesNo(`${appName} updated`, news, "What's new", 'OK').subscribe((wantsToRead) => {
        if (wantsToRead) void this.#help.openHelp('changelog');
      });
    });
  }
}
