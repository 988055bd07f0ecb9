/*
 * Runs one fixed set of tag values through a table of templates and compares the filled text. Rows
 * without an encoder rely on the choice that `fillTags` makes itself, by whether the template
 * holds a closing tag.
 */
import { describe, expect, it } from 'vitest';
import { type Encoder, Encoders } from './encoders';
import { fillTags, KEEP_TAG, multiline, rawJson, type Tags } from './fill-tags';
import { markup } from './markup';

/**
 * `Name` carries a known tag and the replacement pattern `$&`; both must come out as plain text,
 * since a value is neither searched again nor read as a pattern.
 */
const tags: Tags = {
  Name: `<b>"Al's"</b> & {Json} $&`,
  Notes: multiline('a<\r\nb'),
  Json: rawJson('{"a":"<"}'),
  Logo: markup`<img alt="${'"'}">`,
  Count: 0,
  Missing: null,
  Code: KEEP_TAG,
  CutEmoji: '\ud83d',
  // Shows which layout was passed on: a lone line break element does not make a template HTML, so
  // that row expects "text".
  Kind: ({ isHtml }) => (isHtml ? 'html' : 'text'),
};

describe('fillTags', () => {
  it.each<[string, string, Encoder?]>([
    ['{Count}{Missing}{Count} {count} {Code} {toString}', '00 {count} {Code} {toString}'],
    ['{Name} {Notes}', `<b>"Al's"</b> & {Json} $& a<\r\nb`],
    ['<p>{Name}</p>', '<p>&lt;b&gt;&quot;Al&#39;s&quot;&lt;/b&gt; &amp; {Json} $&amp;</p>'],
    ['<p>{Kind} {Notes}{Logo}</p>', '<p>html a&lt;<br>b<img alt="&quot;"></p>'],
    ['<p>{Json}</p>', '<p>{&quot;a&quot;:&quot;&lt;&quot;}</p>'],
    ['{Name}<br>{Kind}', `<b>"Al's"</b> & {Json} $&<br>text`],
    ['{Kind} {Notes}', 'text a&lt;\r\nb', Encoders.html],
    ['/x?n={Notes}&e={CutEmoji}', '/x?n=a%3C%0D%0Ab&e=%EF%BF%BD', Encoders.url],
    ['{"X":"{Notes}{Json}"}', '{"X":"a<\\r\\nb{\\"a\\":\\"<\\"}"}', Encoders.json],
    ['{"n":"{Notes}","t":{Json}}', '{"n":"a<\\r\\nb","t":{"a":"<"}}', Encoders.jsonBody],
  ])('fills %j', (template, expected, encoder) => {
    expect(fillTags(template, tags, { encoder })).toBe(expected);
  });
});
