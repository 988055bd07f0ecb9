import { Component, input } from '@angular/core';
import type { MenuLink } from '@core/state/state-records';
import { KIT } from '../kit';

/** The front page of an area: a list of its pages. The content shows when there are none. */
@Component({
  selector: 'link-menu',
  imports: [KIT],
  templateUrl: './link-menu.html',
  host: { class: 'page' },
})
export class LinkMenu {
  readonly heading = input.required<string>();
  readonly links = input.required<readonly MenuLink[]>();
  /** By `Url`: what an entry does in place of opening its page. */
  readonly actions = input<Partial<Record<string, () => void>>>({});
}
