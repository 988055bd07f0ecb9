/*
 * Runs real toasts and reads the snack bar's label: unread errors stay above newer text, once
 * each, until read or withdrawn.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { ToastProvider } from './toast-provider';

it('keeps each failure in view until it can be read, whatever comes after it, and what is withdrawn no longer', async () => {
  const toasts = TestBed.inject(ToastProvider);
  const shown = () => expect.poll(() => document.querySelector('.mat-mdc-snack-bar-label')?.textContent?.trim());
  toasts.toastError('No email address.');
  toasts.toastError('No phone number.');
  toasts.toastError('No phone number.');
  toasts.withdraw(toasts.toastUntilRead('Payment added.'));
  toasts.toast('Sending...', '', 0).dismiss();
  toasts.toast('Saved');
  await shown().toBe('No email address.\nNo phone number.\nSaved');

  // Both errors are now past their two seconds of reading time, so the next toast drops them and
  // stands alone.
  await new Promise((resolve) => setTimeout(resolve, 2000));
  toasts.toast('Printed');
  await shown().toBe('Printed');
});
