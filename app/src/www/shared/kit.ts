import { CdkTextareaAutosize } from '@angular/cdk/text-field';
import { NgTemplateOutlet } from '@angular/common';
import { FormsModule } from '@angular/forms';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatButtonToggle, MatButtonToggleGroup } from '@angular/material/button-toggle';
import { MatCheckbox } from '@angular/material/checkbox';
// Not from the select, which the log-in would then fetch.
import { MatOptgroup, MatOption } from '@angular/material/core';
import { MatDialogClose } from '@angular/material/dialog';
import { MatDivider } from '@angular/material/divider';
import {
  MatAccordion,
  MatExpansionPanel,
  MatExpansionPanelContent,
  MatExpansionPanelDescription,
  MatExpansionPanelHeader,
  MatExpansionPanelTitle,
} from '@angular/material/expansion';
import { MatIcon } from '@angular/material/icon';
import { MatError, MatFormField, MatHint, MatInput, MatLabel, MatPrefix, MatSuffix } from '@angular/material/input';
import { MatMenu, MatMenuContent, MatMenuItem, MatMenuTrigger } from '@angular/material/menu';
import { MatProgressBar } from '@angular/material/progress-bar';
import { MatProgressSpinner } from '@angular/material/progress-spinner';
import { MatRadioButton, MatRadioGroup } from '@angular/material/radio';
import { MatSelect, MatSelectTrigger } from '@angular/material/select';
import { MatSlideToggle } from '@angular/material/slide-toggle';
import {
  MatTab,
  MatTabContent,
  MatTabGroup,
  MatTabLabel,
  MatTabLink,
  MatTabNav,
  MatTabNavPanel,
} from '@angular/material/tabs';
import { MatTooltip } from '@angular/material/tooltip';
import { RouterLink } from '@angular/router';
import { BackToolbar } from '@shared/back-toolbar/back-toolbar';
import { CurrencySymbol } from '@shared/currency-symbol/currency-symbol';
import { MDatePicker } from '@shared/dates/m-date-picker/m-date-picker';
import { MDateTimePicker } from '@shared/dates/m-date-time-picker/m-date-time-picker';
import { ChipCross } from '@shared/directives/chip-cross';
import { FilledIn } from '@shared/directives/filled-in';
import { FocusOnInit } from '@shared/directives/focus-on-init';
import { LiveForm } from '@shared/directives/live-form';
import { NeedsClickDirective } from '@shared/directives/needs-click-directive';
import { NumberField } from '@shared/directives/number-field';
import { PlainButton } from '@shared/directives/plain-button';
import { QuietToggles } from '@shared/directives/quiet-toggles';
import { Tip } from '@shared/directives/tip';
import { EmptyState } from '@shared/empty-state/empty-state';
import { LoadState } from '@shared/load-state/load-state';
import { DatePipe } from '@shared/pipes/date-pipe';
import { MoneyPipe } from '@shared/pipes/money-pipe';
import { RefreshButton } from '@shared/refresh-button/refresh-button';

/** What screens are made of. The compiler takes from it only what a template uses. */
export const KIT = [
  BackToolbar,
  CdkTextareaAutosize,
  ChipCross,
  CurrencySymbol,
  DatePipe,
  EmptyState,
  FilledIn,
  FocusOnInit,
  FormsModule,
  LiveForm,
  LoadState,
  MatAccordion,
  MatButton,
  MatButtonToggle,
  MatButtonToggleGroup,
  MatCheckbox,
  MatDialogClose,
  MatDivider,
  MatError,
  MatExpansionPanel,
  MatExpansionPanelContent,
  MatExpansionPanelDescription,
  MatExpansionPanelHeader,
  MatExpansionPanelTitle,
  MatFormField,
  MatHint,
  MatIcon,
  MatIconButton,
  MatInput,
  MatLabel,
  MatMenu,
  MatMenuContent,
  MatMenuItem,
  MatMenuTrigger,
  MatOptgroup,
  MatOption,
  MatPrefix,
  MatProgressBar,
  MatProgressSpinner,
  MatRadioButton,
  MatRadioGroup,
  MatSelect,
  MatSelectTrigger,
  MatSlideToggle,
  MatSuffix,
  MatTab,
  MatTabContent,
  MatTabGroup,
  MatTabLabel,
  MatTabLink,
  MatTabNav,
  MatTabNavPanel,
  MatTooltip,
  MDatePicker,
  MDateTimePicker,
  MoneyPipe,
  NeedsClickDirective,
  NgTemplateOutlet,
  NumberField,
  PlainButton,
  QuietToggles,
  RefreshButton,
  RouterLink,
  Tip,
] as const;
