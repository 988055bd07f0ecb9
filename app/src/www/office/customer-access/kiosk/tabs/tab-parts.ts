import { FormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatInputModule } from '@angular/material/input';
import { NeedsClickDirective } from '@shared/directives/needs-click-directive';
import { PAGE_STEPS } from '@shared/directives/page-steps';
import { HtmlEditor } from '@shared/html-editor/html-editor';

/** What every tab's template uses. */
export const TAB_PARTS = [
  FormsModule,
  HtmlEditor,
  MatButton,
  MatCheckbox,
  MatInputModule,
  PAGE_STEPS,
  NeedsClickDirective,
];
