/** The address of a page that stands in a frame for an outside service, and says so. */
export function notConnectedPage(service: string): string {
  const page = `<!doctype html><html lang="en"><title>${service}</title><meta name="color-scheme" content="light dark">
    <body style="display: grid; place-items: center; height: 100vh; margin: 0 2em; font-family: sans-serif; text-align: center">
    ${service} is not connected in this build.`;
  return `data:text/html;charset=utf-8,${encodeURIComponent(page)}`;
}
