/**
 * What the client has of the things that menus and buttons lead to. Those that no feature brings show during the
 * development only, where they say so.
 */
import { Injectable, inject } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { DialogService } from '@core/ui/dialog.service';
import { FEATURES, type ModuleKey, rowsOf } from '../utils/feature';
import type { Flows } from '../utils/flows';
import { UtilsService } from '../utils/utils.service';

/**
 * The name of a flow that no feature brings yet. One that is there is called on `UtilsService`, which knows what it takes.
 * Specs that are compiled by themselves know of no flow, and may name any.
 */
type Missing<Name extends string> = string extends keyof Flows ? Name : Name extends keyof Flows ? never : Name;

@Injectable({ providedIn: 'root' })
export class FeatureDirectory {
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly features = inject(FEATURES);
  private readonly pages = this.features.flatMap(({ pages = [] }) =>
    pages.map(({ path = '', canMatch }) => ({ pattern: path.split('/'), isEverywhere: !canMatch })),
  );
  readonly isDevelopment = inject(CoreConfigService).isDevPlatform();

  /** `path` is a page's address below "menu/"; `isEverywhere`: on the web and on the phone. */
  hasPage(path: string, isEverywhere = false): boolean {
    const wanted = path.split('?')[0].split('/');
    const fits = (pattern: string[]): boolean =>
      pattern.every((part, at) => part === wanted[at] || (part[0] === ':' && wanted[at]));
    return this.pages.some(
      (page) => page.pattern.length === wanted.length && fits(page.pattern) && (page.isEverywhere || !isEverywhere),
    );
  }

  canOpen(path: string): boolean {
    return this.isDevelopment || this.hasPage(path);
  }

  /** A flow of `UtilsService`. */
  canCall<Name extends string>(flow: Missing<Name>): boolean {
    return this.isDevelopment || flow in this.utils;
  }

  canLoad(module: ModuleKey): boolean {
    return this.isDevelopment || module in rowsOf(this.features, 'modules');
  }

  async call<Name extends string>(flow: Missing<Name>, ...args: unknown[]): Promise<unknown> {
    const known = (this.utils as unknown as Record<string, ((...given: unknown[]) => unknown) | undefined>)[flow];
    return known ? known.apply(this.utils, args) : this.tellMissing();
  }

  async tellMissing(): Promise<null> {
    await this.dialog.alert('NOTFOUND', 'NOTFOUNDTEXT');
    return null;
  }
}
