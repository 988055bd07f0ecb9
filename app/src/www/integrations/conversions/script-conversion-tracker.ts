/*
 * Adds the configured script ahead of the page's first one, and does nothing when no address is
 * set. A failed load rejects to the caller.
 */
import { Injectable } from '@angular/core';
import { settings } from '@www/environments/settings';
import { loadScript } from '../load-script';
import type { ConversionTracker } from './conversion-tracker';

/** Loading the tracker's script is what counts the conversion. */
@Injectable()
export class ScriptConversionTracker implements ConversionTracker {
  async track(): Promise<void> {
    const { scriptUrl } = settings.conversionTracker;
    if (scriptUrl) await loadScript(scriptUrl, { before: document.scripts.item(0) });
  }
}
