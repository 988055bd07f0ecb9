import { HttpClient, HttpContext, HttpHeaders, HttpRequest } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { catchError, defer, firstValueFrom, map, type Observable, of, retry, switchMap, tap, timer } from 'rxjs';
import { environment } from '../../environments/environment';
import { ToastProvider } from '../dialogs/toast-provider';
import { LogProvider } from '../log/log-provider';
import { StateProvider } from '../state/state-provider';
import { Utilities } from '../utilities/utilities';
import { type BackendCall, ContentType, isAccountPath, updateMultiCall, withQuery } from './backend-call';
import {
  type CallOutcome,
  CHECK_CONNECTION,
  isOverloaded,
  LoggedOutError,
  outcomeOfFailure,
  outcomeOfReply,
  statusOf,
  TokenNotRenewedError,
} from './call-outcome';
import { ConnectionStatusProvider } from './connection-status-provider';
import { IS_LONG } from './long-replies/long-replies';
import { SessionTokens, type TokenPair } from './session-tokens';
import { LineLostError, onSilentLine } from './silent-line';

const MAX_RESENDS = 10;
const MOST_TIMES_OVERLOADED = 4;
const RESEND_DELAY_MS = 500;
const MAX_REFRESH_ROUNDS = 5;
const UNAUTHORIZED = 401;
const NOT_FOUND = 404;

/**
 * The one way to the back-end. Every operation is a cold stream of one value: the reply, or null when the call failed.
 * `send` also tells how the call ended.
 */
@Injectable({ providedIn: 'root' })
export class HttpServiceProvider {
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #http = inject(HttpClient);
  readonly #tokens = inject(SessionTokens);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  readonly serverUrl = Utilities.getServerUrl().replace(/\/api\/?$/, '/');

  send<T = unknown>(call: BackendCall): Observable<CallOutcome<T>> {
    return defer(() => {
      if (call.logRequest ?? true) this.#logRequest(call);
      return this.#callViaProxyOrDirect<T>(call).pipe(retry({ delay: this.#resendPolicy(call) }));
    }).pipe(
      map((reply) => outcomeOfReply(reply, call.method)),
      catchError((error: unknown) => {
        if (call.method === 'GET') this.#log.handleError(error);
        return of(outcomeOfFailure(error));
      }),
    );
  }

  get<T = unknown>(path: string, query = ''): Observable<T | null> {
    return this.#reply({ method: 'GET', path: withQuery(path, query) });
  }

  /** As `get`, for a reply that may be thousands of rows long. */
  getLongList<T = unknown>(path: string, query = ''): Observable<T | null> {
    return this.#reply({ method: 'GET', path: withQuery(path, query), isLong: true });
  }

  post<T = unknown>(path: string, query = ''): Observable<T | null> {
    return this.#reply({ method: 'POST', path: withQuery(path, query) });
  }

  postObject<T = unknown>(path: string, body: unknown): Observable<T | null> {
    return this.#reply({ method: 'POST', path, body });
  }

  putObject<T = unknown>(path: string, body: object, suffix = ''): Observable<T | null> {
    const target = 'Id' in body && body.Id ? `${path}/${body.Id as number}${suffix}` : path;
    return this.#reply({ method: 'PUT', path: target, body });
  }

  delete<T = unknown>(path: string, id: string | number): Observable<T | null> {
    return this.deleteRequest(`${path}/${id}`);
  }

  deleteRequest<T = unknown>(path: string): Observable<T | null> {
    return this.#reply({ method: 'DELETE', path });
  }

  postFormData<T = unknown>(path: string, form: FormData): Observable<T | null> {
    return this.#reply({ method: 'POST', path, body: Object.fromEntries(form), logRequest: false });
  }

  merge<T = unknown>(controller: string, destinationId: string, ids: readonly string[]): Observable<T | null> {
    const path = `${controller}/Merge/?mergeDestinationId=${destinationId}`;
    return this.#reply({ method: 'POST', path, body: ids, logRequest: false });
  }

  updateMulti<T = unknown>(controller: string, revision: number, rows: readonly object[]): Observable<T | null> {
    return this.#reply({ ...updateMultiCall(controller, revision, rows), waitsForAnswer: true });
  }

