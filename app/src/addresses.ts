/**
 * Classifies addresses by their parsed form: by scheme, or by whether they lie in the program's
 * own pages folder.
 */
const WEB_SCHEMES = ['http:', 'https:'];
const CONTACT_SCHEMES = ['mailto:', 'tel:'];

const hasScheme = (address: string, schemes: string[]) => schemes.includes(URL.parse(address)?.protocol ?? '');

export const isWebAddress = (address: string) => hasScheme(address, WEB_SCHEMES);
export const isContactAddress = (address: string) => hasScheme(address, CONTACT_SCHEMES);

/** Node and the web view escape different characters, and may differ in the case of a drive letter. */
function plainPath({ pathname }: URL): string | undefined {
  try {
    return decodeURIComponent(pathname).replace(/^\/[a-z]:/, (drive) => drive.toUpperCase());
  } catch {
    return undefined;
  }
}

/**
 * `pagesUrl` must end in a slash, or a neighbour such as www-other would share the prefix.
 */
export function isOwnPage(address: string, pagesUrl: string): boolean {
  const url = URL.parse(address);
  const folder = new URL(pagesUrl);
  if (url?.protocol !== folder.protocol || url.host !== folder.host) return false;

  const [path, folderPath] = [plainPath(url), plainPath(folder)];
  // The URL parser leaves '..%2F' in place, so '..' is looked for after decoding, between slashes
  // of either kind.
  return !!path && !!folderPath && path.startsWith(folderPath) && !path.split(/[\\/]/).includes('..');
}
