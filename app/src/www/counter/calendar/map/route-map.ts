/*
 * Builds a map once the component has rendered, then does one of four things: shows a route, marks
 * stops, lets an area be drawn, or shows a given area. Routes and their stops pass through the
 * shared state, where MapProvider keeps them, so a later map can show them without a new
 * calculation. Markers open a dialog on their transaction and are replaced when its outcome
 * changes their image. Drawing and deleting lead into each other: a finished area can be clicked
 * away, after which drawing starts again. Since much of the work is asynchronous, the component
 * may be destroyed in between, and the steps after a wait check for that.
 */
import {
  afterNextRender,
  Component,
  DestroyRef,
  type ElementRef,
  inject,
  input,
  model,
  output,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { resultOf } from '@core/dialogs/dialog-result';
import { loadOnce } from '@core/dialogs/load-once';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import type { RoutePoint } from '@core/state/kept-route';
import { StateProvider } from '@core/state/state-provider';
import { GoogleMapService } from '@shared/address/google-map-service';
import { centreOf } from '@www/integrations/maps/geometry';
import type { MapSurface, Removable } from '@www/integrations/maps/map-surface';
import { Maps, type Position } from '@www/integrations/maps/maps';
import { firstValueFrom } from 'rxjs';
import { MapProvider } from '../route/map-provider';
import { positionOf } from '../route/stops';
import { markerLook } from './marker-look';
import { enableDrawMode } from './polygon-drawing';

const loadView = loadOnce(() => import('../trip/pickup-delivery-view'));

const DELETE_OFFER_MS = 4000;

/** A map of stops, of a route through them, or to draw an area on. It reads its inputs once, and fills its host. */
@Component({
  selector: 'map',
  template: '<div #canvas id="map"></div>',
  styles: `
    :host {
      position: relative;
      display: block;
      block-size: 100%;
    }
    #map {
      position: absolute;
      inset: 0;
    }
  `,
})
export class RouteMap {
  readonly zoom = input(10);
  readonly waypts = input<readonly RoutePoint[]>([]);
  /** Shows the kept route, or else pays for one through the stops. Without it the stops are only marked. */
  readonly showsRoute = input(false);
  /**
   * Matters only when a route has to be calculated; a kept route is shown as it is.
   */
  readonly optimized = input(false);
  /** An area to show. Given at all, even empty, it allows drawing one. */
  readonly polygonLatLngs = model<readonly Position[]>();
  /** The corners that were drawn; none after a deletion. */
  readonly onPolygonReady = output<Position[]>();

  readonly #addresses = inject(GoogleMapService);
  readonly #destroyRef = inject(DestroyRef);
  readonly #dialogs = inject(DialogProvider);
  readonly #log = inject(LogProvider);
  readonly #mapProvider = inject(MapProvider);
  readonly #maps = inject(Maps);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  private readonly canvas = viewChild.required<ElementRef<HTMLElement>>('canvas');

  constructor() {
    // The canvas element has to exist before a map can be put into it. Nobody awaits this promise,
    // so its failures are sent to the log here.
    afterNextRender(() => void this.#initMap().catch((error: unknown) => this.#log.handleError(error)));
  }

  async #initMap(): Promise<void> {
    const [polygon, zoom, element] = [this.polygonLatLngs(), this.zoom(), this.canvas().nativeElement];
    await this.#maps.whenReady();
    // The first known position wins: the device's, the visitor's, then the area's first corner. It
    // is just the opening view, as stops or a given area move the map afterwards.
    const known = (await this.#maps.devicePosition()) ?? positionOf(this.#state.currentVisitorInfo) ?? polygon?.at(0);
    const map = await this.#maps.createMap(element, { zoom, center: known ?? { lat: 0, lng: 0 } });
    // If the component went away during the waits, its destroy callbacks have already run, so the
    // map has to be removed by hand.
    if (this.#destroyRef.destroyed) return map.remove();
    this.#destroyRef.onDestroy(() => map.remove());

    // The order decides: a route goes before everything else. Without one, an undefined area means
    // stops, an empty array means drawing, and a filled one is shown.
    if (this.showsRoute()) return this.#calculateAndDisplayRoute(map);
    if (!polygon) return this.#markStops(map, this.waypts());
    if (!polygon.length) return this.#draw(map);
    map.setCenter(centreOf(polygon));
    this.#showPolygon(map, polygon);
  }

  async #calculateAndDisplayRoute(map: MapSurface): Promise<void> {
    // A successful calculation takes a credit, so a kept route is used first.
    if (!this.#state.googleMapLastRoute) await this.#mapProvider.calculate(this.waypts(), this.optimized());
    // Read after the wait, since calculate leaves its result in the state. The stops come from
    // there too, because a continued route is opened with an empty waypts input.
    const { googleMapLastRoute: route, waypts } = this.#state;
    if (this.#destroyRef.destroyed) return;
    // Without a route the stops are still marked, so the user does not face an empty map.
    if (!route) return this.#markStops(map, this.waypts());

    const { origin, destination } = this.#mapProvider;
    // The two ends can be separate objects with equal values, hence the comparison as text. A
    // round trip gets one house instead of two on top of each other.
    const ends = JSON.stringify(origin) === JSON.stringify(destination) ? [origin] : [origin, destination];
    const homes = ends.flatMap((position) => (position ? this.#lookedUp(position) : []));
    this.#markStops(map, [...homes, ...waypts.map(({ location }) => location)]);
    map.addRoute(route);
  }

  /**
   * Returns the point at once and fills in its address when the lookup answers. The marker holds
   * this same object, so a later click finds the address; copying the point would lose it.
   */
  #lookedUp(position: Position): RoutePoint {
    const point: RoutePoint = { ...position };
    const found = this.#addresses.getAddressByLatLong(position).pipe(takeUntilDestroyed(this.#destroyRef));
    found.subscribe((address) => (point.address = address));
    return point;
  }

  #markStops(map: MapSurface, points: readonly RoutePoint[]): void {
    for (const point of points) this.#createMarker(map, point);
    if (points.length) map.fitBounds(points);
  }

  /**
   * Compares the image before and after the dialog, which may have changed the transaction in
   * place. A delivery that goes from deliverytruck to deliverytruckchecked, for example, gets a
   * new marker, and that one compares against its own look next time.
   */
  #createMarker(map: MapSurface, point: RoutePoint): void {
    const look = markerLook(point);
    const open = async () => {
      await this.#viewPickupDeliveryDetail(point);
      if (markerLook(point).image === look.image) return;
      marker.remove();
      this.#createMarker(map, point);
    };
    const marker = map.addMarker({ ...look, position: { lat: point.lat, lng: point.lng }, onClick: () => void open() });
  }

  async #viewPickupDeliveryDetail({ transaction, side: eventType, address }: RoutePoint): Promise<void> {
    const code = await loadView();
    if (!code) return;
    const dialog = this.#dialogs.openFullScreenNarrowVarHeight(code.PickupDeliveryView);
    await firstValueFrom(resultOf(dialog, { transaction, eventType, address }));
  }

  #draw(map: MapSurface): void {
    enableDrawMode(map, (points) => {
      this.#showPolygon(map, points);
      this.#report(points);
    });
  }

  #showPolygon(map: MapSurface, points: readonly Position[]): void {
    // The callback refers to the constant being assigned, which works because it runs on a later
    // click.
    const polygon: Removable = map.addPolygon(points, () => this.#shapeClicked(map, polygon));
  }

  #shapeClicked(map: MapSurface, polygon: Removable): void {
    const offer = this.#toasts.toast('Would you like to delete this coverage?', 'Yes, delete', DELETE_OFFER_MS);
    offer
      .onAction()
      .pipe(takeUntilDestroyed(this.#destroyRef))
      .subscribe(() => {
        polygon.remove();
        this.#report([]);
        this.#draw(map);
      });
  }

  #report(points: Position[]): void {
    // Updates a two-way binding as well as the output's listeners. The map does not read the model
    // again, so setting it redraws nothing.
    this.polygonLatLngs.set(points);
    this.onPolygonReady.emit(points);
  }
}
