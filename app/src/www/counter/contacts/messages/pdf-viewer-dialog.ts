/*
 * Shows a PDF handed over as base64 text, by way of an object URL. Whoever opens the dialog calls
 * setPdf on the instance; until then the URL is empty and no frame is drawn. The frame and the new
 * tab share that one URL, which lives as long as the dialog.
 */
import { Component, inject, type OnDestroy, signal } from '@angular/core';
import { DesktopBridge } from '@core/desktop/desktop-bridge';
import { SafeHtmlPipe } from '@shared/html/safe-html-pipe';
import { KIT } from '@shared/kit';

/** Shows a PDF document from memory. */
@Component({
  selector: 'pdf-viewer-dialog',
  imports: [KIT, SafeHtmlPipe],
  host: { class: 'dialog' },
  template: `
    <back-toolbar [showBackButton]="false">{{ fileName() }}</back-toolbar>
    @if (url()) {
      <iframe [title]="fileName()" [src]="url() | safeHtml: 'resourceUrl'"></iframe>
    }
    <div class="dialog-actions">
      @if (hasTabs) {
        <button matButton (click)="openInNewTab()"><mat-icon>open_in_new</mat-icon>Open in new tab</button>
      }
      <button matButton mat-dialog-close>Close</button>
    </div>
  `,
  styles: `
    iframe {
      block-size: 75vh;
      min-block-size: 0;
      border: 0;
    }
  `,
})
export class PdfViewerDialog implements OnDestroy {
  /** The desktop shell opens no window for a document in memory. */
  protected readonly hasTabs = !inject(DesktopBridge).isDesktopApp;
  protected readonly fileName = signal('');
  protected readonly url = signal('');

  setPdf(fileName: string, base64: string): void {
    // atob gives one character per byte, with codes from 0 to 255, so "JVBERg==" becomes "%PDF"
    // and then the bytes 37, 80, 68, 70.
    const bytes = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
    this.fileName.set(fileName);
    this.url.set(URL.createObjectURL(new Blob([bytes], { type: 'application/pdf' })));
  }

  ngOnDestroy(): void {
    // The browser holds the blob in memory for as long as its URL stands.
    URL.revokeObjectURL(this.url());
  }

  protected openInNewTab(): void {
    if (this.url()) window.open(this.url(), '_blank');
  }
}
