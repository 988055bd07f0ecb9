/*
 * Shows the training videos listed in the help page "training-videos". The constructor prepares
 * preferences, player script and title, then fetches that page, and videosIn turns its copy into
 * the videos signal. Going back may offer to stop the tutorials at startup, a choice that
 * updatePreference stores.
 */
import { Component, inject, signal } from '@angular/core';
import { LocalKey } from '@core/databases/local-key';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { TRAINING_VIDEOS } from '@core/dialogs/help-screens';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { LocalPreferenceProvider } from '@core/session/local-preference-provider';
import { Busy } from '@core/state/busy';
import { getBaseUrl, isInstalledApp } from '@core/utilities/addresses';
import { parseJson } from '@core/utilities/json';
import { AnchorClickDirective } from '@shared/directives/anchor-click-directive';
import { KIT } from '@shared/kit';
import { type Video, VideoCard } from '@shared/video-card/video-card';
import { VideoSite } from '@www/integrations/videos/video-site';
import { HelpScreen } from '../help-screen';
import { PublishedPages } from '../published-pages';

const STOP_OFFER_MS = 5000;

/** Authors keep the list as JSON text in a page, so it may be anything. */
function videosIn(copy: string): Video[] {
  // A parsing error and a value other than an array both end in an empty list, so the screen still
  // opens.
  try {
    const list = parseJson<(Video | null)[]>(copy);
    // Entries are tested one by one, so a bad one doesn't cost the others: of null, an object
    // without VideoSource and one with a text there, only the last stays.
    return Array.isArray(list) ? list.filter((video): video is Video => typeof video?.VideoSource === 'string') : [];
  } catch {
    return [];
  }
}

@Component({
  selector: 'trainingVideos',
  imports: [AnchorClickDirective, KIT, VideoCard],
  templateUrl: './training-videos.html',
  styles: `
    .videos {
      display: grid;
      grid-template-columns: repeat(auto-fit, min(100%, 400px));
      justify-content: center;
      gap: var(--space-4);
    }
    section {
      align-self: start;
    }
  `,
})
export class TrainingVideosComponent extends HelpScreen {
  readonly #keys = inject(LocalStorageProvider);
  readonly #toasts = inject(ToastProvider);
  protected readonly preferences = inject(LocalPreferenceProvider);

  protected readonly videos = signal<Video[]>([]);
  /**
   * With a single entry in the history there is nothing to go back to.
   */
  protected readonly showBackButton = history.length > 1;
  protected readonly address = getBaseUrl() + TRAINING_VIDEOS;

  constructor() {
    super();
    const [busy, log, pages] = [inject(Busy), inject(LogProvider), inject(PublishedPages)];
    if (isInstalledApp()) log.log(getBaseUrl());
    this.preferences.init();
    // A script that fails to load is only logged; the list is fetched all the same.
    inject(VideoSite)
      .loadPlayerScript()
      .catch(() => log.log('The video player failed to load'));
    this.setWindowTitle(`${this.state.appName} - Training videos`);
    // The busy flag may not change while the page is being drawn.
    setTimeout(() => {
      // A page that could not be read leads to an empty list, not to an error.
      void busy.during(pages.get('training-videos')).then((page) => this.videos.set(videosIn(page?.Copy ?? '')));
    });
  }

  override back(): void {
    // The screen closes first and the offer follows, only while the preference is still on. The
    // toast's action may come after this component is gone, so its handler relies on nothing but
    // services that were injected earlier.
    super.back();
    if (!this.preferences.VideoTutorialAtStartup) return;
    this.#toasts
      .toast('Show video tutorials at startup?', 'Do not show', STOP_OFFER_MS)
      .onAction()
      .subscribe(() => this.updatePreference(false));
  }

  protected updatePreference(isOn: boolean): void {
    // The write is not waited for: the preference in memory changes at once, so the next call of
    // back already sees it.
    this.#keys.setItem(LocalKey.TutorialAtStartup, isOn).subscribe();
    this.preferences.VideoTutorialAtStartup = isOn;
  }
}
