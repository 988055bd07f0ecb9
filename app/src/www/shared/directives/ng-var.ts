/*
 * An effect follows the input and redraws the template in its view container, with the value under
 * two names in the context.
 */
import { Directive, effect, inject, input, TemplateRef, untracked, ViewContainerRef } from '@angular/core';

interface NgVarContext<T> {
  $implicit: T;
  ngVar: T;
}

/** Unlike `@let`, builds its content afresh for every new value, so inner components start again. */
@Directive({ selector: '[ngVar]' })
export class NgVar<T> {
  readonly ngVar = input.required<T>();

  constructor() {
    const template = inject<TemplateRef<NgVarContext<T>>>(TemplateRef);
    const container = inject(ViewContainerRef);
    effect(() => {
      const value = this.ngVar();
      // Signals read while the view is built would otherwise become dependencies of the effect and
      // rebuild it too.
      untracked(() => {
        container.clear();
        container.createEmbeddedView(template, { $implicit: value, ngVar: value });
      });
    });
  }

  /**
   * Serves the template type checker alone, which then knows the variables as T.
   */
  static ngTemplateContextGuard<T>(_directive: NgVar<T>, _context: unknown): _context is NgVarContext<T> {
    return true;
  }
}
