// Angular's worker answers a request that fails with a made-up 504, and would sit in the way of the
// realtime stream. So it only sees the application's own files; all else goes straight to the network.
self.addEventListener('fetch', (event) => {
  const { method, mode, url } = event.request;
  const { origin, pathname } = new self.URL(url);
  const isBackendCall = method !== 'GET' || (pathname.startsWith('/api/') && mode !== 'navigate');
  if (isBackendCall || origin !== self.location.origin) event.stopImmediatePropagation();
});

self.importScripts('./ngsw-worker.js');
