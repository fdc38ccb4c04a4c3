/**
 * A menu beside a page with which people filter its content: by groups, hashtags, or what is the user's own. Either one
 * entry can be chosen or several together; choosing an entry again removes it.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, Injectable, computed, inject, input, signal } from '@angular/core';
import type { Where } from '@contract/wire';
import type { TagCount } from '@core/data/broker-options';
import type { GroupCount } from '@core/services/feeds/feeds.service';
import { DialogService } from '@core/ui/dialog.service';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import '@design-system/widgets/menus/zux-side-menu-tree';
import type { SideMenuTreeItem } from '@design-system/widgets/menus/zux-side-menu-tree';
import { asTitle } from '@helpers/texts';
import { UtilsService } from '../utils/utils.service';

export interface SideMenuItem extends SideMenuTreeItem {
  /** Either filters the list of the page … */
  filter?: Where;
  /** … or opens another list. When that is closed, the entry is no longer chosen. */
  open?: () => Promise<ZuxIonModal | null>;
}

export interface SideMenuSection {
  title: string;
  subItems: readonly SideMenuItem[];
  /** A dialog with all entries, for which it gives the title. */
  all?: { title: string; collectionName: string };
}

interface Choice {
  /** The number of the section and the id or text of the entry. They stay the same when the menu is read again. */
  section: number;
  key: string;
  item: SideMenuItem;
}

const keyOf = ({ _id, text }: SideMenuItem): string => _id ?? text;

type Counted = (total: number) => string;

/** The section with groups that have something on the page, each with the number of items. */
export const groupSection = (groups: readonly GroupCount[], say: Counted): SideMenuSection => ({
  title: 'GROUPS',
  subItems: groups.flatMap(({ _id, total, title, icon }): SideMenuItem[] =>
    title
      ? [
          {
            _id,
            text: asTitle(title),
            subheadings: [say(total)],
            filter: { group: { inq: [_id] } },
            avatar: { iconText: title, size: 'small', imgSrc: icon?._downloadURL },
          },
        ]
      : [],
  ),
  all: { title: 'ALLGROUPS', collectionName: 'groups' },
});

export const hashtagSection = (tags: readonly TagCount[], say: Counted): SideMenuSection => ({
  title: 'HASHTAGS',
  subItems: tags.map(({ tag, count }) => ({
    text: tag,
    icon: { name: 'hashtag' },
    subheadings: [say(count)],
    filter: { tags: { in: [tag] } },
  })),
  all: { title: 'ALLHASHTAGS', collectionName: 'hashtags' },
});

@Injectable()
export class FilterMenu {
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  /** The element in which the dialogs of the menu open. */
  host?: Element | null;

  readonly sections = signal<readonly SideMenuSection[]>([]);
  /** Whether several entries can be chosen together. */
  isMultiple = false;
  private readonly choices = signal<readonly Choice[]>([]);
  readonly chosen = computed(() => this.choices().at(-1));
  /** The filter of the chosen entry; undefined while the page shows everything or another list is open. */
  readonly customFilter = computed(() => this.chosen()?.item.filter);
  /** The filters of all chosen entries. */
  readonly customFilters = computed(() => this.choices().flatMap(({ item }) => item.filter ?? []));
  private opened?: ZuxIonModal | null;

  setSection(index: number, section: SideMenuSection): void {
    this.sections.update((sections) => Object.assign([...sections], { [index]: section }));
  }

  selectedIndexesOf(section: number): number[] {
    const keys = this.choices().flatMap((choice) => (choice.section === section ? choice.key : []));
    return (this.sections()[section]?.subItems ?? []).flatMap((item, index) => (keys.includes(keyOf(item)) ? index : []));
  }

  async choose(section: number, item: SideMenuItem | undefined): Promise<void> {
    if (!item) return;
    const key = keyOf(item);
    const before = this.choices();
    const others = before.filter((choice) => choice.section !== section || choice.key !== key);
    const isTakenBack = others.length < before.length;
    const choice: Choice = { section, key, item };
    if (this.isMultiple) return this.choices.set(isTakenBack ? others : [...others, choice]);
    this.release();
    if (isTakenBack) return;
    this.choices.set([choice]);
    const opened = await item.open?.();
    if (!opened) return;
    // The user has chosen something else before the list opened.
    if (this.chosen() !== choice) return void opened.dismiss();
    this.opened = opened;
    void opened.onDidDismiss(() => this.chosen() === choice && this.release());
  }

  /** Removes the choice, so that the page shows everything. */
  release(): void {
    const { opened } = this;
    this.opened = undefined;
    this.choices.set([]);
    void opened?.dismiss();
  }

  async showAll(section: number): Promise<void> {
    const { subItems = [], all } = this.sections()[section] ?? {};
    if (!all) return;
    const items = subItems.map((item) => ({ _id: keyOf(item), title: item.text, text: item.subheadings?.[0] }));
    await this.utils.showEntityGrid({
      items,
      forceLocal: true,
      collectionName: all.collectionName,
      title: all.title,
      host: this.host,
      hideSave: true,
      hideAdvancedFilters: true,
      hideTotal: true,
      showSearch: false,
      hideTags: true,
      closeIcon: 'left',
      cssClass: 'medium-width',
      extraClass: 'fullscreen with-padding bold-heading',
      itemHandler: (row: { _id: string }) => {
        void this.dialog.modalDismissLatest();
        void this.choose(
          section,
          subItems.find((item) => keyOf(item) === row._id),
        );
      },
    });
  }
}

/** The number of entries in a section; all others are in its dialog. */
const SHOWN = 5;

@Component({
  selector: 'app-filter-menu',
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    @for (section of menu().sections(); track $index) {
      @if (section && section.subItems.length) {
        <zux-side-menu-tree
          [mainTitle]="section.title"
          [subItems]="section.subItems"
          [truncationNumber]="section.all ? shown : 0"
          [selectedItems]="menu().selectedIndexesOf($index)"
          [itemHandler]="chooserOf($index)"
          [bottomActionHandler]="section.all && section.subItems.length > shown ? allOf($index) : undefined"
        />
      }
    }
  `,
  styles: `
    :host {
      display: grid;
      align-content: start;
      gap: var(--spacing-16);
    }
  `,
})
export class FilterMenuComponent {
  readonly menu = input.required<FilterMenu>();
  protected readonly shown = SHOWN;

  protected readonly chooserOf = (section: number) => (index: number) =>
    void this.menu().choose(section, this.menu().sections()[section]?.subItems[index]);
  protected readonly allOf = (section: number) => () => void this.menu().showAll(section);
}
