import { Injectable } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { Subject } from 'rxjs';

/** Emits each row that steps have saved, so that lists of the same dataset show it at once. */
@Injectable({ providedIn: 'root' })
export class SavedRows extends Subject<{ collectionName: string; row: EntityBase }> {}
