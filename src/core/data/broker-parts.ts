/*
 * Gathers the services behind the broker in one injectable, so that a single injection reaches
 * reading, writing, uploads, grouping, tags, jobs and the local store. Loading the module has
 * effects of its own as well: it runs the module of the outside lists and hands the synced
 * collections to the configuration service.
 */
import { Injectable, inject } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import '@core/services/outside/outside-lists';
import { SYNCED_COLLECTIONS } from '@core/services/synced-collections';
import { Aggregations } from './aggregations';
import { BulkWriter } from './bulk-writer';
import { EntityReader } from './entity-reader';
import { EntityUploads } from './entity-uploads';
import { EntityWriter } from './entity-writer';
import { LongRunningJobs } from './long-running-jobs';
import { CacheService } from './offline/cache.service';
import { DatabaseSyncService } from './offline/database-sync.service';
import { TagLists } from './tag-lists';

// Runs while the module loads, so the static field is filled before an instance of the class below
// can exist.
CoreConfigService.syncedCollections = SYNCED_COLLECTIONS;

/** The services that carry out the broker's calls. They are one chunk of code, which loads as a whole. */
@Injectable({ providedIn: 'root' })
export class BrokerParts {
  readonly reader = inject(EntityReader);
  readonly writer = inject(EntityWriter);
  readonly bulk = inject(BulkWriter);
  readonly uploads = inject(EntityUploads);
  readonly aggregations = inject(Aggregations);
  readonly tags = inject(TagLists);
  readonly jobs = inject(LongRunningJobs);
  readonly cache = inject(CacheService);
  readonly sync = inject(DatabaseSyncService);
}
