/** The globals that the mobile host and its plug-ins put into the page. */
interface MobileHost {
  cordova?: { InAppBrowser?: { open: typeof window.open } };
  device?: { platform?: string };
  AndroidFullScreen?: {
    showUnderStatusBar(): void;
    showUnderSystemUI(): void;
    immersiveMode(): void;
  };
}

export const mobileHost = globalThis as MobileHost;
