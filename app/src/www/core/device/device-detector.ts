export interface DetectedDevice {
  /** In lower case: "windows", "macos", "linux", "ios", "android" ... */
  os: string;
  isPhone: boolean;
  isTablet: boolean;
}

/** The first that matches: Android also calls itself Linux, and Firefox on an iPad a Macintosh. */
const SYSTEMS: Record<string, RegExp> = {
  windows: /windows nt/i,
  ios: /ipad|iphone|ipod|fxios/i,
  macos: /macintosh/i,
  android: /android/i,
  linux: /linux/i,
  'chrome os': /CrOS/,
};

export function detectDevice(userAgent = navigator.userAgent): DetectedDevice {
  const os = Object.keys(SYSTEMS).find((name) => SYSTEMS[name].test(userAgent)) ?? '';
  const isHandheld = os === 'ios' || os === 'android';
  const isPhone = isHandheld && /iphone|ipod|android.* mobile/i.test(userAgent);
  return { os, isPhone, isTablet: isHandheld && !isPhone };
}

export function nameOfDevice({ os, isPhone, isTablet }: DetectedDevice): string {
  if (isPhone || isTablet) {
    if (os === 'ios') return isTablet ? 'iPad' : 'iPhone';
    if (os === 'android') return isTablet ? 'Tablet' : 'Mobile phone';
  }
  return os.includes('mac') ? 'Mac' : 'PC';
}
