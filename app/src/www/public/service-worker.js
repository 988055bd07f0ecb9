const NEVER_WAITS = /^\/(?:(?:chunk|main|styles|worker)-[\w-]{8}\.(?:css|js)|(?:media|assets\/images)\/.+)$/;

// Angular's worker answers a request that fails with a made-up 504, and would sit in the way of the
// realtime stream. So it only sees the application's own files; all else goes straight to the network.
self.addEventListener('fetch', (event) => {
  const { method, mode, url } = event.request;
  const { origin, pathname } = new self.URL(url);
  const isBackendCall = method !== 'GET' || (pathname.startsWith('/api/') && mode !== 'navigate');
  if (isBackendCall || origin !== self.location.origin) event.stopImmediatePropagation();
  else if (NEVER_WAITS.test(pathname)) answerAtOnce(event);
  else replaceFailure(event, mode === 'navigate' ? '/index.html' : event.request);
});

// On localhost, Angular's worker answers nothing until it has fetched the whole application. Most of these files are named
// after their content, so whichever copy is kept is the right one. A picture of the release before may stand for a while.
function answerAtOnce(event) {
  event.stopImmediatePropagation();
  event.respondWith(findKept(event.request).then((response) => response ?? self.fetch(event.request)));
}

// Once it could not get a new release, Angular's worker opens pages from the network alone. Without one it answers 504, and a
// service that is down for a while answers 502 or 503. The release before is still kept.
function replaceFailure(event, file) {
  const respondWith = event.respondWith.bind(event);
  event.respondWith = (answer) =>
    respondWith(answer.then(async (response) => (response.status >= 500 && (await findKept(file))) || response));
}

function findKept(request) {
  return self.caches.match(request, { ignoreVary: true }).catch(() => undefined);
}

self.importScripts('./ngsw-worker.js');
