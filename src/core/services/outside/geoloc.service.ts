/*
 * Decides between the position of the user's store and that of the device. A store user without
 * the admin role gets the store's, taken from the session's user or loaded by its reference;
 * everybody else, and a store user for whom no store is found, gets the device's. A store that was
 * used is kept on the session's user, so later calls need no request.
 */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { RequestService } from '@core/data/request.service';
import { SessionService } from '@core/session/session.service';
import { getDistance } from '@helpers/distance';
import { type Observable, firstValueFrom } from 'rxjs';
import { ConfigService } from '../config.service';
import { GeolocationService } from '../geolocation.service';
import { Position } from '../position';

interface Placed {
  /** [longitude, latitude] */
  _geoloc?: unknown[];
}

/** The position that counts for the user. For people who work in a store it is that of the store, whatever the device says. */
@Injectable({ providedIn: 'root' })
export class GeolocService {
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);
  private readonly session = inject(SessionService);
  private readonly geolocation = inject(GeolocationService);

  readonly defaultPosition = this.geolocation.defaultPosition;
  readonly getDistance = getDistance;

  /** Null when the position can't be determined, for instance when the user's store has no position. */
  async getLocation(force = false, useDefault = true, ignoreStore = false): Promise<Position | null> {
    // The admin role outweighs the store role: somebody with both gets the position of the device.
    const isInStore = this.hasRole('store') && !this.hasRole('admin') && !ignoreStore;
    const store = isInStore ? await this.findStore() : undefined;
    if (!store) return this.geolocation.getLocation(force, useDefault);
    // The stored pair has the longitude first, so [-0.1, 51.5] means latitude 51.5.
    const [longitude, latitude] = store._geoloc ?? [];
    if (typeof longitude !== 'number' || typeof latitude !== 'number') return null;
    // findStore looks at this field first. It is set only after both coordinates have proved to be
    // numbers.
    if (this.session.user) this.session.user['location'] = store as EntityBase;
    return new Position({ latitude, longitude });
  }

  getLocationEntity(id: string): Observable<Placed & { _id?: string }> {
    return this.rq.get({ url: `${this.config.apiUrl}locations/${encodeURIComponent(id)}` });
  }

  hasRole(role: string): boolean {
    return this.session.roles.includes(role);
  }

  /**
   * A reference goes before the address: if the loaded store has no position, the address isn't
   * tried and getLocation gives null. An error of the request reaches the caller.
   */
  private async findStore(): Promise<Placed | undefined> {
    const { location, locationRef, address } = (this.session.user ?? {}) as Partial<Record<string, unknown>>;
    if ((location as Placed | null)?._geoloc) return location as Placed;
    if (locationRef) return firstValueFrom(this.getLocationEntity(locationRef as string));
    return (address as Placed | null)?._geoloc ? (address as Placed) : undefined;
  }
}
