/*
 * Translates between addresses and positions, and opens the address search dialog. Lookups go
 * through one private helper that waits for the maps, asks them and logs the answer; the public
 * methods then reduce that answer to a position or an address. The streams are cold, so a request
 * is made on subscription and made again for another subscriber.
 */
import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { loadOnce } from '@core/dialogs/load-once';
import { LogProvider } from '@core/log/log-provider';
import { Address, type AddressFields } from '@model/contact/address';
import {
  type GeocoderRequest,
  type GeocoderResult,
  Maps,
  type MapsAnswer,
  type Position,
} from '@www/integrations/maps/maps';
import { defer, EMPTY, map, type Observable, of, switchMap, tap } from 'rxjs';

const loadSearch = loadOnce(() => import('./address-autocomplete'));

type TextField = Exclude<keyof AddressFields, 'Latitude' | 'Longitude'>;

/**
 * Pairs a geocoder component type with the address field it fills and the form of name to take, so
 * a state is stored short and a country in full. Types not listed are skipped.
 */
const COMPONENT_FIELDS: Partial<Record<string, [TextField, 'short_name' | 'long_name']>> = {
  subpremise: ['Subpremise', 'short_name'],
  street_number: ['StreetNumber', 'short_name'],
  route: ['StreetName', 'long_name'],
  locality: ['CitySuburb', 'long_name'],
  administrative_area_level_1: ['State', 'short_name'],
  country: ['Country', 'long_name'],
  postal_code: ['ZipPostCode', 'short_name'],
};

/** Geocoding. Without maps its streams never emit, so nothing that matters may wait for one. */
@Injectable({ providedIn: 'root' })
export class GoogleMapService {
  readonly #dialogs = inject(DialogProvider);
  readonly #log = inject(LogProvider);
  readonly #maps = inject(Maps);

  whenReady(): Promise<void> {
    return this.#maps.whenReady();
  }

  getLatLongByAddress(address: AddressFields): Observable<Position | null> {
    this.#log.log(['Getting Lat Long for address:', address]);
    return this.getLatLongByAddressString(Address.getAddressText(address));
  }

  getLatLongByAddressString(address: string): Observable<Position | null> {
    this.#log.log(`Getting Lat Long for address string: ${address}`);
    return this.#geocode({ address }, 'Getting Lat Long').pipe(
      map(({ status, results }) => {
        // Any status but OK, or an empty result list, becomes null rather than an error.
        const location = status === 'OK' ? results.at(0)?.geometry.location : undefined;
        return location ? { lat: location.lat(), lng: location.lng() } : null;
      }),
    );
  }

  /** Gives the address its position, without which no route leads there. */
  locate(address: AddressFields): Observable<Position | null> {
    // This writes into the caller's own object, and only when a position was found. The position
    // or null is passed on either way.
    return this.getLatLongByAddress(address).pipe(
      tap((position) => position && Object.assign(address, { Latitude: position.lat, Longitude: position.lng })),
    );
  }

  getAddressByLatLong(location: Position): Observable<Address> {
    this.#log.log(`Getting AddressByLatLong Lat:${location.lat} Long: ${location.lng}`);
    return this.#geocode({ location }, 'Getting AddressByLatLong').pipe(
      switchMap(({ status, results }) => {
        // When no address is found the user gets an alert and the stream completes without
        // emitting, so a subscriber must not count on a value.
        if (status === 'OK' && results.length) return of(this.getPlaceAddress(results[0]));
        alert(status === 'OK' ? 'No results found' : `Geocoder failed due to: ${status}`);
        return EMPTY;
      }),
    );
  }

  getPlaceAddress(result: GeocoderResult): Address {
    const address = new Address();
    try {
      for (const component of result.address_components ?? []) {
        // Only the first type of a component is looked up. An unknown one yields an empty pair,
        // and the check below then skips it.
        const [field, name] = COMPONENT_FIELDS[component.types[0]] ?? [];
        if (field && name && component[name]) address[field] = component[name];
      }
      // The position is read last, so if the geometry is missing, the text fields filled above are
      // still returned and the error is logged.
      address.Latitude = result.geometry.location.lat();
      address.Longitude = result.geometry.location.lng();
    } catch (error) {
      this.#log.handleError(error);
    }
    return address;
  }

  /** Opens the address search, and emits once it has closed. */
  openGetAddress(): Observable<Address | undefined> {
    const settings = { panelClass: 'full-screen-dialog-variable-height', ariaLabel: 'Search address' };
    // The search code is loaded on subscription, and another subscription opens another dialog. If
    // loading yields no code, undefined is emitted, just as when a dialog closes without an
    // address.
    return defer(loadSearch).pipe(
      switchMap((code) =>
        code ? this.#dialogs.open<unknown, Address>(code.AddressAutocomplete, settings).afterClosed() : of(undefined),
      ),
    );
  }

  #geocode(request: GeocoderRequest, caption: string): Observable<MapsAnswer<GeocoderResult>> {
    // Deferring keeps the promise from starting before someone subscribes; a bare async call would
    // ask the maps at once.
    return defer(async () => {
      await this.whenReady();
      const answer = await this.#maps.geocode(request);
      for (const line of [`${caption} Result: `, answer.results, `${caption} Status: `, answer.status])
        this.#log.log(line);
      return answer;
    });
  }
}
