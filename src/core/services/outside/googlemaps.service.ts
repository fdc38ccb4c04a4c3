/** Searches for places and addresses: what a typed text may mean, what is near a point, and where an address is. */
import { Injectable, inject } from '@angular/core';
import type { OutsidePlace } from '@contract/outside';
import { KeptAnswers } from '@core/data/offline/kept-answers';
import { RequestService } from '@core/data/request.service';
import { LocalDatabaseKeys } from '@core/session/local-database-keys';
import { standardLanguageTag } from '@helpers/locales';
import { type Observable, combineLatest, defer, firstValueFrom, map, of, switchMap } from 'rxjs';
import { ConfigService } from '../config.service';
import { GeolocationService } from '../geolocation.service';
import { NetworkService } from '../network.service';
import { Position } from '../position';
import { TranslateService } from '../translate.service';

/** A point, also as "latitude,longitude". */
type Place = Position | string | null;
/**
 * Each name is the last part of a path below api/places/.
 */
type RequestName = 'autocomplete' | 'predictions' | 'nearby' | 'placecodes' | 'geocode';

interface Around {
  location?: Place;
  /** In metres. */
  radius?: number;
  /** The user's language when absent. */
  language?: string;
  /**
   * Several types are sent as one text, joined with "|".
   */
  types?: string | string[];
}

export interface AutocompleteRequest extends Around {
  input: string;
  /** How many characters of the input count; all of them when absent. */
  offset?: number;
  components?: string;
}

/** Options that only searches through several sources use. */
interface SearchOptions {
  address?: string;
  search?: string;
  type?: string;
  limit?: number;
  nearbyRadius?: number;
  skipName?: boolean;
  debug?: boolean;
}
export type PredictionsRequest = AutocompleteRequest & SearchOptions;

export interface NearbyRequest extends Around {
  keyword?: string;
  name?: string | string[];
  minprice?: number;
  maxprice?: number;
  opennow?: boolean;
  rankby?: string;
  type?: string;
}
export type PlaceCodesRequest = Omit<NearbyRequest, 'type'> & SearchOptions;

export interface GoogleMapAddress {
  _id: string;
  address: string;
  /** [longitude, latitude] */
  _geoloc: [number, number];
  isPlacedByTown: boolean;
  coords: { latitude: number; longitude: number };
  postal_code?: string;
  city?: string;
  state?: string;
  country?: string;
}

/** Replaces the default position, at which there is no address. */
const POSITION_WITH_ADDRESSES = new Position({ latitude: 51.53162, longitude: -0.2376447 });

/**
 * Every search ends in `ask`, which builds the address and unpacks the results. The forms that
 * start from the user go through `around` or `here` first, and those for streams let a new value
 * replace the request that is still running.
 */
