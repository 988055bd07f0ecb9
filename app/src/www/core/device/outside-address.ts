const OUTSIDE_SCHEMES = ['http:', 'https:', 'mailto:', 'tel:'];

/** The operating system would hand any other scheme to whatever program claims it. */
export function mayOpenOutside(address: string): boolean {
  return OUTSIDE_SCHEMES.includes(parseAddress(address)?.protocol ?? '');
}

export function parseAddress(address: string, base?: string): URL | undefined {
  try {
    return new URL(address, base);
  } catch {
    return undefined;
  }
}

/** A link into the application's own files means nothing outside it, so it moves to the web host. */
export function moveToHost(link: URL, host: string): string {
  return host + withoutDrive(link.pathname) + link.search + link.hash;
}

/** On Windows the path of a file address begins with its drive. */
export function withoutDrive(path: string): string {
  return path.replace(/^\/[a-z]:/i, '');
}
