/*
 * Renders a check box and a slide toggle, once as in the mobile app and once not, and counts their
 * marked parts.
 */
import { Component } from '@angular/core';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatSlideToggle } from '@angular/material/slide-toggle';
import { environment } from '@www/environments/environment';
import { render } from '@www/testing/render';
import { afterEach, expect, it } from 'vitest';
import { NeedsClickDirective } from './needs-click-directive';

@Component({
  imports: [MatCheckbox, MatSlideToggle, NeedsClickDirective],
  template: '<mat-checkbox>Starch</mat-checkbox><mat-slide-toggle>Express</mat-slide-toggle>',
})
class Choices {}

// The flag outlives a test, so one left true would reach the next.
afterEach(() => void (environment.isMobileApp = false));

it.each([true, false])('marks the box and the thumb only in the mobile app (%s)', async (isMobileApp) => {
  // Must precede rendering: the directive reads the flag once, in its constructor.
  environment.isMobileApp = isMobileApp;
  await render(Choices);
  expect(document.querySelectorAll('.needsclick:is(.mdc-checkbox, .mdc-switch__handle)')).toHaveLength(
    isMobileApp ? 2 : 0,
  );
});
