import { afterNextRender, Directive, ElementRef, inject, Injector } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatStepper, MatStepperModule } from '@angular/material/stepper';
import { skip } from 'rxjs';

/** Opens each step at its beginning, because the one before was left at its end. */
@Directive({ selector: 'mat-stepper' })
export class StepsFromTheTop {
  constructor() {
    const injector = inject(Injector);
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const showStep = () => host.querySelector('[aria-current=step]')?.scrollIntoView({ block: 'nearest' });
    // The first is that of the page being opened.
    inject(MatStepper)
      .animationDone.pipe(skip(1), takeUntilDestroyed())
      .subscribe(() => afterNextRender({ read: showStep }, { injector }));
  }
}

/** A vertical stepper, whose steps can be longer than the screen. */
export const PAGE_STEPS = [MatStepperModule, StepsFromTheTop];
