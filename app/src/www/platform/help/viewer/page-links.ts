import { withoutDrive } from '@core/device/outside-address';

/** An installed app is not served from the brand's host, where a page's own pictures are. */
export function withPicturesFrom(host: string, copy: string): string {
  return copy.replace(/(\bsrc\s*=\s*["']?)(?:\.{0,2}\/)*api\//gi, (_, start: string) => `${start}${host}/api/`);
}

export function opensNewWindow({ target }: HTMLAnchorElement): boolean {
  return target === '_blank' || target === 'blank';
}

/** The path within the interface that a link leads to; nothing when it leads elsewhere, or only to an anchor. */
export function ownPathOf(link: URL, href: string, own: Pick<URL, 'protocol' | 'host'>): string | undefined {
  const isOwn = link.protocol === own.protocol && link.host === own.host && !href.startsWith('#');
  return isOwn ? decoded(withoutDrive(link.pathname)) : undefined;
}

/** The element that an anchor such as "#prices" names. */
export function elementNamed(anchor: string): HTMLElement | null {
  return anchor ? document.getElementById(decoded(anchor.replace(/^#/, ''))) : null;
}

function decoded(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
