/*
 * Opens the help screens in the shell's panel or as dialogs, depending on the size of the view.
 * For the panel it only writes state: the path goes into a signal that HelpPanel watches, and
 * showHelp names the screen to render. For a dialog it waits for the screen's code and then opens
 * the component.
 */
import { inject, Injectable, signal } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { type HelpScreens, SUPPORT_TICKET, TRAINING_VIDEOS } from '@core/dialogs/help-screens';
import { loadOnce } from '@core/dialogs/load-once';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';

/**
 * A loader can come back empty, so the callers check the result and open nothing in that case.
 */
const loadFeedback = loadOnce(() => import('./messages/send-feedback'));
const loadTicket = loadOnce(() => import('./messages/create-ticket'));
const loadVideos = loadOnce(() => import('./videos/training-videos'));
const loadHelp = loadOnce(() => import('./viewer/help'));

/**
 * The names are cases that HelpPanel switches on. A path that is missing here goes to the general
 * viewer, 'Help'.
 */
const PANEL_SCREENS: Partial<Record<string, string>> = {
  [SUPPORT_TICKET]: 'CreateTicket',
  [TRAINING_VIDEOS]: 'Videos',
};

/** The door to the help screens, which load when first used. */
@Injectable({ providedIn: 'root' })
export class HelpDialogs implements HelpScreens {
  readonly #dialogs = inject(DialogProvider);
  readonly #state = inject(StateProvider);

  /** What the panel's viewer is to show. Asking for the same path again counts too. */
  readonly panelRequest = signal({ path: '' });
  /** The kind of feedback that the panel's form starts with. */
  readonly panelFeedbackType = signal('');

  async openHelp(path: string): Promise<void> {
    const size = this.#state.currentViewSize ?? ViewSize.XS;
    if (size < ViewSize.MD) return this.#openDialog(path);
    // Each request is a new object, so the signal notifies even when the path is the same as
    // before.
    this.panelRequest.set({ path });
    this.#state.showHelp = PANEL_SCREENS[path] ?? 'Help';
    // Sends the unchanged size once more to whoever listens, as closing the panel does too.
    this.#state.viewSizeChange.next(size);
  }

  async sendFeedback(type: string): Promise<void> {
    const code = await loadFeedback();
    if (!code) return;
    // In a dialog the form's ngOnInit leaves the type alone. It is set here, before setHeader,
    // which reads it.
    const form = this.#dialogs.openMediumSize(code.SendFeedbackComponent).componentInstance;
    form.feedback.FeedbackType = type;
    form.setHeader();
  }

  async askForFeedback(): Promise<void> {
    const code = await loadFeedback();
    if (code) this.#dialogs.openMediumSizeVariableHeight(code.SendFeedbackComponent, { ariaLabel: 'Send feedback' });
  }

  async #openDialog(path: string): Promise<void> {
    if (path === SUPPORT_TICKET) {
      const code = await loadTicket();
      if (code) this.#dialogs.openFullScreen(code.CreateTicketComponent);
    } else if (path === TRAINING_VIDEOS) {
      const code = await loadVideos();
      if (code) this.#dialogs.openFullScreen(code.TrainingVideosComponent);
    } else {
      const code = await loadHelp();
      if (code) this.#dialogs.openFullScreen(code.HelpComponent, { ariaLabel: 'Help' }).componentInstance.show(path);
    }
  }
}
