import { TestBed } from '@angular/core/testing';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { NotificationType } from '@model/messaging/notification';
import { ModelFactory } from '@model/model-factory';
import { setUpWidgets } from '@www/testing/render';
import { describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { RELOAD_LINK } from './notices';
import { NotificationDialog } from './notification-dialog';

describe('NotificationDialog', () => {
  it('lists the notices of one kind without their handlers, and reloads by the reload link', async () => {
    const state = setUpWidgets();
    const factory = TestBed.inject(ModelFactory);
    state.notifications = [
      factory.createNotification(
        NotificationType.SoftwareUpdate,
        'Updated',
        `<a href="${RELOAD_LINK}" onclick="alert(1)">click here</a>`,
      ),
      factory.createNotification(NotificationType.UseAppForPrints, 'Printing', 'Use the app'),
      factory.createNotification(NotificationType.SoftwareUpdate, 'Also new', 'Faster search'),
    ];
    const dialog = TestBed.inject(DialogProvider).openDialog(NotificationDialog).componentInstance;
    dialog.notificationTitle.set('Updated');
    dialog.notificationType.set(NotificationType.SoftwareUpdate);
    const reload = vi.spyOn(dialog, 'reload').mockReturnValue();

    await expect
      .poll(() => page.getByRole('dialog').element().textContent)
      .toBe('Updatedclick here• Also newFaster searchClose');
    await expect.element(page.getByRole('link')).not.toHaveAttribute('onclick');
    await page.getByRole('link').click();
    expect(reload).toHaveBeenCalledOnce();
  });
});
