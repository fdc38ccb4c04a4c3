/**
 * Tells which pages and flows this client has, so that menus leave out all others. During development missing ones are
 * shown, and say that they are missing.
 */
import { Injectable, inject } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { DialogService } from '@core/ui/dialog.service';
import { FEATURES, type ModuleKey, rowsOf } from '../utils/feature';
import type { Flows } from '../utils/flows';
import { UtilsService } from '../utils/utils.service';

/**
 * The name of a flow that no feature has. Existing flows are called on `UtilsService` instead, which checks their arguments.
 * In specs that are compiled alone no flow is known, so every name is allowed.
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

  /** Whether a page exists. `path` is its address below "menu/"; `isEverywhere` asks for one that both layouts have. */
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

  /** Whether `UtilsService` has this flow. */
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
