import { inject, type Provider } from '@angular/core';
import { ControlContainer } from '@angular/forms';

/** In a component's `viewProviders`, makes its fields part of the form around it. */
export const JOIN_ENCLOSING_FORM: Provider = {
  provide: ControlContainer,
  useFactory: () => inject(ControlContainer, { skipSelf: true, optional: true }),
};
