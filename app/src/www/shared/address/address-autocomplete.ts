/*
 * Searches for an address as the user types and hands the picked one to its parent, and to the
 * enclosing dialog if there is one. Text flows from the form control through a paused stream to
 * the maps, whose predictions become the list of choices. Picking a prediction geocodes its id
 * first; picking plain text skips the maps. One signal records whether the maps answer, and while
 * it is false the typed text itself is available as an address. The device's position or the
 * visitor's city arrives later and only biases the searches made after it.
 */
import { booleanAttribute, Component, computed, DestroyRef, inject, input, output, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { FormControl, ReactiveFormsModule } from '@angular/forms';
import { MatAutocompleteModule } from '@angular/material/autocomplete';
import { MatDialogRef } from '@angular/material/dialog';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { Address } from '@model/contact/address';
import { Maps, type MapsAnswer, type Prediction, type PredictionRequest } from '@www/integrations/maps/maps';
import { debounceTime, distinctUntilChanged, filter, switchMap, tap } from 'rxjs';
import { KIT } from '../kit';
import { GoogleMapService } from './google-map-service';

/** A place's description and id. Without an id, the text is the address. */
interface Choice {
  Value: string;
  Key?: string;
}

/**
 * Typing has to rest this long before a search goes out. Clearing the field empties the list at
 * once, without this pause.
 */
const SEARCH_PAUSE_MS = 500;
const VISITOR_RADIUS_METRES = 213_467;

/** The address search. While the maps cannot be asked, it offers the text as typed. */
@Component({
  selector: 'address-autocomplete',
  imports: [KIT, MatAutocompleteModule, ReactiveFormsModule],
  templateUrl: './address-autocomplete.html',
  styles: `
    :host {
      display: block;
    }
    :host(.alone) {
      inline-size: min(560px, 80vw);
      padding: var(--space-4);
    }
  `,
  host: { '[class.alone]': 'dialog?.componentInstance === this' },
})
export class AddressAutocomplete {
  /** Turn it off inside a dialog that has more to it than this search. */
  readonly autoCloseDialog = input(true, { transform: booleanAttribute });
  /**
   * Passed to the template; the class itself does not act on it.
   */
  readonly takeFocus = input(true);
  readonly placeholder = input('Search address');
  readonly setAddress = output<Address>();

  readonly #destroyRef = inject(DestroyRef);
  readonly #log = inject(LogProvider);
  readonly #maps = inject(Maps);
  readonly #mapService = inject(GoogleMapService);
  readonly #state = inject(StateProvider);
  protected readonly dialog = inject<MatDialogRef<unknown, Address>>(MatDialogRef, { optional: true });

  protected readonly search = new FormControl<string | Choice>('', { nonNullable: true });
  protected readonly addressList = signal<Choice[]>([]);
  /**
   * The control holds a string while the user types and a Choice after a pick, so both forms need
   * a text.
   */
  protected readonly display = (value: string | Choice) => (typeof value === 'string' ? value : value.Value);
  /**
   * Follows the control without the search pause, so the typed text keeps up with the keys.
   */
  readonly #entered = toSignal(this.search.valueChanges, { initialValue: '' });
  readonly #mapsAnswer = signal(false);
  /**
   * Empty while the maps answer. Otherwise it is the trimmed text, so spaces alone also give an
   * empty string.
   */
  protected readonly typedAddress = computed(() => (this.#mapsAnswer() ? '' : this.display(this.#entered()).trim()));
  #sessionToken: object | undefined;
  #circle: PredictionRequest['circle'];

  constructor() {
    // If the maps never become ready, this callback never runs: the signal stays false and the
    // typed text remains on offer.
    void this.#maps.whenReady().then(() => {
      this.#mapsAnswer.set(true);
      this.#locate();
    });
    // The order of the steps matters. The list is emptied before the pause, so the repeat check
    // sees an empty list and lets the same text through again. A picked Choice is an object and is
    // filtered out, so picking starts no new search. A newer text makes switchMap drop the answer
    // still pending for the older one.
    this.search.valueChanges
      .pipe(
        tap((value) => value || this.addressList.set([])),
        debounceTime(SEARCH_PAUSE_MS),
        // A search that found nothing, or failed, is made again for the same text.
        distinctUntilChanged((before, now) => before === now && this.addressList().length > 0),
        filter((value): value is string => typeof value === 'string' && !!value),
        switchMap(async (text) => [text, await this.#predict(text)] as const),
        takeUntilDestroyed(),
      )
      .subscribe(([text, answer]) => this.#offer(text, answer));
  }

  protected async pick({ Key, Value }: Choice): Promise<void> {
    // Text without an id cannot be geocoded here, so the whole of it goes into StreetNumber, as
    // with "7 Mill Lane".
    if (!Key) return this.#handOver(new Address({ StreetNumber: Value }));

    const { status, results } = await this.#maps.geocode({ placeId: Key });
    // The component may have been destroyed during the geocoding, and a late answer must then
    // neither alert nor emit.
    if (this.#destroyRef.destroyed) return;
    if (status !== 'OK') return alert(`Geocoder failed due to: ${status}`);
    this.#log.log(results);
    if (results.at(0)?.address_components) this.#handOver(this.#mapService.getPlaceAddress(results[0]));
    this.#sessionToken = this.#maps.newSessionToken();
  }

  async #predict(text: string): Promise<MapsAnswer<Prediction>> {
    await this.#maps.whenReady();
    return this.#maps.predict({ input: text, sessionToken: this.#sessionToken, circle: this.#circle });
  }

  #offer(text: string, { status, results }: MapsAnswer<Prediction>): void {
    // Finding nothing still counts as an answer from the maps. A status such as UNKNOWN_ERROR does
    // not, and brings the typed text back.
    this.#mapsAnswer.set(status === 'OK' || status === 'ZERO_RESULTS');
    this.addressList.set(results.map(({ description, place_id }) => ({ Value: description, Key: place_id })));
    if (status === 'OK') this.#log.log(`address found for: ${text}`);
  }

  #handOver(address: Address): void {
    this.#log.log(['Emiting the address back to caller: ', address]);
    this.setAddress.emit(address);
    if (this.autoCloseDialog()) this.dialog?.close(address);
    // The empty value also runs through the stream above, which empties the list for the next
    // search.
    this.search.setValue('');
  }

  /** Searches lean towards the device's position, or else the visitor's city. */
  #locate(): void {
    const useVisitor = () => {
      const { Latitude, Longitude } = this.#state.currentVisitorInfo ?? {};
      // The loose comparison catches null and undefined but lets a coordinate of 0 through.
      if (Latitude == null || Longitude == null) return;
      this.#circle = { center: { lat: Number(Latitude), lng: Number(Longitude) }, radius: VISITOR_RADIUS_METRES };
    };
    // Without geolocation, or when the position request fails, the visitor's coordinates are used.
    // If those are absent too, the circle stays undefined and searches carry no bias.
    if (!navigator.geolocation) return useVisitor();
    navigator.geolocation.getCurrentPosition(({ coords }) => {
      this.#circle = { center: { lat: coords.latitude, lng: coords.longitude }, radius: coords.accuracy };
    }, useVisitor);
  }
}
