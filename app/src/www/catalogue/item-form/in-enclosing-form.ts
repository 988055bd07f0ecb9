import type { Provider } from '@angular/core';
import { ControlContainer, NgForm } from '@angular/forms';

/** As a view provider, makes a component's fields count in the form around it. */
export const IN_ENCLOSING_FORM: Provider = { provide: ControlContainer, useExisting: NgForm };
