interface Corner {
  lat: number;
  lng: number;
}

/** Whether the address lies inside the area. An address without a position lies nowhere. */
export function covers(
  area: readonly Corner[] | undefined,
  { Latitude: lat, Longitude: lng }: { Latitude?: number | null; Longitude?: number | null },
): boolean {
  if (!area || lat == null || lng == null) return false;
  // From a point inside, a line due east crosses the outline an odd number of times.
  const crossed = area.filter((a, index) => {
    const b = area[(index + 1) % area.length];
    return a.lat > lat !== b.lat > lat && lng < a.lng + ((lat - a.lat) * (b.lng - a.lng)) / (b.lat - a.lat);
  });
  return crossed.length % 2 === 1;
}
