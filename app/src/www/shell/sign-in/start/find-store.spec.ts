/*
 * Checks which scanned codes take a new customer to a store's sign-up and which are turned down
 * with a message.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { render, setUpWidgets } from '@www/testing/render';
import { of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { FindStore } from './find-store';

const SHORT = 'UmwfPUeKCU6201HC56kPFA';
const GUID = '3d1f6c52-8a47-4e09-b6d3-51c2e7a90f14';

// The short id has 22 characters and the full one 36. With two ids in a row the first counts. The
// payment link holds a fitting id but no customer-app part, so it is refused.
it.each([
  [`https://shop.example/customerapp/${SHORT}?height=700&width=1000`, SHORT],
  [`https://shop.example/customerapp/booking/${SHORT}`, SHORT],
  [`https://shop.example/customerapp/signup/${GUID}/${SHORT}`, GUID],
  [`https://shop.example/transaction/pay/${SHORT}`, undefined],
  ['A-1042', undefined],
])('takes a customer who scanned %s to sign up at %s', async (code, storeId) => {
  setUpWidgets();
  // The dialog closes at once with the code, so no camera is needed.
  vi.spyOn(TestBed.inject(DialogProvider), 'open').mockReturnValue({ afterClosed: () => of(code) } as never);
  const navigate = vi.spyOn(TestBed.inject(Router), 'navigate').mockResolvedValue(true);
  await render(FindStore);
  await page.getByRole('button', { name: /QR code/ }).click();
  await vi.dynamicImportSettled();

  if (storeId) expect(navigate).toHaveBeenCalledWith(['/customerapp/signup', storeId]);
  else await expect.element(page.getByText("This is not a store's code.")).toBeInTheDocument();
  expect(navigate).toHaveBeenCalledTimes(storeId ? 1 : 0);
});
