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
}
