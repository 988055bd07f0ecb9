/*
 * Shows a text with a button that copies it, and reports the outcome in a toast. The CDK directive
 * does the copying and then emits whether it worked, which leads to `copiedToClipboard`.
 */
import { CdkCopyToClipboard } from '@angular/cdk/clipboard';
import { Component, inject, input } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { KIT } from '@shared/kit';

/** A text to hand on, after the host's content. */
@Component({
  selector: 'copy-box',
  imports: [CdkCopyToClipboard, KIT],
  template: `
    <ng-content />
    <code>{{ text() }}</code>
    <button matButton="tonal" [cdkCopyToClipboard]="text()" (cdkCopyToClipboardCopied)="copiedToClipboard($event)">
      Copy
    </button>
  `,
  styles: `
    :host {
      padding: var(--space-3);
      border: var(--app-border);
      border-radius: var(--radius);
      background: var(--mat-sys-surface-container-low);
    }
    code {
      flex: 1 1 200px;
      overflow-wrap: anywhere;
    }
  `,
  host: { class: 'row wrap' },
})
export class CopyBox {
  readonly text = input.required<string>();

  readonly #toasts = inject(ToastProvider);

  /**
   * The browser can refuse the copy. The text stays visible in the box, so the user can still
   * select it by hand.
   */
  protected copiedToClipboard(isCopied: boolean): void {
    if (isCopied) this.#toasts.toast('Copied to clipboard');
    else this.#toasts.toastError('Could not copy. Please select the text and copy it yourself.');
  }
}
