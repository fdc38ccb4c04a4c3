/** Where the device is, and how far places lie apart. */
import { Injectable, inject } from '@angular/core';
import { inTime } from '@core/platform/in-time';
import { nativeBridge } from '@core/platform/native-bridge';
import { getDistance } from '@helpers/distance';
import { Subject } from 'rxjs';
import { CoreConfigService } from './core-config.service';
import { Position } from './position';

/** Milliseconds for which a position counts as the present one. */
const FRESH_FOR = 15 * 60_000;

type TimedOptions = PositionOptions & { timeout: number };

@Injectable({ providedIn: 'root' })
export class GeolocationService {
  private readonly coreConfig = inject(CoreConfigService);
  /** Used where no position can be determined. */
  readonly defaultPosition = new Position({ latitude: 50.248442, longitude: -0.219167 });
  readonly timeout = 30_000;
  /** Emits when a position comes after those who had asked for it went on without one. */
  readonly foundLate$ = new Subject<void>();
  private cache?: { position: Position; time: number };
  private found?: { position: Position; time: number };
  private reading?: { position: Promise<Position>; since: number };

  /**
   * The position, read anew when the last one is old or with `force`; null where the device has no way to tell. When it
   * cannot be read, or the user does not answer the question for permission, this answers the default position, or fails if
   * `useDefault` is off.
   */
  async getLocation(force = false, useDefault = true): Promise<Position | null> {
    const known = this.cache;
    const isUsable = known && isFresh(known) && (useDefault || known.position !== this.defaultPosition);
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

  /** The last position that the device has found, if it still counts as the present one. */
  get lastFound(): Position | null {
    return this.found && isFresh(this.found) ? this.found.position : null;
  }

  /** For how many milliseconds the device has been looking for the position. */
  get waitingTime(): number {
    return this.reading ? Date.now() - this.reading.since : 0;
  }

  /** In kilometres ("K"), nautical miles ("N") or, with any other unit, miles. */
  readonly getDistance = getDistance;

  /** Reads the position. While the device is still looking, further callers wait for the same answer. */
  private read(force: boolean): Promise<Position> {
    const options = this.readingOptions(force);
    const { position, since } = this.reading && !force ? this.reading : this.startReading(options);
    // The device's own limit only begins once the user has answered its question, which many overlook.
    return inTime(position, since + options.timeout - Date.now());
  }

  private startReading(options: TimedOptions): { position: Promise<Position>; since: number } {
    const since = Date.now();
    const position = nativeBridge()
      .position.read(options)
      .then((found) => this.keep(new Position(found)));
    const reading = (this.reading = { position, since });
    const end = (): void => {
      if (this.reading === reading) this.reading = undefined;
    };
    position.then(() => {
      end();
      if (Date.now() - since > options.timeout) this.foundLate$.next();
    }, end);
    return reading;
  }

  private readingOptions(force: boolean): TimedOptions {
    return this.coreConfig.isNativeMobile()
      ? { enableHighAccuracy: true, maximumAge: 90_000, timeout: force ? this.timeout : 10_000 }
      : { enableHighAccuracy: false, maximumAge: force ? 0 : 600_000, timeout: 10_000 };
  }

  private keep(position: Position): Position {
    this.cache = { position, time: Date.now() };
    if (position !== this.defaultPosition) this.found = this.cache;
    return position;
  }
}

const isFresh = ({ time }: { time: number }): boolean => Math.abs(Date.now() - time) < FRESH_FOR;
