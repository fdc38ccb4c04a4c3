/** Where the device is, and how far places lie apart. */
import { Injectable, inject } from '@angular/core';
import { nativeBridge } from '@core/platform/native-bridge';
import { getDistance } from '@design-system/foundation/helpers/distance';
import { CoreConfigService } from './core-config.service';
import { Position } from './position';

/** Milliseconds for which a position counts as the present one. */
const FRESH_FOR = 15 * 60_000;

@Injectable({ providedIn: 'root' })
export class GeolocationService {
  private readonly coreConfig = inject(CoreConfigService);
  /** Used where no position can be determined. */
  readonly defaultPosition = new Position({ latitude: 50.248442, longitude: -0.219167 });
  readonly timeout = 30_000;
  private cache?: { position: Position; time: number };
  private reading?: { position: Promise<Position>; since: number };

  /**
   * The position, read anew when the last one is old or with `force`; null where the device has no way to tell. When it
   * cannot be read, the default position is the answer, or with `useDefault` off the failure.
   */
  async getLocation(force = false, useDefault = true): Promise<Position | null> {
    const known = this.cache;
    const isUsable =
      known && Math.abs(Date.now() - known.time) < FRESH_FOR && (useDefault || known.position !== this.defaultPosition);
    if (!force && isUsable) return known.position;
    const { position } = nativeBridge();
    if (!position.isAvailable) return null;
    try {
      return await this.read(force);
    } catch (error) {
      this.keep(this.defaultPosition);
      if (useDefault) return this.defaultPosition;
      throw error;
    }
  }

  /** For how many milliseconds the device has been looking for the position. */
  get waitingTime(): number {
    return this.reading ? Date.now() - this.reading.since : 0;
  }

  /** In kilometres ("K"), nautical miles ("N") or, with any other unit, miles. */
  readonly getDistance = getDistance;

  /** Reads the position. While the device is still looking, further callers wait for the same answer. */
  private read(force: boolean): Promise<Position> {
    if (this.reading && !force) return this.reading.position;
    const position = nativeBridge()
      .position.read(this.readingOptions(force))
      .then((found) => this.keep(new Position(found)));
    const reading = (this.reading = { position, since: Date.now() });
    const end = (): void => {
      if (this.reading === reading) this.reading = undefined;
    };
    position.then(end, end);
    return position;
  }

  private readingOptions(force: boolean): PositionOptions {
    return this.coreConfig.isNativeMobile()
      ? { enableHighAccuracy: true, maximumAge: 90_000, timeout: force ? this.timeout : 10_000 }
      : { enableHighAccuracy: false, maximumAge: force ? 0 : 600_000, timeout: 10_000 };
  }

  private keep(position: Position): Position {
    this.cache = { position, time: Date.now() };
    return position;
  }
}
