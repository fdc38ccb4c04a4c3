/** The user's settings for the client. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { LogService } from '@core/services/log.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import type { SessionUser } from '@core/session/session-state';
import { isBigFonts, setBigFonts } from '@helpers/big-fonts';
import { changedValues } from '@helpers/objects';
import { TEXT_LANGUAGES } from '@helpers/text-languages';
import { modalAnimations } from '@helpers/modal-animation';
import type { FormPage } from '@forms/engine/form-options';
import { firstValueFrom } from 'rxjs';
import { FormThenSave } from '../dialogs/form-then-save';
import { nameOfLanguage } from '../login/login-languages';
import { UtilsService } from '../utils/utils.service';

/** Settings that are switched on for slow devices until the user changes them. */
const ON_SIMPLE_DEVICES = ['enableLowPerformanceCamera', 'enableVirtualScroll'];

@Injectable({ providedIn: 'root' })
export class SettingsFlows {
  private readonly utils = inject(UtilsService);
  private readonly session = inject(SessionService);
  private readonly authentication = inject(AuthenticationService);
  private readonly broker = inject(BrokerService);
  private readonly translate = inject(TranslateService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly formThenSave = inject(FormThenSave);
  private readonly log = inject(LogService);

  async showUserSettings(host?: HTMLElement): Promise<void> {
    const data = await this.utils.loadOrTell(() => this.getUserSettings());
    if (!data) return;
    const options = {
      collectionName: 'UserSettingsForm',
      title: 'SETTINGS',
      noTenant: true,
      // An administrator who acts as another user can't change that user's settings.
      readonly: this.authentication.isImpersonating(),
      height: 'medium' as const,
      ...(!this.coreConfig.isWeb() && { slidesTransform: withVisibleHelp }),
    };
    const form = { data, options, topLeftIcon: 'left', ...(host && { host }) };
    await this.formThenSave.open(form, (chosen: SessionUser) => this.saveUserSettings(chosen, data));
  }

  /** The user's settings, with those that are on by default on simple devices. */
  async getUserSettings(): Promise<SessionUser | null> {
    const user = await this.readUser();
    const assumed = ON_SIMPLE_DEVICES.filter((name) => user?.['isLowEndDevice'] === true && user[name] == null);
    return user && { ...user, ...Object.fromEntries(assumed.map((name) => [name, true])) };
  }

  /** Saves what differs from `before` only: others may have changed the rest since it was read. */
  async saveUserSettings(chosen: SessionUser, before: SessionUser): Promise<SessionUser | null> {
    const { _id } = before;
    const changes = changedValues(chosen, before);
    const saved = await firstValueFrom(
      this.authentication.updateProfile({ ...changes, _id }, false, ['_id', ...Object.keys(changes)]),
    );
    if (saved) await this.apply(saved);
    return saved;
  }

  /** Opens the form of the user's own profile. Answers the saved record, or null when nothing was saved. */
  async showProfileEdit(host?: HTMLElement, title = 'PROFILEEDIT'): Promise<SessionUser | null> {
    const data = await this.utils.loadOrTell(() => this.readUser());
    if (!data) return null;
    const slidesTransform = (pages: FormPage[]): FormPage[] => {
      const fixed = this.authentication.isAdmin() ? IN_LISTS : [...IN_LISTS, 'managerGroups'];
      const own = pages.map((page) => withFixed(page, fixed));
      return this.coreConfig.isWeb() ? own : onOnePage(own);
    };
    const options = { collectionName: 'user', title, slidesTransform };
    const form = { data, options, topLeftIcon: host ? 'left' : 'close', ...(host && { host }) };
    return this.formThenSave.open(form, (changed: SessionUser) => this.saveUserSettings(changed, data));
  }

  async changeLanguage(host?: HTMLElement): Promise<void> {
    const codes = [...TEXT_LANGUAGES, ...(this.authentication.isAdmin() ? ['key'] : [])];
    const items = codes.map((_id) => ({ _id, title: nameOfLanguage(_id) }));
    const current = this.translate.getCurrentLanguage();
    const chosen = await this.utils.showEntityGrid({
      items,
      initialSelection: items.find(({ _id }) => _id === current),
      entityType: 'language',
      host,
      displayType: 'card-list',
      title: 'LANGUAGE',
      multiple: false,
      required: true,
      keepSelection: true,
      forceLocal: true,
      closeIcon: this.coreConfig.isWeb() ? 'close' : 'left',
      ...modalAnimations('X', true),
    });
    const language = (chosen?.data as { _id?: string } | undefined)?._id;
    if (!language || language === current) return;
    const { user } = this.session;
    // What tells the backend of this device meanwhile must not send the former one.
    this.translate.rememberLanguage(language);
    if (user) {
      this.session.user = { ...user, language };
      this.session.syncTranslationsLastDate = null;
      await this.saveLanguage(user._id, language);
    }
    await this.switchTo(language);
  }

  private readUser(): Promise<SessionUser | null> {
    return firstValueFrom(this.broker.getById<SessionUser>('user', this.session.userId ?? ''));
  }

  private async apply({ useBigFonts, language }: SessionUser): Promise<void> {
    if (typeof useBigFonts === 'boolean' && useBigFonts !== isBigFonts()) setBigFonts(useBigFonts);
    if (language && language !== this.translate.getCurrentLanguage()) await this.switchTo(language);
  }

  private async saveLanguage(_id: string, language: string): Promise<void> {
    const saving = this.authentication.updateProfile({ _id, language }, true, ['_id', 'language']);
    await firstValueFrom(saving).catch((error: unknown) => this.log.error('The language is not saved.', error));
  }

  /** Changes the language. When its texts can't be loaded now, the next start loads them. */
  private async switchTo(language: string): Promise<void> {
    this.translate.rememberLanguage(language);
    await this.translate
      .setLanguage(language)
      .catch((error: unknown) => this.log.error('The texts of the language do not load.', error));
  }
}

/** Shows help texts below the titles of fields, as a phone has no pointer to rest on a help icon. */
const withVisibleHelp = (pages: FormPage[]): FormPage[] =>
  pages.map((page) => ({
    ...page,
    items: page.items.map((field) => (field.helpBeneath ? { ...field, showHelpBeneathTitle: true } : field)),
  }));

/** Roles and groups are given in the lists of administrators, which also tell the groups of it. */
const IN_LISTS = ['aclRoleRef', '_acl.groups.r'];
const withFixed = (page: FormPage, names: readonly string[]): FormPage => ({
  ...page,
  items: page.items.map((field) =>
    names.includes(field.name ?? '') ? { ...field, readonly: true, helpBeneath: undefined } : field,
  ),
});

const onOnePage = (pages: FormPage[]): FormPage[] => [{ ...pages[0], title: '', items: pages.flatMap(({ items }) => items) }];
