import { settings } from '@www/environments/settings';
import { boundsOf } from './geometry';
import type { MapLine, MapSurface, MarkerOptions, PointerListener, Removable } from './map-surface';
import type { DrivingRoute, MapOptions, Position } from './maps';

const LIBRARIES = ['maps', 'routes', 'marker', 'geometry'];
const MARKER_WIDTH = 40;
const DASH = { icon: { path: 'M 0,-1 0,1', strokeOpacity: 1, scale: 3 }, offset: '0', repeat: '15px' };

export class GoogleMapSurface implements MapSurface {
  readonly #map: google.maps.Map;

  static async create(element: HTMLElement, options: MapOptions): Promise<MapSurface> {
    await Promise.all(LIBRARIES.map((name) => google.maps.importLibrary(name)));
    return new GoogleMapSurface(new google.maps.Map(element, { ...options, mapId: settings.maps.mapId }));
  }

  private constructor(map: google.maps.Map) {
    this.#map = map;
  }

  zoom(): number {
    return this.#map.getZoom() ?? 0;
  }

  setCenter(center: Position): void {
    this.#map.setCenter(center);
  }

  fitBounds(points: readonly Position[]): void {
    this.#map.fitBounds(boundsOf(points));
  }

  setDrawing(isOn: boolean): void {
    this.#map.setOptions({ draggableCursor: isOn ? 'crosshair' : null, disableDoubleClickZoom: isOn });
  }

  listen(listener: PointerListener): Removable {
    return listenTo(this.#map, listener);
  }

  addMarker(options: MarkerOptions): Removable {
    const content = Object.assign(new Image(MARKER_WIDTH), { src: options.image, alt: 'marker' });
    Object.assign(content.style, { userSelect: 'none', pointerEvents: 'none' });
    const { position } = options;
    const marker = new google.maps.marker.AdvancedMarkerElement({ map: this.#map, position, content, title: '' });
    marker.ariaLabel = options.label;
    marker.addListener('click', () => options.onClick());
    return { remove: () => void (marker.map = null) };
  }

  addRoute(route: DrivingRoute): Removable {
    const directions = route as google.maps.DirectionsResult;
    const renderer = new google.maps.DirectionsRenderer({ map: this.#map, directions, suppressMarkers: true });
    return { remove: () => renderer.setMap(null) };
  }

  addPolygon(points: readonly Position[], onClick: () => void): Removable {
    const outline = { strokeColor: '#FF0000', strokeOpacity: 1, strokeWeight: 2 };
    const polygon = new google.maps.Polygon({ map: this.#map, paths: [...points], geodesic: true, ...outline });
    polygon.addListener('click', onClick);
    return { remove: () => polygon.setMap(null) };
  }

  addPath(listener: PointerListener): MapLine {
    const line = new google.maps.Polyline({ map: this.#map, editable: true, geodesic: true });
    listenTo(line, listener);
    return asMapLine(line);
  }

  addRubberBand(): MapLine {
    const look = { geodesic: true, clickable: false, strokeOpacity: 0, icons: [DASH] };
    return asMapLine(new google.maps.Polyline({ map: this.#map, ...look }));
  }

  remove(): void {
    google.maps.event.clearInstanceListeners(this.#map);
  }
}

function listenTo(target: google.maps.MVCObject, listener: PointerListener): Removable {
  const events = { click: 'click', mousemove: 'move', dblclick: 'doubleClick' } as const;
  const handles = Object.entries(events).map(([event, method]) =>
    target.addListener(event, ({ latLng }: google.maps.MapMouseEvent) => latLng && listener[method](latLng.toJSON())),
  );
  return { remove: () => handles.forEach((handle) => handle.remove()) };
}

function asMapLine(line: google.maps.Polyline): MapLine {
  return {
    points: () =>
      line
        .getPath()
        .getArray()
        .map((point) => point.toJSON()),
    setPoints: (points) => line.setPath([...points]),
    remove() {
      google.maps.event.clearInstanceListeners(line);
      line.setMap(null);
    },
  };
}
