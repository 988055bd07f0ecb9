/*
 * Puts a vertical stepper in a low scrolling box and checks where the second step appears once the
 * first is finished.
 */
import { Component } from '@angular/core';
import { render, setUpWidgets } from '@www/testing/render';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { PAGE_STEPS } from './page-steps';

/**
 * At 900px in a box of 300px, the text pushes the button out of sight, so reaching it means
 * scrolling down.
 */
@Component({
  imports: [PAGE_STEPS],
  template: `
    <mat-stepper orientation="vertical">
      <mat-step label="First"
        ><p>Long</p>
        <button matStepperNext>Go on</button></mat-step
      >
      <mat-step label="Second"><p>Long</p></mat-step>
    </mat-stepper>
  `,
  styles: `
    :host {
      display: block;
      block-size: 300px;
      overflow: auto;
    }
    p {
      block-size: 900px;
    }
  `,
})
class Steps {}

it('opens a step at its beginning, though the one before was left at its end', async () => {
  setUpWidgets();
  await render(Steps);
  await page.getByRole('button', { name: 'Go on' }).click();
  // Waits for the whole header to be visible, since scrolling follows the step's animation.
  await expect.element(page.getByRole('button', { name: 'Second', expanded: true })).toBeInViewport({ ratio: 1 });
});
