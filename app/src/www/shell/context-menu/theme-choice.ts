/*
 * Shows the theme picker with the current theme and hands each pick to GlobalsProvider, with no
 * confirming step in between. The same component serves in a pop-over and in a dialog, and tells
 * them apart by whether a dialog reference can be injected.
 */
import { Component, inject } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { GlobalsProvider } from '@core/session/globals-provider';
import { StateProvider } from '@core/state/state-provider';
import { KIT } from '@shared/kit';
import { ThemePicker } from '@shared/theme-picker/theme-picker';

/** Applies and keeps each choice at once. It stands in a pop-over or, on a phone, in a dialog. */
@Component({
  selector: 'theme-choice',
  imports: [KIT, ThemePicker],
  template: `
    @if (dialog) {
      <back-toolbar backButtonIcon="close" (onBackButtonClick)="dialog.close()">Select theme</back-toolbar>
    }
    <div [class.dialog-body]="dialog">
      <theme-picker
        [themeColor]="state.selectedTheme"
        [themeType]="state.selectedThemeType"
        (themeChange)="globals.setTheme($event.Theme, $event.ThemeType, true)"
      />
    </div>
  `,
})
export class ThemeChoice {
  /**
   * Null outside a dialog, where a required injection would throw. The template then leaves out
   * the toolbar with its close button and the dialog's padding class.
   */
  protected readonly dialog = inject(MatDialogRef, { optional: true });
  protected readonly globals = inject(GlobalsProvider);
  protected readonly state = inject(StateProvider);
}
