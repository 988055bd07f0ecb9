import { ChangeDetectorRef, Directive, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NgForm } from '@angular/forms';
import { distinctUntilChanged } from 'rxjs';

/** A refused field that goes away frees its form too late for the button that the form has held up. */
@Directive({ selector: 'form:not([ngNoForm]):not([formGroup])' })
export class LiveForm {
  constructor() {
    const view = inject(ChangeDetectorRef);
    inject(NgForm)
      .form.statusChanges.pipe(distinctUntilChanged(), takeUntilDestroyed())
      .subscribe(() => view.markForCheck());
  }
}
