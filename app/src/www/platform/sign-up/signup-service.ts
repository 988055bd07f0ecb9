/*
 * Sends the requests of the sign-up pages to the backend. createUser, sendCode and setupNewCompany
 * share #call, which switches the token check off and reduces the outcome to a reply. confirmCode
 * goes to the HTTP service directly, because it needs the kind of the outcome to tell a lost
 * connection from a wrong code.
 */
import { inject, Injectable } from '@angular/core';
import { type BackendCall, toQuery } from '@core/http/backend-call';
import { CHECK_CONNECTION, replyOrError } from '@core/http/call-outcome';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import type { VisitorInfo } from '@core/visitor/visitor-info';
import { map, type Observable } from 'rxjs';
import type { CompanySetupReply } from './company-setup/company-setup-data';

const INCORRECT_CODE = 'Incorrect code. Please try again.';

/** With neither `error` nor `message`, it is a list of identity errors. */
interface CreateUserReply {
  error?: string;
  message?: string;
  urlId?: string;
}

/** The calls of a sign-up. Each gives null when it failed. */
@Injectable()
export class SignupService {
  readonly #http = inject(HttpServiceProvider);

  createUser(body: VisitorInfo): Observable<CreateUserReply | null> {
    return this.#call({ method: 'POST', path: 'jwt/CreateUser', body, retryOnFailure: false });
  }

  sendCode(body: VisitorInfo): Observable<unknown> {
    return this.#call({ method: 'POST', path: 'jwt/SendCode', body, retryOnFailure: false });
  }

  /** Nothing when the code is right, else what is wrong. */
  confirmCode(urlId: string, confirmationCode: string): Observable<string> {
    const path = `jwt/confirmCode?${toQuery({ urlId, confirmationCode })}`;
    return this.#http.send({ method: 'GET', path, withAuth: false, checkToken: false, retryOnFailure: false }).pipe(
      map(({ kind, reply }) => {
        if (kind === 'notReached') return CHECK_CONNECTION;
        // Being answered is not enough, the reply has to be truthy as well: an answer of false
        // gives INCORRECT_CODE, just as a refused call does.
        return kind === 'answered' && reply ? '' : INCORRECT_CODE;
      }),
    );
  }

  setupNewCompany(body: VisitorInfo): Observable<CompanySetupReply | null> {
    return this.#call({
      method: 'POST',
      path: 'jwt/setupNewCompany',
      body,
      reportFailure: false,
      waitsForAnswer: true,
    });
  }

  /**
   * `checkToken` stands after the spread, so it wins over a value given in `call`.
   */
  #call<T extends object>(call: BackendCall) {
    return this.#http.send<T>({ ...call, checkToken: false }).pipe(map(replyOrError));
  }
}
