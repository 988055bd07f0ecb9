/** Joins pieces of a route with exactly one slash between them: ("/app/", "/pin") gives "/app/pin". */
export function joinRoute(first: string, ...rest: (string | null | undefined)[]): string {
  return rest.reduce<string>(
    (route, piece) => (piece ? `${route.replace(/\/+$/, '')}/${piece.replace(/^\/+/, '')}` : route),
    first,
  );
}
