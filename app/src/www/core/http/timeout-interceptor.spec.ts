/*
 * Checks both sources of the limit, the request's own header and the default, to the millisecond.
 * The testing back-end answers nothing unless told to, so only the interceptor can end the
 * request.
 */
import { HttpClient, provideHttpClient, withInterceptors } from '@angular/common/http';
import { provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { TimeoutError } from 'rxjs';
import { afterEach, expect, it, vi } from 'vitest';
import { TimeoutInterceptor } from './timeout-interceptor';

afterEach(() => vi.useRealTimers());

it.each<[Record<string, string>, number]>([
  [{}, 300_000],
  [{ timeout: '2000' }, 2000],
])('fails an unanswered request with the headers %j after %i ms', (headers, limit) => {
  // Must come before the request, whose timer starts when it is subscribed to.
  vi.useFakeTimers();
  TestBed.configureTestingModule({
    providers: [provideHttpClient(withInterceptors([TimeoutInterceptor])), provideHttpClientTesting()],
  });
  const error = vi.fn();
  TestBed.inject(HttpClient).get('/slow', { headers }).subscribe({ error });

  vi.advanceTimersByTime(limit - 1);
  expect(error).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(error).toHaveBeenCalledWith(expect.any(TimeoutError));
});
