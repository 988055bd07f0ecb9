import { metresBetween, metresPerPixel } from '@www/integrations/maps/geometry';
import type { MapSurface, PointerListener } from '@www/integrations/maps/map-surface';
import type { Position } from '@www/integrations/maps/maps';

const LEAST_POINTS = 3;
const NEAR_PIXELS = 15;

function isNearFirstVertex(first: Position, at: Position, zoom: number): boolean {
  return metresBetween(first, at) < NEAR_PIXELS * metresPerPixel(at, zoom);
}

/** Lets the user click a polygon's corners. A click near the first one, or a double click, closes it. */
export function enableDrawMode(map: MapSurface, onFinished: (points: Position[]) => void): void {
  const pointer: PointerListener = {
    click(at) {
      const points = path.points();
      if (points.length >= LEAST_POINTS && isNearFirstVertex(points[0], at, map.zoom())) finish();
      else path.setPoints([...points, at]);
    },
    move(at) {
      rubberBand.setPoints([...path.points().slice(-1), at]);
    },
    doubleClick(at) {
      // The second of its two clicks has added the corner once more.
      const points = path.points();
      const last = points.at(-1);
      if (points.length > 1 && last?.lat === at.lat && last.lng === at.lng) path.setPoints(points.slice(0, -1));
      finish();
    },
  };
  const [path, rubberBand, listening] = [map.addPath(pointer), map.addRubberBand(), map.listen(pointer)];
  map.setDrawing(true);

  function finish(): void {
    const points = path.points();
    if (points.length < LEAST_POINTS) return;
    for (const part of [path, rubberBand, listening]) part.remove();
    map.setDrawing(false);
    onFinished(points);
  }
}
