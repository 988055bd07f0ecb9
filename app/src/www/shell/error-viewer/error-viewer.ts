import { Component, signal } from '@angular/core';

/** Shows an error's text in a dialog, for a store in debug mode. */
@Component({
  selector: 'errorViewer',
  template: '<div class="dialog-body" tabindex="0">{{ ErrorText() }}</div>',
  styles: 'div { font-family: monospace; overflow-wrap: anywhere; white-space: pre-wrap; }',
})
export class ErrorViewer {
  readonly ErrorText = signal('');
}
