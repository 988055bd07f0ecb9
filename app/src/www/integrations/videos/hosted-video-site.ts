/*
 * Builds player addresses on the configured video host and loads the host's player script once for
 * all callers.
 */
import { Injectable } from '@angular/core';
import { settings } from '@www/environments/settings';
import { loadScript } from '../load-script';
import { VideoSite } from './video-site';

@Injectable()
export class HostedVideoSite extends VideoSite {
  #script?: Promise<void>;

  /**
   * The dots are replaced after the encoding, or their percent signs would be encoded once more:
   * "a.b" becomes "a%252Eb".
   */
  player(videoId: string): string {
    // Dots too, because ".." would lead out of the player's folder.
    return `${settings.videoHost}/embed/${encodeURIComponent(videoId).replaceAll('.', '%252E')}`;
  }

  loadPlayerScript(): Promise<void> {
    // Callers share one promise, also while it is pending. A failure clears it, so the next call
    // loads again, and the present callers still get the error.
    return (this.#script ??= loadScript(`${settings.videoHost}/iframe_api`).catch((error: unknown) => {
      this.#script = undefined;
      throw error;
    }));
  }
}
