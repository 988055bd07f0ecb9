import { type Encoder, Encoders } from './encoders';
import { Markup, splitLines } from './markup';

/** The value of a tag that stays in the text as it was written. */
export const KEEP_TAG = Symbol('keep tag');

interface SpecialText {
  kind: 'multiline' | 'json';
  text: string;
}

/** A missing value gives empty text. */
export type TagValue = string | number | null | undefined | Markup | SpecialText | typeof KEEP_TAG;

export interface TagLayout {
  /** Lists are tables and line breaks `<br>`; otherwise they are laid out for a fixed-width font. */
  isHtml: boolean;
}

/** Tag values by name, without the braces. A function runs only when the template holds its tag. */
export type Tags = Record<string, TagValue | ((layout: TagLayout) => TagValue)>;

export interface FillOptions {
  /** Where the result goes. By default HTML templates are escaped as HTML and others not at all. */
  encoder?: Encoder;
  /** For a piece of a template, which need not show what the whole is. */
  isHtml?: boolean;
}

/** Record text whose line breaks become `<br>` in an HTML template. */
export function multiline(text: string | null | undefined): TagValue {
  return { kind: 'multiline', text: text ?? '' };
}

/** The JSON text of a whole record. */
export function rawJson(text: string): TagValue {
  return { kind: 'json', text };
}

export function isHtmlTemplate(template: string): boolean {
  return template.includes('</');
}

/**
 * Replaces every known {Tag} of the template; unknown ones stay. The template is read once, so an
 * inserted value is never searched for tags. To fill the tags of several models, spread their
 * `Tags` into one object instead of filling twice.
 */
export function fillTags(template: string | null | undefined, tags: Tags, options: FillOptions = {}): string {
  if (!template) return '';
  const layout = { isHtml: options.isHtml ?? isHtmlTemplate(template) };
  const encoder = options.encoder ?? (layout.isHtml ? Encoders.html : Encoders.text);

  return template.replace(/\{([^{}]+)\}/g, (tag, name: string) => {
    if (!Object.hasOwn(tags, name)) return tag;
    const entry = tags[name];
    const value = typeof entry === 'function' ? entry(layout) : entry;
    return value === KEEP_TAG ? tag : encode(value, encoder, layout);
  });
}

function encode(value: Exclude<TagValue, typeof KEEP_TAG>, encoder: Encoder, { isHtml }: TagLayout): string {
  if (value === null || value === undefined) return '';
  if (typeof value !== 'object') return encoder.value(String(value));
  if (value instanceof Markup) return encoder.markup(value.html);
  if (value.kind === 'json') return encoder.json(value.text);
  if (!isHtml) return encoder.value(value.text);
  return splitLines(value.text)
    .map((line) => encoder.value(line))
    .join(encoder.markup('<br>'));
}
