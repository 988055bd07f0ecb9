/** Adds an outside script to the page without holding anything up. Rejects when it cannot be had. */
export function loadScript(address: string, { before }: { before?: Element | null } = {}): Promise<void> {
  return new Promise((resolve, reject) => {
    const script = Object.assign(document.createElement('script'), { src: address, async: true, defer: true });
    script.onload = () => resolve();
    script.onerror = () => {
      script.remove();
      // Without the query, which may hold a key.
      reject(new Error(`Could not load ${address.replace(/\?.*/, '')}`));
    };
    if (before) before.before(script);
    else document.head.append(script);
  });
}
