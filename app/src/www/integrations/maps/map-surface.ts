import type { DrivingRoute, Position } from './maps';

/** Something on a map, or listening to it. */
export interface Removable {
  remove(): void;
}

/** A double click is also reported as the clicks that it is made of. */
export interface PointerListener {
  click(at: Position): void;
  move(at: Position): void;
  doubleClick(at: Position): void;
}

export interface MapLine extends Removable {
  points(): Position[];
  setPoints(points: readonly Position[]): void;
}

export interface MarkerOptions {
  position: Position;
  /** The address of a picture whose foot stands on the position. */
  image: string;
  /** The marker's accessible name. */
  label: string;
  onClick(): void;
}

/** One map in an element of the page. */
export interface MapSurface extends Removable {
  zoom(): number;
  setCenter(center: Position): void;
  fitBounds(points: readonly Position[]): void;
  /** While it is on, the cursor is a crosshair and a double click does not zoom. */
  setDrawing(isOn: boolean): void;
  listen(listener: PointerListener): Removable;
  addMarker(marker: MarkerOptions): Removable;
  /** Draws the line only: the stops get markers of their own. */
  addRoute(route: DrivingRoute): Removable;
  addPolygon(points: readonly Position[], onClick: () => void): Removable;
  /** A line that is being drawn. What the pointer does over it goes to the listener. */
  addPath(listener: PointerListener): MapLine;
  /** A dashed line that lets the pointer through. */
  addRubberBand(): MapLine;
}
