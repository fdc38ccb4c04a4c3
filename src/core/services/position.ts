/** A place on earth, in degrees. */
interface PositionLike {
  latitude: number;
  longitude: number;
  /** In metres. */
  accuracy?: number;
}

export class Position implements PositionLike {
  readonly latitude: number;
  readonly longitude: number;
  readonly accuracy?: number;

  /** Takes "lat,lng", a record with `latitude` and `longitude`, or one with `lat` and `lng`. */
  constructor(place: string | PositionLike | { lat: number; lng: number }) {
    if (typeof place === 'string') {
      [this.latitude, this.longitude] = place.split(',').map(Number);
    } else if ('lat' in place) {
      [this.latitude, this.longitude] = [place.lat, place.lng];
    } else {
      [this.latitude, this.longitude, this.accuracy] = [place.latitude, place.longitude, place.accuracy];
    }
  }

  static isPosition(value: unknown): value is PositionLike {
    const { latitude, longitude } = (value ?? {}) as Partial<PositionLike>;
    return typeof latitude === 'number' && typeof longitude === 'number';
  }

  /** Latitude and longitude; with `longitudeFirst` in the order in which the backend stores places. */
  toGeoLoc(longitudeFirst = false): [number, number] {
    return longitudeFirst ? [this.longitude, this.latitude] : [this.latitude, this.longitude];
  }

  toJson(): { latitude: number; longitude: number } {
    return { latitude: this.latitude, longitude: this.longitude };
  }

  toStringLoc(): string {
    return `${this.latitude},${this.longitude}`;
  }
}
