import type { Provider } from '@angular/core';
import { ControlContainer, NgForm } from '@angular/forms';

/** As a component's `viewProviders`, makes its fields part of the form around it. */
export const PART_OF_FORM: Provider[] = [{ provide: ControlContainer, useExisting: NgForm }];
