/*
 * Backs the general tab with the shared draft and the choices for the keyboard sizes. Unlike the
 * other tabs, it opens the whole draft to its template, beyond the settings alone.
 */
import { Component, inject } from '@angular/core';
import type { KioskSettings } from '@model/kiosk/kiosk-settings';
import { PAGE_STEPS } from '@shared/directives/page-steps';
import { HtmlEditor } from '@shared/html-editor/html-editor';
import { KIT } from '@shared/kit';
import { KioskDraft } from '../kiosk-draft';
import { CustomPages } from '../pages/custom-pages';

@Component({
  selector: 'general-tab',
  imports: [CustomPages, HtmlEditor, KIT, PAGE_STEPS],
  templateUrl: './general-tab.html',
  styleUrl: './tab.scss',
})
export class GeneralTab {
  protected readonly draft = inject(KioskDraft);
  /**
   * Eleven steps of ten: step 0 gives 100, step 10 gives 200.
   */
  protected readonly zoomPercentages = Array.from({ length: 11 }, (_, step) => 100 + 10 * step);
  protected readonly zooms = [
    { label: 'Alphanumeric keyboard size', field: 'alphaNumbericKeyboardZoom' },
    { label: 'Numeric keyboard size', field: 'numbericKeyboardZoom' },
  ] as const;

  /**
   * The draft's live object, so edits need no copying back.
   */
  protected get settings(): KioskSettings {
    return this.draft.kioskSettings;
  }
}
