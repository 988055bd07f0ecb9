import { newGuid } from '@core/utilities/guid';
import { Entity } from '../entity';

/** A public page of content. */
export class Page extends Entity {
  override Controller = 'Pages';
  declare PageId: string;
  Title = '';
  Permalink = newGuid();
  Domain: string = this.services.stateProvider.domain;
  Copy = 'Page copy...';

  protected override rebuild(source: object): void {
    this.copyFrom(source);
    // The back-end finds a page by its key; the number in the path is always 1.
    if (this.PageId) this.Id = 1;
  }
}
