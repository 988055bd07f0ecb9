/*
 * Runs the JSON pipe inside an injection context with a recording log, and pins what a template
 * receives for readable, empty and broken text.
 */
import { TestBed } from '@angular/core/testing';
import { LogProvider } from '@core/log/log-provider';
import { describe, expect, it, vi } from 'vitest';
import { JsonParsePipe } from './json-parse-pipe';

describe('jsonparse', () => {
  it('reads single-quoted text, and reports what it cannot read instead of breaking the screen', () => {
    const handleError = vi.fn();
    TestBed.configureTestingModule({ providers: [{ provide: LogProvider, useValue: { handleError } }] });
    const pipe = TestBed.runInInjectionContext(() => new JsonParsePipe());
    expect([pipe.transform("{'State':'NSW'}", 'State'), pipe.transform(''), pipe.transform('', 'State')]).toEqual([
      'NSW',
      null,
      undefined,
    ]);
    // The count that follows covers all four calls, so the two empty texts above must not be
    // reported as errors either.
    expect(pipe.transform('{broken')).toBeNull();
    expect(handleError).toHaveBeenCalledOnce();
  });
});
