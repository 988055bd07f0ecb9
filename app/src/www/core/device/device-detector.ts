import Bowser from 'bowser';

export interface DetectedDevice {
  /** In lower case: "windows", "macos", "linux", "ios", "android" ... */
  os: string;
  isPhone: boolean;
  isTablet: boolean;
}

export function detectDevice(userAgent = navigator.userAgent): DetectedDevice {
  const browser = Bowser.getParser(userAgent);
  const type = browser.getPlatformType();
  return { os: browser.getOSName(true), isPhone: type === 'mobile', isTablet: type === 'tablet' };
}

export function nameOfDevice({ os, isPhone, isTablet }: DetectedDevice): string {
  if (isPhone || isTablet) {
    if (os === 'ios') return isTablet ? 'iPad' : 'iPhone';
    if (os === 'android') return isTablet ? 'Tablet' : 'Mobile phone';
  }
  return os.includes('mac') ? 'Mac' : 'PC';
}
