/** The outside services whose kits load scripts of their own. */
const SCRIPT_HOSTS = [
  'https://*.stripe.com',
  'https://*.adyen.com',
  'https://*.googleapis.com',
  'https://*.gstatic.com',
  'https://www.googletagmanager.com',
  'https://*.firebaseio.com',
  'https://*.firebasedatabase.app',
  'https://geoip-js.com',
  'https://*.bitrix24.com',
];

const POLICY = [
  "default-src 'self' https: data: blob:",
  `script-src 'self' 'wasm-unsafe-eval' ${SCRIPT_HOSTS.join(' ')}`,
  "style-src 'self' 'unsafe-inline' https:",
  "connect-src 'self' https: wss: data: blob:",
  'frame-src https: blob:',
  // A PDF shown from memory inherits this policy, and its viewer counts as an object.
  'object-src blob:',
  "base-uri 'self'",
].join('; ');

/** Local files come without response headers, so the page has to carry its policy itself. */
export function withContentSecurityPolicy(html: string): string {
  if (!html.includes('<head>')) throw new Error('The page has no head to hold its content security policy.');
  return html.replace('<head>', `<head><meta http-equiv="Content-Security-Policy" content="${POLICY}">`);
}
