/*
 * Lets a person write a message, insert tags at the caret and add a line for a reply link. The
 * text is held in a signal from which the message length is computed, and every change made by
 * code has to reach that signal. Sending emits the text and also closes the dialog when the form
 * is shown in one.
 */
import { Component, computed, type ElementRef, inject, input, output, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatDialogRef } from '@angular/material/dialog';
import { TemplateType } from '@core/configuration/template-type';
import { Utilities } from '@core/utilities/utilities';
import { timer } from 'rxjs';
import { focusCue } from '../directives/focus-cue';
import { KIT } from '../kit';
import { TemplateTypes } from '../template-menus/template-types';
import { withReplyLink } from './reply-link';

const FOCUS_DELAY_MS = 100;

/** Composes a one-off text message. */
@Component({
  selector: 'textarea-input-form',
  imports: [KIT],
  templateUrl: './textarea-input-form.html',
})
export class TextareaInputForm {
  readonly title = input('');
  readonly placeholder = input('');
  readonly errorMessage = input('');
  /** The template type whose tags are offered. */
  readonly templateType = input<TemplateType>();
  readonly okClick = output<string>();

  readonly #templateTypes = inject(TemplateTypes);
  protected readonly dialog = inject<MatDialogRef<TextareaInputForm, string>>(MatDialogRef, { optional: true });
  protected readonly TemplateType = TemplateType;
  protected readonly textMessage = signal('');
  protected readonly credits = computed(() => Utilities.getMessageLength(this.textMessage()));
  protected readonly replacementTags = computed(() => this.#templateTypes.tagsOf(this.templateType()));
  private readonly field = viewChild.required<ElementRef<HTMLTextAreaElement>>('field');

  constructor() {
    // In a page the form leaves the focus where it is.
    if (!this.dialog) return;
    focusCue(timer(FOCUS_DELAY_MS))
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.field().nativeElement.focus());
  }

  protected insertTag(tag: string): void {
    const field = this.field().nativeElement;
    // Passing the start of the selection twice inserts the tag there without replacing selected
    // text, and "end" puts the caret behind the tag.
    field.setRangeText(tag, field.selectionStart, field.selectionStart, 'end');
    // Changing the text this way fires no input event, so the signal would otherwise keep the old
    // message.
    this.textMessage.set(field.value);
    field.focus();
  }

  protected addReplyLinkLine(): void {
    // "Ready" gains a second line, "Reply: {ReplyLink}"; doing it again changes nothing.
    this.textMessage.update(withReplyLink);
  }

  protected send(): void {
    this.okClick.emit(this.textMessage());
    this.dialog?.close(this.textMessage());
  }
}
