/*
 * Shows a video's title and description with an embedded player and a link to its page on the
 * video site. The injected site decides whether videos can be played and builds both addresses
 * from the video's id. Where it cannot play, a short note takes the place of player and link.
 */
import { Component, computed, inject, input } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';
import { VideoSite } from '@www/integrations/videos/video-site';
import { AnchorClickDirective } from '../directives/anchor-click-directive';
import { KIT } from '../kit';

export interface Video {
  Title: string;
  Description: string;
  /** The video's id on the video site. */
  VideoSource: string;
}

@Component({
  selector: 'video-card',
  imports: [AnchorClickDirective, KIT],
  template: `
    <h2 class="card-title">{{ video().Title }}</h2>
    <p class="muted grow">{{ video().Description }}</p>
    @if (site.canPlay) {
      <iframe allow="autoplay; encrypted-media; fullscreen" [title]="video().Title" [src]="player()"></iframe>
      <a matButton target="_blank" rel="noopener" [href]="site.watchPage(video().VideoSource)">
        <mat-icon>open_in_new</mat-icon> Watch on YouTube
      </a>
    } @else {
      <p class="muted">This build plays no videos.</p>
    }
  `,
  styles: `
    :host {
      gap: var(--space-2);
    }
    .grow {
      flex: 1;
    }
    iframe {
      inline-size: 100%;
      block-size: 230px;
      border: 0;
      border-radius: var(--radius);
      background: var(--mat-sys-surface-container);
    }
    a {
      align-self: flex-start;
    }
  `,
  host: { class: 'card' },
})
export class VideoCard {
  readonly video = input.required<Video>();

  protected readonly site = inject(VideoSite);
  readonly #sanitizer = inject(DomSanitizer);
  /**
   * Angular refuses a plain string as the source of an iframe, so the address is marked as a
   * resource URL, which skips that check: it must come from the site's own `player`. Being
   * computed, the wrapper stays the same between checks, whereas a new one each time would reload
   * the player.
   */
  protected readonly player = computed(() =>
    this.#sanitizer.bypassSecurityTrustResourceUrl(this.site.player(this.video().VideoSource)),
  );
}