  importContacts<T = unknown>(rows: readonly object[], retryOnFailure = false): Observable<T | null> {
    const path = 'Contacts/Import?revision=0';
    return this.#reply({
      method: 'POST',
      path,
      body: rows,
      retryOnFailure,
      reportFailure: false,
      waitsForAnswer: true,
    });
  }

  /** A plain fetch of a page; unlike the other operations it fails when the request does. */
  getHtml(url: string): Observable<string> {
    return this.#http.get(url, { responseType: 'text' });
  }

  /** Only a refusal ends the session: with the back-end out of reach, nobody could log in again. */
  refreshToken(): Observable<void> {
    const exchange = (body: TokenPair) => {
      const call: BackendCall = { method: 'POST', path: 'JWT/refresh', body, checkToken: false };
      this.#logRequest(call);
      return firstValueFrom(this.#callViaProxyOrDirect<TokenPair>(call)).catch((error: unknown) => {
        // A 404 comes from what stands before a service that is being replaced.
        if (outcomeOfFailure(error).kind === 'notReached' || statusOf(error) === NOT_FOUND) throw TokenNotRenewedError;
        return null;
      });
    };
    return defer(() => this.#tokens.refresh(exchange));
  }

  /** An alert would take a kiosk out of full screen, and the keys from whoever has gone on to another page meanwhile. */
  tellFailure(text: string, askedOn = location.href): void {
    if (this.#state.isWithStaff && location.href === askedOn) alert(text);
    else this.#toasts.toastError(text);
  }

  #reply<T>(call: BackendCall): Observable<T | null> {
    return this.send<T>(call).pipe(map((outcome) => outcome.reply));
  }

  /** Each subscription reads the token anew, so a resend carries the refreshed one. */
  #callViaProxyOrDirect<T>(call: BackendCall): Observable<T | null> {
    const { method, path, viaProxy = true, isLong, waitsForAnswer } = call;
    const envelope = { url: `/${path.replace(/^\/+/, '')}`, method, body: call.body ?? null };
    // Written once: a resend must be the same request, even when the caller's object has changed meanwhile.
    const body = Utilities.stringify(viaProxy ? envelope : call.body) || null;
    const [verb, url] = viaProxy ? ['POST', `${this.serverUrl}proxy/route`] : [method, path];
    return defer(() => this.#getOptions(call)).pipe(
      switchMap((options) => {
        const start = performance.now();
        const request = this.#http.request<T>(new HttpRequest(verb, url, body, options));
        return onSilentLine(this.#connection, call, request).pipe(
          tap(() => {
            if (!viaProxy) return;
            if (!isLong && !waitsForAnswer) this.#connection.lastAnswerMs = performance.now() - start;
            this.#connection.answers.next();
          }),
        );
      }),
    );
  }

  async #getOptions(call: BackendCall) {
    const { withAuth = true, responseType, isLong = false } = call;
    const token = await this.#tokens.current(call);
    const headers = new HttpHeaders({
      'Content-Type': ContentType.ApplicationJson,
      domain: Utilities.getDomain(),
      ...(withAuth && { Authorization: `Bearer ${token}` }),
    });
    // Where nobody asks after the line, the pieces of a reply tell that it is only slow.
    const reportDownloadProgress = !this.#connection.doubts.observed;
    return { headers, responseType, reportDownloadProgress, context: new HttpContext().set(IS_LONG, isLong) };
  }

  /** For each failure of one call: a stream that says when to send again, or the failure thrown to end the call. */
  #resendPolicy(call: BackendCall) {
    const { retryOnFailure = true, retryWithoutConnection = true, reportFailure = true, untilOffline } = call;
    // A caller with another way to go on, or with a word of its own, has switched one of them off.
    const mustTell = retryOnFailure && reportFailure && !untilOffline;
    const askedOn = location.href;
    let refreshRounds = 0;
    return (error: unknown, failures: number): Observable<unknown> => {
      const status = statusOf(error);
      if (error === LineLostError) {
        if (mustTell) this.#toasts.toastError(CHECK_CONNECTION);
        throw error;
      }
      if (status === LoggedOutError.status) throw error;
      if (status === UNAUTHORIZED) {
        if (++refreshRounds > MAX_REFRESH_ROUNDS) throw error;
        return this.refreshToken();
      }
      // A refusal raises them too: it may come from what stands before a service that is gone.
      this.#connection.doubts.next();
      if (status === 0 && (environment.isMobileApp || !retryWithoutConnection)) throw error;
      // What can be done later does not wait for a service that answers all else.
      if (untilOffline && isOverloaded(error) && failures > MOST_TIMES_OVERLOADED) this.#connection.IsOnline = false;
      if (!retryOnFailure || (untilOffline && !this.#connection.IsOnline)) throw error;
      if (failures <= MAX_RESENDS) return timer(RESEND_DELAY_MS);
      if (reportFailure)
        this.tellFailure('Oops! Error while processing your request. We tried 10 times but no success.', askedOn);
      throw error;
    };
  }

  #logRequest({ method, path, body }: BackendCall): void {
    const isSecret = isAccountPath(path);
    const target = isSecret ? path.split('?')[0] : path;
    if (body === undefined) {
      this.#log.log(`${method} to: ${target}`);
      return;
    }
    const isPut = method === 'PUT';
    if (!isSecret) {
      this.#log.log(isPut ? 'Object to put:' : 'Object to post:', true);
      this.#log.log(body, isPut);
    }
    this.#log.log((isPut ? 'Put to endpoint: ' : 'Post to endpoint: ') + target);
  }
}
