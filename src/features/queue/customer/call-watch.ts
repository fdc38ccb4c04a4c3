import { Injectable } from '@angular/core';
import type { Visit } from '@contract/waitlist';
import type { Location } from '@models/location.model';

export interface WatchedVisit {
  store: Location;
  visitId: string;
  isFound: boolean;
  loadAll(): Promise<unknown>;
  onVisit(visit: Visit): void;
  onEnd(): void;
}

@Injectable({ providedIn: 'root' })
export class CallWatch {
  start(_watched: WatchedVisit): void {}
  stop(): void {}
  sayGoodbye(): Promise<void> {
    return Promise.resolve();
  }
}
