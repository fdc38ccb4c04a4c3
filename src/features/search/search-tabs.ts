/** The tabs of the search, and the words for which the user has searched lately. */
import { Injectable, inject } from '@angular/core';
import { LocalStorageService } from '@core/services/local-storage.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import type { Permission } from '@contract/permissions';
import { SessionService } from '@core/session/session.service';
import type { EntitySearchTab } from '@grid/search/zux-entity-search';
import { UtilsService } from '@shell/utils/utils.service';

/**
 * Lists of texts by the id of their tab. A tab that was never used has no entry.
 */
type Recents = Partial<Record<string, string[]>>;

const MOST_RECENTS = 10;

/**
 * The words are kept on the device in one object for each user. It is read again for every change,
 * so this service holds no copy that could become outdated.
 */
@Injectable({ providedIn: 'root' })
export class SearchTabs {
  private readonly translate = inject(TranslateService);
  private readonly storage = inject(LocalStorageService);
  private readonly session = inject(SessionService);
  private readonly authentication = inject(AuthenticationService);
  private readonly utils = inject(UtilsService);

  /** A tab for everything, and one for each kind of record that the user may see. */
  async get(): Promise<EntitySearchTab[]> {
    // Loaded when the tabs are needed, so that the models are not part of the code that this
    // service brings along.
    const { ModelRegistry } = await import('@models');
    const can = this.authentication.getPermissions();
    // The order here is the order of the tabs. A kind without a permission is open to everyone.
    const kinds: [collectionName: string, title: string, permission: Permission | undefined][] = [
      ['missions', 'MISSIONS', 'canViewLocationDetailTabs'],
      ['locations', 'LOCATIONS', 'canViewLocationDetailTabs'],
      ['files', 'FILES', 'canViewDocuments'],
      ['user', 'USERS', undefined],
      ['feeds', 'FEEDS', 'canViewFeed'],
      ['plans', 'PLANS', 'canViewMicrolearning'],
      ['questions', 'QUESTIONS', 'canViewQuestion'],
    ];
    const recents = this.recents;
    const isAdmin = this.authentication.isAdmin();
    // The general tab has no `collectionName`, by which the search page recognises it. Kinds that
    // nothing can open are left out, since their results would lead nowhere.
    return [
      { id: 'general', title: this.translate.get('ALL'), emptyState: 'filter', recents: recents['general'] },
      ...kinds
        .filter(([, , permission]) => !permission || can[permission])
        .filter(([name]) => this.utils.openerOf(name))
        .map(([collectionName, title]) => ({
          id: collectionName,
          title: this.translate.get(title),
          collectionName,
          recents: recents[collectionName],
          fields: ModelRegistry.getFilterableFields(collectionName, undefined, undefined, isAdmin) as EntitySearchTab['fields'],
        })),
    ];
  }

  /** Puts the latest text first, and keeps each text once. */
  remember(tab: EntitySearchTab, text: string): void {
    // If c is searched again, a, b, c becomes c, a, b. Texts are compared exactly, so a different
    // capital makes a new entry. An eleventh text pushes out the oldest.
    this.keep(tab, [text, ...(tab.recents ?? []).filter((recent) => recent !== text)].slice(0, MOST_RECENTS));
  }

  forget(tab: EntitySearchTab): void {
    this.keep(tab, []);
  }

  /**
   * Changes the given tab in place, so a page that holds the same object has the new texts at
   * once. The lists of the other tabs are written back as they were stored.
   */
  private keep(tab: EntitySearchTab, texts: string[]): void {
    tab.recents = texts;
    this.storage.setObject(this.key, { ...this.recents, [tab.id]: texts });
  }

  private get recents(): Recents {
    return this.storage.getObject<Recents>(this.key) ?? {};
  }

  /**
   * The user's id keeps the words of people who share a device apart.
   */
  private get key(): string {
    return `search.recents.${this.session.userId ?? ''}`;
  }
}
