import { settings } from '@www/environments/settings';

/** The site that holds the training videos. Its addresses are trusted. */
export abstract class VideoSite {
  /** Off where there is no player, as in the local build. */
  readonly canPlay: boolean = true;

  abstract player(videoId: string): string;
  abstract loadPlayerScript(): Promise<void>;

  watchPage(videoId: string): string {
    return `${settings.videoHost}/watch?v=${encodeURIComponent(videoId)}`;
  }
}
