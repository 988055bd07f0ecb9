/*
 * Groups Material's button and icon imports for components to share.
 */
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';

export const BUTTONS = [MatButton, MatIconButton, MatIcon] as const;
