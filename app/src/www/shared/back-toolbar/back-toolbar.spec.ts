/*
 * Checks the toolbar in its busy state, and that a given back route is navigated to instead of
 * being reported to the parent.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { render, setUpWidgets } from '@www/testing/render';
import { describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { BackToolbar } from './back-toolbar';

describe('BackToolbar', () => {
  it('disables the end buttons while busy, and still goes back to its route without reporting', async () => {
    setUpWidgets().IsBusy = true;
    // The navigation is stubbed, so the test sees the requested URL without leaving the page.
    const navigate = vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
    const bar = await render(BackToolbar, {
      backUrl: 'settings/menu',
      endButtonIcon: 'check',
      endButtonText: 'Export',
    });
    const reported = vi.fn();
    bar.componentInstance.onBackButtonClick.subscribe(reported);

    await expect.element(page.getByRole('progressbar')).toBeVisible();
    // The icon and the text each make an end button, hence two; the back button must stay enabled.
    await expect.element(page.getByRole('button', { disabled: true })).toHaveLength(2);
    await page.getByRole('button', { name: 'Back' }).click();
    expect(navigate).toHaveBeenCalledWith('/app/settings/menu');
    expect(reported).not.toHaveBeenCalled();
  });
});
