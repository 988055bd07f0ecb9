/*
 * Holds the chosen colour and variant as two local signals that start from the inputs and change
 * with each click. Either toggle stores its half and then calls `applyTheme`, which builds a theme
 * record from both halves and reports it.
 */
import { Component, inject, input, linkedSignal, output } from '@angular/core';
import type { ThemeType } from '@core/state/state-records';
import { THEME_NAMES } from '@core/utilities/theme-colors';
import { Utilities } from '@core/utilities/utilities';
import { ModelFactory } from '@model/model-factory';
import type { Theme } from '@model/store/theme';
import { KIT } from '../kit';
import { ThemeToColorPipe } from '../pipes/lookup-pipes';

/** Chooses a colour and its light or dark variant. The host applies or saves the choice. */
@Component({
  selector: 'theme-picker',
  imports: [KIT, ThemeToColorPipe],
  templateUrl: './theme-picker.html',
  styleUrl: './theme-picker.scss',
})
export class ThemePicker {
  readonly themeColor = input<string>();
  readonly themeType = input<ThemeType>();
  readonly theme = input<Theme>();
  // Not models: every choice is reported on all three, also the half that did not change.
  readonly themeChange = output<Theme>();
  readonly themeColorChange = output<string>();
  readonly themeTypeChange = output<ThemeType>();

  /**
   * `name` stays as it is for the reports, while the label loses its hyphens: 'deep-purple' is
   * capitalised as 'deep purple'.
   */
  protected readonly themes = THEME_NAMES.map((name) => ({
    name,
    label: Utilities.capitalize(name.replaceAll('-', ' ')),
  }));
  /**
   * The separate input wins over the record's colour. A click overrides both until one of the
   * inputs that were read changes.
   */
  protected readonly color = linkedSignal(() => this.themeColor() ?? this.theme()?.Theme ?? '');
  /**
   * Any variant in the record other than 'Dark', or none at all, counts as 'Light'.
   */
  protected readonly type = linkedSignal<ThemeType>(
    () => this.themeType() ?? (this.theme()?.ThemeType === 'Dark' ? 'Dark' : 'Light'),
  );
  readonly #factory = inject(ModelFactory);

  toggleThemeType(type: ThemeType): void {
    // Must be set before `applyTheme`, which reads the signals and would otherwise report the
    // former choice.
    this.type.set(type);
    this.applyTheme();
  }

  toggleThemeColor(color: string): void {
    this.color.set(color);
    this.applyTheme();
  }

  applyTheme(): void {
    const [color, type] = [this.color(), this.type()];
    this.themeChange.emit(Object.assign(this.#factory.createTheme(type), { Theme: color }));
    this.themeColorChange.emit(color);
    this.themeTypeChange.emit(type);
  }
}
