import { expect, it } from 'vitest';
import { ownPathOf, withPicturesFrom } from './page-links';

it.each([
  ['<img src="/api/images/1">', '<img src="https://h/api/images/1">'],
  ["<img src='../../api/images/1'>", "<img src='https://h/api/images/1'>"],
  ['<img src="https://other/api/1">', '<img src="https://other/api/1">'],
  ['<img src="logo.png"> A rapid/easy start, see api/', '<img src="logo.png"> A rapid/easy start, see api/'],
])('takes the picture of %s from the right host', (copy, rewritten) => {
  expect(withPicturesFrom('https://h', copy)).toBe(rewritten);
});

it.each([
  ['file:///C:/app/index.html', '/help/faq', '/help/faq'],
  ['file:///opt/app/index.html', '/pages', '/pages'],
  ['https://app.test/', '/help/caf%C3%A9#top', '/help/café'],
  ['https://app.test/', '#top', undefined],
  ['https://app.test/', 'https://other.test/help/faq', undefined],
])('from %s, a link to %s leads to %s', (base, href, path) => {
  expect(ownPathOf(new URL(href, base), href, new URL(base))).toBe(path);
});
