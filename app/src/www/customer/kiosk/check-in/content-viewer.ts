/*
 * Shows a title and a piece of HTML in a dialog. The opener passes all texts as dialog data, and
 * the button closes the dialog without a result, so nothing needs to be read back.
 */
import { Component, inject } from '@angular/core';
import { MAT_DIALOG_DATA } from '@angular/material/dialog';
import { KIT } from '@shared/kit';
import { StoreHtml } from '../pages/store-html';

export interface ViewedContent {
  title: string;
  /** HTML. */
  content: string;
  /**
   * The label of the button that closes the dialog.
   */
  button: string;
}

@Component({
  selector: 'content-viewer',
  imports: [KIT, StoreHtml],
  template: `
    <back-toolbar showBackButton="false">{{ viewed.title }}</back-toolbar>
    <div class="dialog-body" tabindex="0"><store-html [html]="viewed.content" /></div>
    <div class="dialog-actions">
      <button matButton="filled" mat-dialog-close>{{ viewed.button }}</button>
    </div>
  `,
  styles: '.dialog-body { font: var(--mat-sys-body-large); }',
})
export class ContentViewer {
  protected readonly viewed = inject<ViewedContent>(MAT_DIALOG_DATA);
}
