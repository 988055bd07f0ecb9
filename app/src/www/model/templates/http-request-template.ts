/*
 * Models an outgoing HTTP request whose headers, attributes and categories exist both as JSON text
 * and as parsed lists. `rebuild` copies a source and then matches the two forms of each; for
 * headers that were already held it calls `writeTexts`, which turns the list back into text.
 */
import { TemplateType } from '@core/configuration/template-type';
import { Utilities } from '@core/utilities/utilities';
import { parseList, twinList } from '../json-twins';
import { Template } from './template';

export interface RequestHeader {
  Key: string;
  Value: string;
}

/** An outgoing request that the store defines; `Template` is its address. */
export class HttpRequestTemplate extends Template {
  override Controller = 'HttpRequestTemplates';
  override Type = TemplateType.Transaction;
  declare HttpRequestTemplateId: string;
  RequestType: 'GET' | 'POST' | 'PUT' | 'DELETE' = 'GET';
  RequestBody = '';
  Price = true;
  Customer?: boolean;
  RequestHeaders?: string;
  HttpRequestHeaders: RequestHeader[] = [];
  HttpRequestAttributes: string[] = [];
  HttpRequestCategories: string[] = [];

  override get listKeys() {
    return { RequestHeaders: 'Key' };
  }

  /** The body is often JSON, and 1 is not "1" to whoever gets it. */
  override get ownTexts() {
    return ['RequestBody'];
  }

  protected override rebuild(source: Partial<HttpRequestTemplate>): void {
    // Both answers are needed from before the copy, which can overwrite the lists.
    const held = { categories: this.holds(this.HttpRequestCategories), headers: this.holds(this.HttpRequestHeaders) };
    this.copyFrom(source);

    try {
      const given = !!source.HttpRequestAttributes;
      [this.Attributes, this.HttpRequestAttributes] = twinList(given, this.Attributes, this.HttpRequestAttributes);
    } catch {
      // A failure in `twinList` empties the parsed list without stopping the rebuild. The
      // assignment above never took place then, so `Attributes` keeps its copied text.
      this.HttpRequestAttributes = [];
    }
    [this.Categories, this.HttpRequestCategories] = twinList(
      held.categories,
      this.Categories,
      this.HttpRequestCategories,
    );

    // With headers held before, the list wins and its text is written anew; otherwise the list is
    // parsed from the text.
    if (held.headers) this.writeTexts();
    else this.HttpRequestHeaders = parseList<RequestHeader>(this.RequestHeaders);
  }

  /** A header needs both a key and a value. */
  override writeTexts(): void {
    // A half-filled row stays in the list and is left out of the text alone. Picking out `Key` and
    // `Value` also keeps other properties of a row from being written.
    const complete = this.HttpRequestHeaders.filter(({ Key, Value }) => Key && Value);
    this.RequestHeaders = Utilities.stringify(complete.map(({ Key, Value }) => ({ Key, Value })));
  }
}
