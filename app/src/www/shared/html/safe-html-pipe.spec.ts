/*
 * Runs each value through the pipe and then through Angular's own sanitizer, so the expectations
 * describe what a template binding would insert rather than the wrapper object that the pipe
 * returns. Some cases keep or clean HTML, the others let an address through or replace it
 * according to its scheme.
 */
import { SecurityContext } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { DomSanitizer } from '@angular/platform-browser';
import { expect, it } from 'vitest';
import { SafeHtmlPipe } from './safe-html-pipe';

function inserted(value: string, kind: string, context: SecurityContext): string | null {
  // The pipe calls `inject` while it is constructed, which throws outside an injection context.
  const trusted = TestBed.runInInjectionContext(() => new SafeHtmlPipe()).transform(value, kind);
  // A value marked for this very context is unwrapped as it is, so what comes back shows the
  // pipe's own cleaning.
  return TestBed.inject(DomSanitizer).sanitize(context, trusted);
}

it('keeps the markup, styles, pictures and links of a rendering', () => {
  const html = '<style>td{color:red}</style><p class="a" style="margin:0"><img src="data:image/png;base64,AA=="></p>';
  expect(inserted(html, '', SecurityContext.HTML)).toBe(html);
  // An unknown kind such as "other" falls to the default branch and is cleaned as HTML.
  expect(inserted('<a href="https://a.example" target="_blank">a</a>', 'other', SecurityContext.HTML)).toBe(
    '<a href="https://a.example" target="_blank" rel="noopener noreferrer">a</a>',
  );
  expect(inserted('<p><!-- Notes -->We &lt;3 wool</p>', '', SecurityContext.HTML)).toBe('<p>We &lt;3 wool</p>');
});

it.each([
  ['<b>Ann</b><script>steal()</script>', '<b>Ann</b>'],
  ['<img src="x" onerror="steal()">', '<img src="x">'],
  ['<a href=" JaVaScRiPt:steal()">Ann</a>', '<a>Ann</a>'],
  ['<iframe srcdoc="<script>steal()</script>"></iframe>', ''],
])('takes what could run out of %s', (html, cleaned) => {
  expect(inserted(html, 'html', SecurityContext.HTML)).toBe(cleaned);
});

it.each([
  ['https://video.example/embed/1', 'https://video.example/embed/1'],
  ['blob:https://a.example/1', 'blob:https://a.example/1'],
  ['java\nscript:steal()', 'about:blank'],
  ['data:text/html,<script>steal()</script>', 'about:blank'],
])('trusts the address %j as %s', (address, trusted) => {
  expect(inserted(address, 'url', SecurityContext.URL)).toBe(trusted);
  expect(inserted(address, 'resourceUrl', SecurityContext.RESOURCE_URL)).toBe(trusted);
});
