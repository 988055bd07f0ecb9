import { TestBed } from '@angular/core/testing';
import type { Company } from '@model/company/company';
import { actAsBuild } from '@www/testing/act-as-build';
import { setUpDevice } from '@www/testing/test-session';
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { LinkOpener } from '../device/link-opener';
import { StateProvider } from '../state/state-provider';
import { VersionCheck } from './version-check';

it('stops an outdated desktop program with a dialog whose only way on is the download', async () => {
  await setUpDevice();
  actAsBuild({ isDesktopApp: true });
  const openUrl = vi.spyOn(TestBed.inject(LinkOpener), 'openUrl').mockReturnValue();
  TestBed.inject(StateProvider).Company = { Reseller: { MinimumSoftwareVersion: '99.0' } } as unknown as Company;

  TestBed.inject(VersionCheck).checkMinimumSoftwareVersion();
  await expect.element(page.getByRole('heading')).toHaveTextContent('Upgrade to continue using Vendaro');
  const download = page.getByText('click here').element().getAttribute('href');
  await userEvent.keyboard('{Escape}');
  expect(openUrl).not.toHaveBeenCalled();

  await page.getByRole('button', { name: 'Upgrade' }).click();
  await expect.poll(() => openUrl).toHaveBeenCalledWith(download);
});
