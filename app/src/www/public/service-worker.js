const NEVER_WAITS = /^\/(?:(?:chunk|main|styles|worker)-[\w-]{8}\.(?:css|js)|(?:media|assets\/images)\/.+)$/;
// Nobody waits longer for a page that is kept.
const PATIENCE_MS = 4000;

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

// Once it could not get a new release, Angular's worker opens pages from the network alone. Without one it answers 504, a service
// that is down or busy answers an error of its own, and a dead line nothing at all. The release before is still kept.
function replaceFailure(event, file) {
  const respondWith = event.respondWith.bind(event);
  event.respondWith = (answer) => {
    // Angular's worker goes on with the event, whoever answers it: soon after a first visit, it keeps the application first.
    event.waitUntil(answer);
    const page = findKept('/index.html');
    respondWith(page.then((kept) => (kept ? answerInTime(answer, file) : self.fetch(event.request))));
  };
}

async function answerInTime(answer, file) {
  const silence = new Promise((resolve) => setTimeout(resolve, PATIENCE_MS));
  const response = await Promise.race([answer, silence]);
  return response?.status < 400 ? response : ((await findKept(file)) ?? answer);
}

function findKept(request) {
  return self.caches.match(request, { ignoreVary: true }).catch(() => undefined);
}

self.importScripts('./ngsw-worker.js');
