const NAMED_AFTER_CONTENT = /\/(?:(?:chunk|main|styles|worker)-[\w-]{8}\.(?:css|js)|media\/.+)$/;

// Angular's worker answers a request that fails with a made-up 504, and would sit in the way of the
// realtime stream. So it only sees the application's own files; all else goes straight to the network.
self.addEventListener('fetch', (event) => {
  const { method, mode, url } = event.request;
  const { origin, pathname } = new self.URL(url);
  const isBackendCall = method !== 'GET' || (pathname.startsWith('/api/') && mode !== 'navigate');
  if (isBackendCall || origin !== self.location.origin) event.stopImmediatePropagation();
  else if (NAMED_AFTER_CONTENT.test(pathname)) answerAtOnce(event);
});

// On localhost, Angular's worker answers nothing until it has fetched the whole application. These files are named after
// their content, so whichever copy is kept is the right one, and one that is not kept yet need not wait.
function answerAtOnce(event) {
  event.stopImmediatePropagation();
  const kept = self.caches.match(event.request, { ignoreVary: true }).catch(() => undefined);
  event.respondWith(kept.then((response) => response ?? self.fetch(event.request)));
}

self.importScripts('./ngsw-worker.js');
