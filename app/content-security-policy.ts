import settings from './settings.json' with { type: 'json' };

/**
 * The outside services whose kits load scripts of their own. Name no host on which anyone can publish, as on most of
 * googleapis.com and firebaseio.com. The chat and the own pay service are frames, and need none.
 */
const SCRIPT_HOSTS = [
  'https://js.stripe.com',
  'https://*.js.stripe.com',
  'https://maps.googleapis.com',
  'https://maps.gstatic.com',
  'https://www.googletagmanager.com/gtag/',
  'https://geoip-js.com',
  'https://www.youtube.com/iframe_api',
  'https://www.youtube.com/s/player/',
  // That one script, if there is one. A policy cannot name a query.
  ...settings.conversionTracker.scriptUrl.split('?', 1).filter(Boolean),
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
