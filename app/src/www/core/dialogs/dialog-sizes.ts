import type { MatDialogConfig } from '@angular/material/dialog';

type DialogShape = Pick<MatDialogConfig, 'width' | 'height' | 'maxWidth' | 'maxHeight' | 'panelClass'>;

/** One form for a phone held upright, one for every larger screen. */
export interface DialogSize {
  xs: DialogShape;
  larger: DialogShape;
}

const VARIABLE_HEIGHT = { panelClass: 'full-screen-dialog-variable-height' };
const FULL_WIDTH = { width: '100vw', maxWidth: '100vw' };
const WHOLE_SCREEN = { ...FULL_WIDTH, height: '100vh', panelClass: 'full-screen-dialog' };
const MEDIUM = { width: '950px', maxWidth: '95vw', maxHeight: '95vh', ...VARIABLE_HEIGHT };

// No percentages: the kit applies a limit to the panel and again inside it, which pushes the dialog off centre.
export const DIALOG_SIZES = {
  message: { xs: { maxWidth: '95vw' }, larger: {} },
  standard: { xs: { maxWidth: '95vw' }, larger: { maxWidth: '600px' } },
  fullScreen: {
    xs: WHOLE_SCREEN,
    larger: { width: '95vw', height: '95vh', maxWidth: '95vw', ...VARIABLE_HEIGHT },
  },
  fullScreenNarrow: {
    xs: WHOLE_SCREEN,
    larger: { width: '500px', height: '95vh', ...VARIABLE_HEIGHT },
  },
  fullScreenNarrowVarHeight: {
    xs: { ...FULL_WIDTH, maxHeight: '100vh', ...VARIABLE_HEIGHT },
    larger: { width: '500px', maxHeight: '95vh', ...VARIABLE_HEIGHT },
  },
  narrowVarHeight: {
    xs: { width: '90vw', maxHeight: '90vh', maxWidth: '90vw' },
    larger: { width: '500px', maxHeight: '95vh' },
  },
  medium: { xs: WHOLE_SCREEN, larger: { ...MEDIUM, height: '700px' } },
  mediumVariableHeight: { xs: { ...FULL_WIDTH, maxHeight: '100vh', panelClass: 'full-screen-dialog' }, larger: MEDIUM },
} satisfies Record<string, DialogSize>;
