/*
 * Checks the platform and browser that platformOfBrowser reads from shortened user agents.
 */
import { expect, it } from 'vitest';
import { platformOfBrowser } from './sender-platform';

// Several rows carry more than one mark: the Edge text also names Chrome and Safari, and the
// Android text names Linux. The last row has no known mark and expects undefined twice.
it.each([
  ['(Windows NT 10.0) AppleWebKit/537.36 Chrome/140.0 Safari/537.36', 'Web', 'Chrome'],
  ['(Windows NT 10.0) AppleWebKit/537.36 Chrome/140.0 Safari/537.36 Edg/140.0', 'Web', 'Edge'],
  ['(Linux; Android 15) AppleWebKit/537.36 Chrome/140.0 Mobile Safari/537.36', 'Android', 'Chrome'],
  ['(iPhone; CPU iPhone OS 18_0) AppleWebKit/605.1.15 Version/18.0 Safari/604.1', 'iOS', 'Safari'],
  ['(X11; Linux x86_64; rv:140.0) Gecko/20100101 Firefox/140.0', 'Web', 'Firefox'],
  ['a robot', undefined, undefined],
])('reads %s as %s, %s', (userAgent, Platform, Browser) => {
  expect(platformOfBrowser(userAgent)).toEqual({ Platform, Browser });
});
