/*
 * Holds a Material menu built from a list and reports the type of the entry that was clicked. It
 * opens nothing itself: a parent attaches the menu to its own trigger and listens for the choice.
 */
import { Component, output, viewChild } from '@angular/core';
import { MatMenu } from '@angular/material/menu';
import { KIT } from '@shared/kit';

/** The three kinds of feedback: `[matMenuTriggerFor]="feedback.menu()"`. */
@Component({
  selector: 'feedback-menu',
  imports: [KIT],
  template: `
    <mat-menu>
      @for (choice of choices; track choice.type) {
        <button mat-menu-item (click)="chosen.emit(choice.type)">
          <mat-icon>{{ choice.icon }}</mat-icon> {{ choice.label }}
        </button>
      }
    </mat-menu>
  `,
  host: { hidden: '' },
})
export class FeedbackMenu {
  readonly chosen = output<string>();
  readonly menu = viewChild.required(MatMenu);

  /**
   * The feedback form looks up its header by these same type strings, so a renamed type has to
   * change there too.
   */
  protected readonly choices = [
    { type: 'Like', icon: 'sentiment_satisfied_alt', label: 'I like something' },
    { type: 'Dislike', icon: 'sentiment_very_dissatisfied', label: "I don't like something" },
    { type: 'Suggestion', icon: 'assistant', label: 'I have a suggestion' },
  ];
}
