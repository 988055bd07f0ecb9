export interface DetectedDevice {
  /** In lower case: "windows", "macos", "linux", "ios", "android" ... */
  os: string;
  isPhone: boolean;
  isTablet: boolean;
}

type UserAgent = Pick<Navigator, 'userAgent' | 'maxTouchPoints'>;

/** The first that matches: Android also calls itself Linux. */
const SYSTEMS: Record<string, RegExp> = {
  windows: /windows nt/i,
  ios: /ipad|iphone|ipod|fxios/i,
  macos: /macintosh/i,
  android: /android/i,
  linux: /linux/i,
  'chrome os': /CrOS/,
};

/** An iPad calls itself a Macintosh, but no Macintosh has a touch screen. */
export function detectDevice({ userAgent, maxTouchPoints }: UserAgent = navigator): DetectedDevice {
  const name = Object.keys(SYSTEMS).find((system) => SYSTEMS[system].test(userAgent)) ?? '';
  const os = name === 'macos' && maxTouchPoints > 1 ? 'ios' : name;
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
