import {
  HttpContextToken,
  HttpErrorResponse,
  type HttpEvent,
  HttpEventType,
  type HttpInterceptorFn,
  HttpResponse,
} from '@angular/common/http';
import { Observable } from 'rxjs';
import { ReplyReader } from './reply-reader';
import type { WorkerMessage, WorkerRequest } from './reply-worker';

/** The reply may be thousands of rows long. */
export const IS_LONG = new HttpContextToken(() => false);

/**
 * Has long replies fetched by a worker, which tells the page where their rows end, so that it parses some at a time. In one
 * go, tens of megabytes would freeze it.
 */
export const longReplies: HttpInterceptorFn = (request, next) => {
  if (!request.context.get(IS_LONG)) return next(request);
  const { method, urlWithParams: url, headers } = request;

  return new Observable<HttpEvent<unknown>>((observer) => {
    const worker = new Worker(new URL('./reply-worker', import.meta.url), { type: 'module' });
    const reply = new ReplyReader();
    let loaded = 0;
    const fail = (cause: object) => observer.error(new HttpErrorResponse({ ...cause, url }));
    const finish = (status: number, statusText: string) => {
      if (status < 200 || status > 299) return fail({ status, statusText });
      observer.next(new HttpResponse({ body: reply.end(), status, statusText, url }));
      observer.complete();
    };
    worker.onmessage = ({ data }: MessageEvent<WorkerMessage>) => {
      try {
        if (data.kind === 'chunk') {
          reply.read(data.chunk, data.marks);
          observer.next({ type: HttpEventType.DownloadProgress, loaded: (loaded += data.chunk.length) });
        } else if (data.kind === 'failed') fail({ error: data.error });
        else finish(data.status, data.statusText);
      } catch (error) {
        fail({ error });
      }
    };
    // Some hosts let no worker load from their files.
    worker.onerror = () => observer.add(next(request).subscribe(observer));

    worker.postMessage({
      url: new URL(url, document.baseURI).href,
      init: {
        method,
        headers: Object.fromEntries(headers.keys().map((name) => [name, headers.get(name) ?? ''])),
        body: request.serializeBody() as BodyInit | null,
      },
    } satisfies WorkerRequest);
    return () => worker.terminate();
  });
};
