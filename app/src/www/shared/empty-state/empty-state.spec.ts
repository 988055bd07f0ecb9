/*
 * Checks that an empty state stays silent while its surrounding load state is loading, and is
 * announced once when that turns ready. The host component keeps the status in a signal so that
 * the test can change it.
 */
import { LiveAnnouncer } from '@angular/cdk/a11y';
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { LoadState, type LoadStatus } from '@shared/load-state/load-state';
import { render, setUpWidgets } from '@www/testing/render';
import { expect, it, vi } from 'vitest';
import { EmptyState } from './empty-state';

@Component({
  selector: 'orders-host',
  imports: [EmptyState, LoadState],
  template: '<load-state [status]="status()"><empty-state heading="No orders" /></load-state>',
})
class Orders {
  readonly status = signal<LoadStatus>('loading');
}

it('tells that there is nothing once that is known, and not while it loads', async () => {
  setUpWidgets();
  const announce = vi.spyOn(TestBed.inject(LiveAnnouncer), 'announce');
  const orders = await render(Orders);
  expect(announce).not.toHaveBeenCalled();
  orders.componentInstance.status.set('ready');
  await orders.whenStable();
  // The trailing space comes from joining the heading and the empty default message with a space.
  expect(announce).toHaveBeenCalledExactlyOnceWith('No orders ');
});
