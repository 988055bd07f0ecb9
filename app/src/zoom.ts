import type { ShellHost, HostWindow } from './host/shell-host';

// The web view's scale: 0 is 100 %, -2 about 67 % and 3 about 240 %.
const STEP = 0.5;
const LOWEST = -2;
const HIGHEST = 3;

const zoomIn = (level: number) => level + STEP;
const zoomOut = (level: number) => level - STEP;
const ZOOM_KEYS: Partial<Record<string, (level: number) => number>> = {
  '+': zoomIn,
  '=': zoomIn,
  '-': zoomOut,
  _: zoomOut,
  '0': () => 0,
};

/** The window has no menu, which is where these keys would otherwise come from. */
export function handleZoomKeys(window: HostWindow, host: ShellHost): void {
  window.onKey(({ key, control, command }) => {
    const zoom = ZOOM_KEYS[key];
    if (!zoom || !(host.platform === 'darwin' ? command : control)) return false;
    window.setZoomLevel(Math.min(Math.max(zoom(window.getZoomLevel()), LOWEST), HIGHEST));
    return true;
  });
  window.onZoomChanged((direction) => host.log('The zoom changed.', direction));
}
