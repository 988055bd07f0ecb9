export interface NativeRequest {
  url: string;
  headers: Record<string, string>;
  /** The body as data, not as JSON text. */
  data?: unknown;
}

export interface NativeResponse {
  status: number;
  data: unknown;
}

interface CachedFile {
  path: string;
  directory: 'CACHE';
}

export interface NativePlugins {
  Filesystem: {
    /** Without an encoding, the data is Base64. */
    writeFile(file: CachedFile & { data: string; encoding?: 'utf8'; recursive: boolean }): Promise<unknown>;
    getUri(file: CachedFile): Promise<{ uri: string }>;
  };
  Share: { share(sheet: { title: string; dialogTitle: string; files: string[]; url?: string }): Promise<unknown> };
  CapacitorHttp: Record<'get' | 'post' | 'put' | 'delete', (request: NativeRequest) => Promise<NativeResponse>>;
}

/** The globals that the mobile host and its plug-ins put into the page. */
interface MobileHost {
  cordova?: {
    InAppBrowser?: { open: typeof window.open };
    exec?(
      onSuccess: (result: unknown) => void,
      onFailure: (failure: unknown) => void,
      plugin: string,
      action: string,
      args: unknown[],
    ): void;
  };
  Capacitor?: { Plugins: Partial<NativePlugins> };
  device?: { platform?: string };
  AndroidFullScreen?: {
    showUnderStatusBar(): void;
    showUnderSystemUI(): void;
    immersiveMode(): void;
  };
}

export const mobileHost = globalThis as MobileHost;

/** The plug-ins exist only once the host says so. */
export function whenDeviceReady(): Promise<unknown> {
  return new Promise((resolve) => document.addEventListener('deviceready', resolve, { once: true }));
}

/** On Android the application takes the whole screen, and new windows open in the in-app browser. */
export function takeWholeScreen(): void {
  const { AndroidFullScreen: screen, cordova, device } = mobileHost;
  if (!screen || device?.platform === 'iOS') return;
  screen.showUnderStatusBar();
  screen.showUnderSystemUI();
  screen.immersiveMode();
  if (cordova?.InAppBrowser) window.open = cordova.InAppBrowser.open;
}
