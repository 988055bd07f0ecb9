import { Component, input } from '@angular/core';
import type { NameValue } from '@core/utilities/name-value';
import { KIT } from '@shared/kit';

/** A button with a menu of tags. The chosen one goes into a field, at its caret. */
@Component({
  selector: 'tag-menu',
  imports: [KIT],
  templateUrl: './tag-menu.html',
  styles: ':host { flex: none; }',
})
export class TagMenu {
  readonly tags = input.required<readonly NameValue<string>[]>();
  readonly field = input.required<HTMLInputElement | HTMLTextAreaElement>();
  readonly label = input('Add tag');
  readonly iconOnly = input(false);

  protected insertTag(tag: string): void {
    const field = this.field();
    const caret = field.selectionStart ?? 0;
    field.setRangeText(tag, caret, caret, 'end');
    // The field's form control takes it as it takes typing.
    field.dispatchEvent(new Event('input', { bubbles: true }));
  }
}
