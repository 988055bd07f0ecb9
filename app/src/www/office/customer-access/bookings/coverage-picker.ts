/*
 * Lets the user draw an area on a map. Its points go from the map through polygonReady into the
 * model, and from there back to the map and to the confirm button, which is disabled while there
 * are none. Going back closes the dialog without a result, so the opener can tell it from a
 * confirmed area.
 */
import { Component, inject, model } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { LogProvider } from '@core/log/log-provider';
import { KIT } from '@shared/kit';
import { RouteMap } from '@www/counter/calendar/map/route-map';
import type { Position } from '@www/integrations/maps/maps';

/** A dialog that closes with the corners of a driver's area. */
@Component({
  selector: 'coverage-picker',
  imports: [KIT, RouteMap],
  template: `
    <back-toolbar
      endButtonIcon="check"
      [endButtonDisabled]="!polygonLatLngs().length"
      (onBackButtonClick)="dialog.close()"
      (onEndButtonClick)="dialog.close(polygonLatLngs())"
    >
      <span>Draw a polygon to define driver's coverage. Click on the polygon to delete.</span>
    </back-toolbar>
    <map class="page" [zoom]="11" [polygonLatLngs]="polygonLatLngs()" (onPolygonReady)="polygonReady($event)"></map>
  `,
  styles: `
    span {
      display: block;
      font-size: clamp(13px, 3.5vw, 18px);
      line-height: 1.3;
      white-space: normal;
    }
  `,
  host: { class: 'page' },
})
export class CoveragePicker {
  /**
   * The opener can set this to start from an existing area; an empty list stands for no area.
   */
  readonly polygonLatLngs = model<Position[]>([]);

  readonly #log = inject(LogProvider);
  protected readonly dialog = inject<MatDialogRef<CoveragePicker, Position[]>>(MatDialogRef);

  protected polygonReady(points: Position[]): void {
    this.#log.log(['Polygon ready...', points]);
    this.polygonLatLngs.set(points);
  }
}
