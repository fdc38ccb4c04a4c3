/** The database's backups, for the administration console. */
import { Injectable, inject } from '@angular/core';
import { RequestService } from '@core/data/request.service';
import { formatDate, relativeTimeFromNow } from '@helpers/dates';
import { type Observable, map } from 'rxjs';
import { ConfigService } from './config.service';
import { CoreConfigConstants } from './core-config.service';

export interface BackupItem {
  /** The name of its file. */
  _id: string;
  /** The company whose records it holds. */
  company: string;
  title: string;
  badge: string;
  description: string;
}

@Injectable({ providedIn: 'root' })
export class BackupService {
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);
  private readonly constants = inject(CoreConfigConstants);

  /** The backups of a day, the latest first. */
  getAll(date?: Date | string | null): Observable<BackupItem[]> {
    const body = { clusterName: this.constants.backupCluster, date: new Date(date ?? Date.now()).toISOString() };
    return this.rq
      .post<string[] | unknown>({ url: `${this.config.apiUrl}AdminDashboard/listBackup`, body })
      .pipe(map((names) => (Array.isArray(names) ? (names as string[]).map(toItem).reverse() : [])));
  }

  /** Restores the given collections from a backup. */
  restore(s3Key: string, collections: string[]): Observable<unknown> {
    return this.rq.post({ url: `${this.config.apiUrl}AdminDashboard/restoreBackup`, body: { s3Key, collections } });
  }
}

/** The name tells the company and the time: "cluster_marigold_2026-03-02T093000.000Z.tgz". */
function toItem(name: string): BackupItem {
  const written = name.slice(name.lastIndexOf('_') + 1).replace(/\.tgz$/, '');
  const time = written.replace(/T(\d\d)(\d\d)(\d\d)/, 'T$1:$2:$3');
  const company = name.slice(name.indexOf('_') + 1, name.lastIndexOf('_'));
  return { _id: name, company, title: relativeTimeFromNow(time), badge: formatDate(time, 'L LT'), description: name };
}
