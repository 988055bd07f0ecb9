/*
 * Turns a list of routes into a look-up from a method and a URL to one route and its parameters.
 * The constructor refuses duplicate addresses, splits each path into segments and sorts the
 * entries once. `match` then takes the first entry that fits, so the order of that list decides
 * between overlapping patterns.
 */
import type { Route } from './route';

interface Entry {
  route: Route;
  method: string;
  pattern: string[];
}

const isParam = (segment: string) => segment.startsWith(':');
const segmentsOf = (path: string) => path.split('/').filter(Boolean);

/** Matches paths in any letter case, with or without a closing slash. A named action wins over `/:id`. */
export class Router {
  readonly #entries: Entry[];

  constructor(routes: Route[]) {
    // Parameter names are blanked, so `GET Taxes/:id` and `GET taxes/:key` both become `get
    // taxes/:` and count as duplicates.
    const addresses = routes.map(({ address }) => address.toLowerCase().replace(/:\w+/g, ':'));
    const twice = addresses.find((address, index) => addresses.indexOf(address) !== index);
    if (twice) throw new Error(`Two routes answer ${twice}`);

    this.#entries = routes
      .map((route) => {
        const [method = '', path = ''] = route.address.split(' ');
        return { route, method, pattern: segmentsOf(path) };
      })
      .sort((a, b) => a.pattern.filter(isParam).length - b.pattern.filter(isParam).length);
  }

  match(method: string, url: string): { route: Route; params: Record<string, string> } | undefined {
    const [path = '', ...query] = url.split('?');
    const segments = segmentsOf(path);
    const entry = this.#entries.find((candidate) => candidate.method === method && fits(candidate.pattern, segments));
    if (!entry) return undefined;

    const params = Object.fromEntries(new URLSearchParams(query.join('?')));
    // Path values are written after those of the query, so `?id=2` cannot replace the `:id` of the
    // path.
    entry.pattern.forEach((part, index) => {
      if (isParam(part)) params[part.slice(1)] = segments[index] ?? '';
    });
    return { route: entry.route, params };
  }
}

function fits(pattern: string[], segments: string[]): boolean {
  return (
    pattern.length === segments.length &&
    pattern.every((part, index) => isParam(part) || part.toLowerCase() === segments[index]?.toLowerCase())
  );
}
