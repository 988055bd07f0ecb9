import { Component, computed, DestroyRef, ElementRef, inject, signal, type WritableSignal } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { centreOf, metresPerPixel } from '../../maps/geometry';
import type { MapLine, MapSurface, MarkerOptions, PointerListener, Removable } from '../../maps/map-surface';
import type { DrivingRoute, Position, RouteRequest } from '../../maps/maps';
import { type Pixel, project, unproject, zoomToFit } from './projection';

export type Suburb = Position & { name: string };

/** The stops are in driving order. */
type LocalRoute = Omit<RouteRequest, 'optimized'>;

interface Line {
  isDashed: boolean;
  points: WritableSignal<readonly Position[]>;
}

const [FARTHEST, CLOSEST] = [2, 19];
const SUBURB_RADIUS_METRES = 750;
const SCALE_BAR_PIXELS = 100;
const FIT_MARGIN = 130;
/** A pointer that moves further while it is down pans, and does not click. */
const CLICK_SLACK = 4;
const KEY_STEPS: Partial<Record<string, Pixel>> = {
  ArrowLeft: { x: -60, y: 0 },
  ArrowRight: { x: 60, y: 0 },
  ArrowUp: { x: 0, y: -60 },
  ArrowDown: { x: 0, y: 60 },
};

/** A plain map of the demo's suburbs, true to scale, that asks nobody for tiles. */
@Component({
  selector: 'local-map',
  imports: [MatIcon, MatIconButton],
  templateUrl: './local-map.html',
  styleUrl: './local-map.scss',
})
export class LocalMap implements MapSurface {
  readonly suburbs = signal<Suburb[]>([]);
  readonly zoom = signal(0);

  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #center = signal<Position>({ lat: 0, lng: 0 });
  readonly #size = signal<Pixel>({ x: 0, y: 0 });
  readonly #listeners = signal<PointerListener[]>([]);
  #press?: { start: Pixel; last: Pixel };
  #hasPanned = false;

  protected readonly isDrawing = signal(false);
  protected readonly markers = signal<MarkerOptions[]>([]);
  protected readonly routes = signal<LocalRoute[]>([]);
  protected readonly polygons = signal<{ points: readonly Position[]; onClick: () => void }[]>([]);
  protected readonly lines = signal<Line[]>([]);

  readonly #metresPerPixel = computed(() => metresPerPixel(this.#center(), this.zoom()));
  protected readonly suburbRadius = computed(() => SUBURB_RADIUS_METRES / this.#metresPerPixel());
  protected readonly scaleBar = computed(() => {
    const metres = Number((SCALE_BAR_PIXELS * this.#metresPerPixel()).toPrecision(1));
    return { width: metres / this.#metresPerPixel(), text: metres < 1000 ? `${metres} m` : `${metres / 1000} km` };
  });
  /** The top left corner, on the whole world's picture. */
  protected readonly corner = computed(() => {
    const [center, size] = [project(this.#center(), this.zoom()), this.#size()];
    return { x: center.x - size.x / 2, y: center.y - size.y / 2 };
  });

  readonly #resizing = new ResizeObserver(() => this.#measure());

  constructor() {
    this.#resizing.observe(this.#host);
    inject(DestroyRef).onDestroy(() => this.#resizing.disconnect());
  }

  /** Set by whoever made the component. */
  remove: () => void = () => undefined;

  setCenter(center: Position): void {
    this.#center.set(center);
  }

  fitBounds(points: readonly Position[]): void {
    const { x, y } = this.#measure();
    this.setCenter(centreOf(points));
    this.zoom.set(Math.max(zoomToFit(points, { x: x - FIT_MARGIN, y: y - FIT_MARGIN }), FARTHEST));
  }

  setDrawing(isOn: boolean): void {
    this.isDrawing.set(isOn);
  }

  listen(listener: PointerListener): Removable {
    return add(this.#listeners, listener);
  }

  addMarker(marker: MarkerOptions): Removable {
    return add(this.markers, marker);
  }

  addRoute(route: DrivingRoute): Removable {
    return add(this.routes, route as LocalRoute);
  }

  addPolygon(points: readonly Position[], onClick: () => void): Removable {
    return add(this.polygons, { points, onClick });
  }

  /** Here a path lets the pointer through, so the map's own listeners hear what happens over it. */
  addPath(): MapLine {
    return this.#addLine(false);
  }

  addRubberBand(): MapLine {
    return this.#addLine(true);
  }

  protected at(position: Position): Pixel {
    const [{ x, y }, corner] = [project(position, this.zoom()), this.corner()];
    return { x: x - corner.x, y: y - corner.y };
  }

  protected trace(points: readonly Position[]): string {
    return points.map((point) => Object.values(this.at(point)).join(',')).join(' ');
  }

  protected zoomBy(steps: number): void {
    this.zoom.update((zoom) => Math.min(Math.max(zoom + steps, FARTHEST), CLOSEST));
  }

  protected pressed({ x, y }: PointerEvent): void {
    this.#press = { start: { x, y }, last: { x, y } };
    this.#hasPanned = false;
  }

  protected moved(event: PointerEvent): void {
    const [press, { x, y }] = [event.buttons ? this.#press : undefined, event];
    if (press && (this.#hasPanned ||= Math.hypot(x - press.start.x, y - press.start.y) > CLICK_SLACK)) {
      this.#panBy({ x: press.last.x - x, y: press.last.y - y });
      press.last = { x, y };
    }
    this.#report('move', event);
  }

  protected clicked(event: MouseEvent): void {
    if (!this.#hasPanned) this.#report('click', event);
  }

  protected polygonClicked(event: Event, onClick: () => void): void {
    event.stopPropagation();
    if (!this.#hasPanned || event instanceof KeyboardEvent) onClick();
  }

  protected doubleClicked(event: MouseEvent): void {
    if (this.isDrawing()) return this.#report('doubleClick', event);
    this.setCenter(this.#positionOf(event));
    this.zoomBy(1);
  }

  protected wheeled(event: WheelEvent): void {
    event.preventDefault();
    this.zoomBy(-event.deltaY / 200);
  }

  protected keyPressed(event: KeyboardEvent): void {
    const step = KEY_STEPS[event.key];
    if (!step) return;
    event.preventDefault();
    this.#panBy(step);
  }

  #addLine(isDashed: boolean): MapLine {
    const points = signal<readonly Position[]>([]);
    return { ...add(this.lines, { isDashed, points }), points: () => [...points()], setPoints: (to) => points.set(to) };
  }

  #panBy(step: Pixel): void {
    const { x, y } = project(this.#center(), this.zoom());
    this.setCenter(unproject({ x: x + step.x, y: y + step.y }, this.zoom()));
  }

  #report(what: keyof PointerListener, event: MouseEvent): void {
    for (const listener of this.#listeners()) listener[what](this.#positionOf(event));
  }

  #positionOf({ x, y }: MouseEvent): Position {
    const [box, corner] = [this.#host.getBoundingClientRect(), this.corner()];
    return unproject({ x: corner.x + x - box.x, y: corner.y + y - box.y }, this.zoom());
  }

  #measure(): Pixel {
    this.#size.set({ x: this.#host.clientWidth, y: this.#host.clientHeight });
    return this.#size();
  }
}

function add<T>(list: WritableSignal<T[]>, entry: T): Removable {
  list.update((entries) => [...entries, entry]);
  return { remove: () => list.update((entries) => entries.filter((other) => other !== entry)) };
}
