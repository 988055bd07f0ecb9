/*
 * Tries the small directives together in one host component, with real typing, clicks and focus.
 * Each test builds its own host, so values typed in one do not reach the next.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FormsModule } from '@angular/forms';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { render, setUpWidgets } from '@www/testing/render';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AnchorClickDirective } from './anchor-click-directive';
import { Capitalize } from './capitalize';
import { ClickStopPropagation } from './click-stop-propagation';
import { FocusOnInit } from './focus-on-init';
import { NgVar } from './ng-var';

/**
 * The second field switches both directives off and so serves as the counterpart to the first.
 */
@Component({
  imports: [AnchorClickDirective, Capitalize, ClickStopPropagation, FocusOnInit, FormsModule, NgVar],
  template: `
    <input aria-label="Name" capitalize focusOnInit [(ngModel)]="name" />
    <input aria-label="Code" [capitalize]="false" [focusOnInit]="false" [(ngModel)]="code" />
    <button (click)="rowClicked()"><span click-stop-propagation>Inner</span></button>
    <a href="https://example.com">Help</a>
    <output *ngVar="order() as number">{{ number }}</output>
  `,
})
class Host {
  name = 'old';
  code = '';
  readonly order = signal(1);
  readonly rowClicked = vi.fn();
}

describe('directives', () => {
  beforeEach(() => void setUpWidgets());

  it('focuses and selects a field, and capitalises around the caret', async () => {
    await render(Host);
    await expect.element(page.getByLabelText('Name')).toHaveFocus();
    // Typing replaces the selected "old", then "jo " goes in front. Setting a field's value moves
    // its caret to the end, so without restoring it the letters after "j" would land behind "Lee".
    await userEvent.keyboard('ann lee{Home}jo {Tab}ab');
    await expect.element(page.getByLabelText('Name')).toHaveValue('Jo Ann Lee');
    await expect.element(page.getByLabelText('Code')).toHaveValue('ab');
  });

  it('leaves the focus with a user who is quicker than it', () => {
    vi.useFakeTimers();
    // Restores the real timers even if an expectation fails.
    onTestFinished(() => void vi.useRealTimers());
    TestBed.createComponent(Host).detectChanges();
    const code = page.getByLabelText('Code').element();
    code.focus();
    // Gives a delayed focus its chance to take the field away from the user.
    vi.runAllTimers();
    expect(document.activeElement).toBe(code);
  });

  it('keeps an inner click from its row and hands links to the host', async () => {
    const handleClick = vi
      .spyOn(TestBed.inject(UtilitiesProvider), 'handleClick')
      .mockImplementation((event) => event.preventDefault());
    const host = (await render(Host)).componentInstance;
    await page.getByText('Inner').click();
    await page.getByRole('link').click();
    expect(host.rowClicked).not.toHaveBeenCalled();
    expect(handleClick).toHaveBeenCalledOnce();
  });

  it('builds the content of ngVar afresh for a new value', async () => {
    const host = (await render(Host)).componentInstance;
    // Holds the element itself, not a locator, which would find its successor. That it is detached
    // later proves a rebuild instead of an update in place.
    const first = page.getByRole('status').element();
    host.order.set(2);
    await expect.element(page.getByRole('status')).toHaveTextContent('2');
    expect(first.isConnected).toBe(false);
  });
});
