import type { MatDialogConfig } from '@angular/material/dialog';

type DialogShape = Pick<MatDialogConfig, 'width' | 'height' | 'maxWidth' | 'maxHeight' | 'panelClass'>;

/** One form for a phone held upright, one for every larger screen. */
export interface DialogSize {
  xs: DialogShape;
  larger: DialogShape;
}

const VARIABLE_HEIGHT = { panelClass: 'full-screen-dialog-variable-height' };
const FULL_WIDTH = { width: '100vw', maxWidth: '100vw' };
const WHOLE_SCREEN = { ...FULL_WIDTH, height: '100dvh', panelClass: 'full-screen-dialog' };
const SHEET = { ...FULL_WIDTH, maxHeight: '100dvh' };
const INSET = { width: '90vw', maxWidth: '90vw', maxHeight: '90dvh' };
const MEDIUM = { width: '950px', maxWidth: '95vw', maxHeight: '95dvh', ...VARIABLE_HEIGHT };

// A browser's own bars are taken off `dvh` alone. No percentages: the kit applies a limit to the panel and again inside it,
// which pushes the dialog off centre.
export const DIALOG_SIZES = {
  message: { xs: INSET, larger: { maxHeight: '95dvh' } },
  standard: { xs: INSET, larger: { maxWidth: '600px', maxHeight: '95dvh' } },
  fullScreen: {
    xs: WHOLE_SCREEN,
    larger: { width: '95vw', height: '95dvh', maxWidth: '95vw', ...VARIABLE_HEIGHT },
  },
  fullScreenNarrow: {
    xs: WHOLE_SCREEN,
    larger: { width: '500px', height: '95dvh', ...VARIABLE_HEIGHT },
  },
  fullScreenNarrowVarHeight: {
    xs: { ...SHEET, panelClass: [VARIABLE_HEIGHT.panelClass, 'sheet'] },
    larger: { width: '500px', maxHeight: '95dvh', ...VARIABLE_HEIGHT },
  },
  narrowVarHeight: {
    xs: INSET,
    larger: { width: '500px', maxHeight: '95dvh' },
  },
  medium: { xs: WHOLE_SCREEN, larger: { ...MEDIUM, height: '700px' } },
  mediumVariableHeight: { xs: { ...SHEET, panelClass: ['full-screen-dialog', 'sheet'] }, larger: MEDIUM },
} satisfies Record<string, DialogSize>;
