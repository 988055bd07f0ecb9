/**
 * Stands in for a map service's address search with a small made-up set of places around Sydney.
 * Nothing is stored per house: `places` builds every street in every suburb for the number asked,
 * and the searches by text and by position filter that result. Route finding uses the position
 * search to tell whether a point can be reached.
 */
export const STREETS = [
  'Wattle Street',
  'Ocean Parade',
  'Banksia Avenue',
  'Station Road',
  'Fig Tree Lane',
  'Victoria Street',
];

export const SUBURBS = [
  { name: 'Pyrmont', postCode: '2009', lat: -33.8695, lng: 151.194 },
  { name: 'Glebe', postCode: '2037', lat: -33.8796, lng: 151.1847 },
  { name: 'Balmain', postCode: '2041', lat: -33.8589, lng: 151.1791 },
  { name: 'Surry Hills', postCode: '2010', lat: -33.8861, lng: 151.2111 },
  { name: 'Mosman', postCode: '2088', lat: -33.829, lng: 151.244 },
];

const MAX_MATCHES = 5;
const DEGREES_BETWEEN_STREETS = 0.001;
const DEGREES_BETWEEN_HOUSES = 0.00002;
const REACH_DEGREES = 0.5;

const component = (type: string, long_name: string, short_name = long_name) => ({
  types: [type],
  long_name,
  short_name,
});

/** The demo's first shop, where the device always is. */
export const SHOP = {
  description: '18 Quay Street, Sydney NSW 2000',
  place_id: '18 Quay Street, Sydney NSW 2000',
  address_components: [
    component('street_number', '18'),
    component('route', 'Quay Street'),
    component('locality', 'Sydney'),
    component('administrative_area_level_1', 'New South Wales', 'NSW'),
    component('postal_code', '2000'),
  ],
  lat: -33.8745,
  lng: 151.2045,
};

const wordsOf = (text: string) => text.toLowerCase().match(/[\p{L}\d]+/gu) ?? [];

/** One house on every street of every suburb. */
function places(number = '', unit = '') {
  const house = unit ? `${unit}/${number}` : number;
  return SUBURBS.flatMap((suburb) =>
    STREETS.map((street, index) => {
      // Doubles as the place's id. Without a house number, trimming removes the blank in front.
      const description = `${house} ${street}, ${suburb.name} NSW ${suburb.postCode}, Australia`.trim();
      const address_components = [
        component('subpremise', unit),
        component('street_number', number),
        component('route', street),
        component('locality', suburb.name),
        component('administrative_area_level_1', 'New South Wales', 'NSW'),
        component('country', 'Australia', 'AU'),
        component('postal_code', suburb.postCode),
      ].filter(({ long_name }) => long_name);
      // Streets step north and house numbers step east. 18 Station Road in Pyrmont, at index 3,
      // lies at -33.8695 + 0.003 = -33.8665 and 151.194 + 0.00036 = 151.19436.
      const lat = suburb.lat + index * DEGREES_BETWEEN_STREETS;
      const lng = suburb.lng + Number(number) * DEGREES_BETWEEN_HOUSES;
      return { description, place_id: description, address_components, lat, lng };
    }),
  );
}

/** The places that have a word beginning with each word typed after the house number. */
export function placesMatching(text: string) {
  // "3/18 oce gle" gives unit 3, number 18 and the rest "oce gle", which finds Ocean Parade in
  // Glebe. Without a leading number both stay undefined and `places` falls back to blanks.
  const [, unit, number, rest] = /^\s*(?:(?:(\w+)\/)?(\d+)\b)?(.*)$/s.exec(text) ?? [];
  const typed = wordsOf(rest ?? '');
  return places(number, unit)
    .filter(({ description }) => typed.every((start) => wordsOf(description).some((word) => word.startsWith(start))))
    .slice(0, MAX_MATCHES);
}

/**
 * Gives the nearest place alone, or an empty list when none is within half a degree.
 */
export function placesNear(lat: number, lng: number) {
  const distance = (place: { lat: number; lng: number }) => Math.hypot(place.lat - lat, place.lng - lng);
  return [...places(), SHOP]
    .filter((place) => distance(place) < REACH_DEGREES)
    .sort((a, b) => distance(a) - distance(b))
    .slice(0, 1);
}
