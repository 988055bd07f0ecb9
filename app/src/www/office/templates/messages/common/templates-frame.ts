import { afterNextRender, Component, DestroyRef, inject, input, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { StateProvider } from '@core/state/state-provider';
import type { Template } from '@model/templates/template';
import { KIT } from '@shared/kit';
import { SidenavSelector } from '@shared/sidenav-selector/sidenav-selector';
import type { TemplateList } from './template-list';

/** The list page of any kind of template. Its content holds the editor's outlet; `footer` buttons stand by Save. */
@Component({
  selector: 'templates-frame',
  imports: [KIT, SidenavSelector],
  templateUrl: './templates-frame.html',
  host: { class: 'page' },
})
export class TemplatesFrame<T extends Template> {
  readonly templates = input.required<TemplateList<T>>();
  readonly canSave = input(true);

  protected readonly state = inject(StateProvider);
  protected readonly isListOpen = signal(true);

  constructor() {
    const destroyRef = inject(DestroyRef);
    // Not before the navigation that opens this page has ended.
    afterNextRender(() => {
      const templates = this.templates();
      templates.updateNavItems({ openFirst: true });
      templates.onSaved.pipe(takeUntilDestroyed(destroyRef)).subscribe(() => templates.updateNavItems());
    });
  }

  /** On a phone, a template that was just added takes the list's place. */
  protected async showOnceAdded(adding: Promise<boolean>): Promise<void> {
    if (await adding) this.isListOpen.set(false);
  }

  protected saveTemplate(): void {
    this.templates().onSave.next();
  }
}
