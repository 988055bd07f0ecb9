/*
 * Shows a rating as five radio buttons that a parent can bind both ways. Choosing a star sets the
 * model, and the lit stars, the checked button and the tone follow from it; 0 means that none is
 * chosen.
 */
import { Component, computed, model } from '@angular/core';
import { KIT } from '@shared/kit';

/**
 * Indexed by the rating from 0 to 5: 3 gives 'fair', 4 gives 'good'.
 */
const TONES = ['none', 'poor', 'fair', 'fair', 'good', 'good'];
/**
 * Shared by all instances, so two ratings on one page don't join into one radio group.
 */
let nextGroup = 0;

/** Five stars, after the label that is its content. They are radio buttons, so the arrow keys choose too. */
@Component({
  selector: 'star-rating',
  imports: [KIT],
  template: `
    <span [id]="group"><ng-content /></span>
    <div class="stars" role="radiogroup" [class]="tone()" [attr.aria-labelledby]="group">
      @for (star of [1, 2, 3, 4, 5]; track star) {
        <label [class.lit]="star <= selectedRating()">
          <input
            type="radio"
            [name]="group"
            [attr.aria-label]="star === 1 ? '1 star' : star + ' stars'"
            [checked]="star === selectedRating()"
            (change)="selectedRating.set(star)"
          />
          <mat-icon>star</mat-icon>
        </label>
      }
    </div>
  `,
  styleUrl: './star-rating.scss',
  host: { class: 'row wrap' },
})
export class StarRating {
  readonly selectedRating = model(0);

  protected readonly group = `star-rating-${nextGroup++}`;
  protected readonly tone = computed(() => TONES[this.selectedRating()]);
}
