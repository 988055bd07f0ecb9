/*
 * Shows the idle timer's progress as a bar and as seconds left, and draws nothing while that
 * progress is 0.
 */
import { Component, computed, inject } from '@angular/core';
import { KIT } from '@shared/kit';
import { KioskService } from '../kiosk-service';

/** Tells a customer who has stopped touching the screen how long it stays. */
@Component({
  selector: 'count-down',
  imports: [KIT],
  template: `
    @if (progress()) {
      <b role="timer">{{ timeLeft() }}</b>
      <mat-progress-bar aria-label="Time-out" [value]="progress()" />
      <span class="blinking">Touch the screen if you need more time.</span>
    }
  `,
  styleUrl: './count-down.scss',
})
export class CountDown {
  protected readonly progress = inject(KioskService).idle.timeoutValue;
  protected readonly timeLeft = computed(() => {
    // A tenth of the progress is the seconds gone: 50 leaves 5, and 95 leaves 0.5, which rounds up
    // to 1.
    const seconds = Math.round(10 - this.progress() / 10);
    return `Timing out in ${seconds} second${seconds === 1 ? '' : 's'}`;
  });
}
