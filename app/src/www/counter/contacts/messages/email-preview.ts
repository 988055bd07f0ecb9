/*
 * Derives what the template needs from one required e-mail and loads its PDF on demand. The copy
 * and the attachment test are computed from the input, so they follow it when it changes. viewPdf
 * asks the back-end by the e-mail's id, then opens a PdfViewerDialog and hands it the reply's
 * base64 text.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import type { QueuedEmail } from '@model/messaging/queued-message';
import { KIT } from '@shared/kit';
import { firstValueFrom } from 'rxjs';
import { PdfViewerDialog } from './pdf-viewer-dialog';

/**
 * A letter must come straight after the bracket, so "a < b" still counts as plain text.
 */
const HTML_TAG = /<[a-z][^>]*>/i;

/** One queued e-mail as its recipient reads it. */
@Component({
  selector: 'email-preview',
  imports: [KIT],
  host: { class: 'dialog' },
  templateUrl: './email-preview.html',
  styles: '.dialog-body { overflow-wrap: anywhere }',
})
export class EmailPreview {
  readonly email = input.required<QueuedEmail>();

  readonly #dialogs = inject(DialogProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  protected readonly isFetching = signal(false);
  protected readonly displayCopy = computed(() => {
    const copy = this.email().Copy ?? '';
    // Plain text would lose its line breaks in HTML: "Hello\nBye" becomes "Hello<br>Bye". Copy
    // that holds a tag is left as it is.
    return HTML_TAG.test(copy) ? copy : copy.replace(/\r?\n/g, '<br>');
  });
  protected readonly hasAttachment = computed(() => {
    const { AttachmentFileName, AttachmentCopy } = this.email();
    return !!AttachmentFileName?.trim() && !!AttachmentCopy?.trim();
  });

  protected async viewPdf(): Promise<void> {
    // A second press while the first request is under way does nothing, so one dialog opens.
    if (this.isFetching()) return;
    this.isFetching.set(true);
    const path = `QueuedEmails/Attachment/${this.email().QueuedEmailId}`;
    const call = this.#http.send<{ FileName: string; Base64?: string }>({ method: 'GET', path, retryOnFailure: false });
    const { reply } = await firstValueFrom(call);
    this.isFetching.set(false);
    if (!reply?.Base64) {
      this.#toasts.toastError('Could not load the PDF attachment.');
      return;
    }
    // An unknown view size counts as the smallest, which gives the dialog the full width.
    const isWide = (this.#state.currentViewSize ?? ViewSize.XS) > ViewSize.XS;
    const size = isWide ? { width: '900px', maxWidth: '95vw' } : { width: '100vw', maxWidth: '100vw' };
    this.#dialogs.open(PdfViewerDialog, size).componentInstance.setPdf(reply.FileName, reply.Base64);
  }
}
