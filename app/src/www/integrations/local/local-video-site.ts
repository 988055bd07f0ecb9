import { Injectable } from '@angular/core';
import { VideoSite } from '../videos/video-site';
import { notConnectedPage } from './not-connected';

@Injectable()
export class LocalVideoSite extends VideoSite {
  override readonly canPlay = false;

  player(): string {
    return notConnectedPage('The video player');
  }

  loadPlayerScript(): Promise<void> {
    return Promise.resolve();
  }
}