@Injectable({ providedIn: 'root' })
export class GooglemapsService {
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);
  private readonly network = inject(NetworkService);
  private readonly translate = inject(TranslateService);
  private readonly geolocation = inject(GeolocationService);
  private readonly kept = inject(KeptAnswers);

  // Most requests have three forms: around a given place (`Sync`), around the user (`Observer`), and for streams of typed
  // text (`MultiObserver`).

  autocompleteFromSync(request: AutocompleteRequest, query = false): Observable<OutsidePlace[]> {
    // Values of the request replace these defaults, even one that is present but undefined, which
    // `ask` then leaves out. `query` comes last, so the request can't change it.
    return this.ask('autocomplete', { radius: 100_000, offset: request.input.length, ...request, query });
  }

  autocompleteLocationObserver(request: AutocompleteRequest, query = false): Observable<OutsidePlace[]> {
    // Around the user the radius is 1,000 metres unless the request has its own; called directly,
    // the method above takes 100,000.
    return this.around(request, (here) => this.autocompleteFromSync({ radius: 1000, ...here }, query));
  }

  autocompleteMultiObserver(
    inputs: { inputO: Observable<string>; offsetO?: Observable<number>; locationO?: Observable<Place> },
    query = false,
  ): Observable<OutsidePlace[]> {
    // Without `offsetO` the whole input counts, since the undefined offset is replaced by the
    // length of each new text.
    const { inputO, offsetO = of(undefined), locationO = this.here() } = inputs;
    return combineLatest([inputO, offsetO, locationO]).pipe(
      switchMap(([input, offset = input.length, location]) => this.autocompleteFromSync({ input, offset, location }, query)),
    );
  }

  nearbySearchFromSync(request: NearbyRequest): Observable<OutsidePlace[]> {
    return this.ask('nearby', { radius: 1000, ...request });
  }

  nearbySearchLocationObserver(request: NearbyRequest): Observable<OutsidePlace[]> {
    return this.around(request, (here) => this.nearbySearchFromSync(here));
  }

  nearbySearchMultiObserver(inputs: {
    keywordO: Observable<string>;
    nameO: Observable<string>;
    locationO?: Observable<Place>;
  }): Observable<OutsidePlace[]> {
    const { keywordO, nameO, locationO = this.here() } = inputs;
    // Nothing is asked until all three streams have emitted. An empty keyword or name is then left
    // out of the request.
    return combineLatest([keywordO, nameO, locationO]).pipe(
      switchMap(([keyword, name, location]) => this.nearbySearchFromSync({ keyword, name, location })),
    );
  }

  reverseGeocodeLatLngObserver(
    location?: Place,
    language?: string,
    resultType?: string,
    locationType?: string,
  ): Observable<OutsidePlace[]> {
    const rest = { language, result_type: resultType, location_type: locationType };
    // Geocoding expects the point as `latlng`, so the location is renamed here.
    return this.around({ location }, ({ location: latlng }) => this.ask('geocode', { latlng, ...rest }));
  }

  placePredictionsFromSync(request: PredictionsRequest): Observable<OutsidePlace[]> {
    return this.ask('predictions', { offset: request.input.length, ...request });
  }

  placePredictionsLocationObserver(request: PredictionsRequest): Observable<OutsidePlace[]> {
    return this.around(request, (here) => this.placePredictionsFromSync(here));
  }

  nearbyPlaceCodesFromSync(request: PlaceCodesRequest): Observable<OutsidePlace[]> {
    return this.ask('placecodes', { ...request });
  }

  /** The addresses near the device; without a network those that were found last. */
  async getCurrentAddresses(force = false): Promise<GoogleMapAddress[]> {
    if (this.network.isOffline()) return (await this.kept.read<GoogleMapAddress[]>(LocalDatabaseKeys.addresses)) ?? [];
    const keep = this.kept.keeper(LocalDatabaseKeys.addresses);
    const position = await this.geolocation.getLocation(force);
    // Returning before `keep` leaves the addresses of the last successful search in place for use
    // without a network.
    if (!position) return [];
    // Compared as text, because two objects for the same point are not equal.
    const isDefault = position.toStringLoc() === this.geolocation.defaultPosition.toStringLoc();
    const places = await firstValueFrom(this.reverseGeocodeLatLngObserver(isDefault ? POSITION_WITH_ADDRESSES : position));
    // Places without a position turn into an empty list, which flatMap drops.
    const addresses = places.flatMap((place) => this.mapGoogleMapResult(place) ?? []);
    await keep(addresses);
    return addresses;
  }

  /** Undefined for a place without a position. */
  mapGoogleMapResult(place: OutsidePlace): GoogleMapAddress | undefined {
    const { geometry, address_components: parts = [], formatted_address: address, place_id: id } = place;
    if (!geometry?.location) return undefined;
    const position = new Position(geometry.location);
    // The order of the components decides, not that of the types: if a "locality" stands before a
    // "postal_town" in the answer, the locality becomes the city.
    const part = (...types: string[]): string | undefined =>
      parts.find((component) => types.some((type) => component.types.includes(type)))?.long_name;
    return {
      address,
      _id: id || address,
      _geoloc: position.toGeoLoc(true),
      isPlacedByTown: geometry.location_type === 'APPROXIMATE',
      coords: position.toJson(),
      postal_code: part('postal_code'),
      city: part('postal_town', 'locality'),
      state: part('administrative_area_level_1'),
      country: part('country'),
    };
  }

  /** The position of an address, or else of the place that the search text means; null when neither is found. */
  resolveAddressLocation(wanted: {
    address?: string | null;
    language?: string;
    search?: string | null;
  }): Observable<{ coords: { lat: number; lng: number }; source: string } | undefined> {
    const { address, language, search } = wanted;
    // The search text is the second choice only when there is an address. The call for it below
    // passes no address, so `next` is then null and there are at most two requests.
    const [text, next] = address ? [address, search] : [search, null];
    if (!text) return of(undefined);
    return this.ask('geocode', { address: text, language, limit: 1 }).pipe(
      switchMap(([place]) => {
        // Only the first place is looked at, which is why one result is enough.
        if (place?.geometry) return of({ coords: place.geometry.location, source: place.source ?? 'geocoder' });
        return next ? this.resolveAddressLocation({ search: next, language }) : of(undefined);
      }),
    );
  }

  private ask(name: RequestName, request: object): Observable<OutsidePlace[]> {
    // Gaps are removed before the request is laid over the default, otherwise an undefined
    // language would wipe out the user's. False and 0 are not gaps: `query: false` is sent as
    // query=false.
    const given = { language: standardLanguageTag(this.translate.getCurrentLanguage()), ...withoutGaps(request) };
    // URLSearchParams encodes the values, so they must come in plain: ['cafe', 'bar'] becomes
    // cafe%7Cbar.
    const query = new URLSearchParams(Object.entries(given).map(([key, value]) => [key, toText(value)]));
    const url = `${this.config.externalUrl}api/places/${name}?${String(query)}`;
    return this.rq.get<{ results?: OutsidePlace[] }>({ url }).pipe(map(({ results = [] }) => results));
  }

  /** The position of the device as "latitude,longitude"; null when it can't be determined. */
  private here(): Observable<string | null> {
    // `defer` asks for the position on subscription, and again for each new subscriber, not when
    // the stream is built.
    return defer(async () => (await this.geolocation.getLocation())?.toStringLoc() ?? null);
  }

  /**
   * A given location is used as it is, without asking the device. When the device has no position
   * either, `ask` still runs with a null location, which the request then leaves out.
   */
  private around<T extends { location?: Place }, R>(request: T, ask: (request: T) => Observable<R>): Observable<R> {
    if (request.location) return ask(request);
    return this.here().pipe(switchMap((location) => ask({ ...request, location })));
  }
}

const withoutGaps = (request: object): object =>
  Object.fromEntries(Object.entries(request).filter(([, value]) => value !== undefined && value !== null && value !== ''));

/**
 * A Position must be recognised before String() is reached, to be sent as "latitude,longitude".
 */
const toText = (value: unknown): string => {
  if (value instanceof Position) return value.toStringLoc();
  return Array.isArray(value) ? value.join('|') : String(value);
};
