/** The backlog of a board: cards that were put aside, in groups. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, effect, inject, input, output, signal, untracked } from '@angular/core';
import { orWithoutNetwork } from '@core/data/failures';
import { TranslatePipe } from '@core/services/translate.pipe';
import { TranslateService } from '@core/services/translate.service';
import { DialogService } from '@core/ui/dialog.service';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { escapeMarkup } from '@helpers/escape-markup';
import { generateUniqueId } from '@helpers/ids';
import '@design-system/widgets/overlays/zux-failure';
import type { Section, SectionItem, SectionItemMove } from '@design-system/widgets/sections/section-list-types';
import '@design-system/widgets/sections/zux-section-list';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { defer, firstValueFrom } from 'rxjs';
import { BoardSync } from './board-sync';
import type { BacklogGroup, Board, KanbanCard } from './board-types';
import { KanbansService } from './kanbans.service';

/** Cards stand in the order in which they were made, and those that somebody has moved between two others. */
const placeOf = ({ backlogPlace, _ect }: KanbanCard): number => backlogPlace ?? Number(new Date(_ect ?? 0));

@Component({
  selector: 'app-board-backlog',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-button color="app-color" size="small" (click)="cardWanted.emit()">
      <zux-icon slot="start" name="plus" size="small" />
      {{ 'NEWISSUES' | translate }}
    </zux-button>
    @if (isMissing()) {
      <zux-failure (retry)="load()" />
    }
    <zux-section-list
      isOwner
      [sections]="sections()"
      [disableBatchActions]="true"
      [itemActions]="backlogActions"
      (sectionRenamed)="onGroupRenamed($event.detail)"
      (sectionDeleted)="onGroupDeleted($event.detail)"
      (sectionOrderChanged)="onGroupOrderChanged($event.detail)"
      (itemOrderChanged)="onBacklogCardMoved($event.detail)"
      (itemClicked)="cardOpened.emit($event.detail.data)"
    />
  `,
  styles: `
    zux-button {
      margin-bottom: var(--spacing-16);
    }
  `,
})
export class BoardBacklogComponent {
  /** The cards are read again each time the board's record changes. */
  readonly board = input.required<Board>();
  /** Shows a loader while something is being done, and an error when it fails; the answer is nothing then. */
  readonly busy = input.required<<T>(work: () => Promise<T>) => Promise<T | undefined>>();
  readonly cardOpened = output<KanbanCard>();
  readonly cardSentBack = output<KanbanCard>();
  /** The user wants a new card. */
  readonly cardWanted = output<void>();

  protected readonly sections = signal<Section[]>([]);
  /** There is no network, and the device does not have the backlog. */
  protected readonly isMissing = signal(false);
  private shownId?: string;
  private readonly sync = inject(BoardSync);
  private readonly kanbans = inject(KanbansService);
  private readonly translate = inject(TranslateService);
  private readonly dialog = inject(DialogService);
  private readonly formThenSave = inject(FormThenSave);

  protected readonly backlogActions = [
    { text: 'DETAILS', icon: 'info', handler: ({ data }: SectionItem) => this.cardOpened.emit(data as KanbanCard) },
    { text: 'SENDBACKTOBOARD', icon: 'undo', handler: ({ data }: SectionItem) => this.cardSentBack.emit(data as KanbanCard) },
  ];

  constructor() {
    effect(() => {
      this.board();
      untracked(() => void this.load());
    });
  }

  async load(): Promise<void> {
    const board = this.board();
    const reading = defer(() => Promise.all([this.kanbans.getBacklogData(board._id), this.kanbans.getGroups(board._id)]));
    const read = await this.busy()(() => firstValueFrom(reading.pipe(orWithoutNetwork(null))));
    if (board._id !== this.board()._id) return;
    // What is shown of this board stays.
    if (this.shownId !== board._id) this.sections.set([]);
    this.isMissing.set(read === null && !this.sections().length);
    if (!read) return;
    this.shownId = board._id;
    const [cards, groups] = read;
    const itemsOf = (uid?: string): SectionItem[] =>
      cards
        .toSorted((one, other) => placeOf(one) - placeOf(other))
        .filter(({ backlogGroup }) => (groups.some(({ id }) => id === backlogGroup) ? backlogGroup === uid : !uid))
        .map((data) => ({
          _id: data._id,
          title: escapeMarkup(data.title ?? data.mission.title ?? ''),
          data,
          isSelectable: false,
          ...(data.user && { user: data.user as SectionItem['user'] }),
        }));
    this.sections.set([
      { title: this.translate.get('BACKLOG'), isSortable: false, hasActions: false, items: itemsOf() },
      ...groups.map(({ id, name }) => ({ uid: id, title: name, isSortable: true, hasActions: true, items: itemsOf(id) })),
    ]);
  }

  async onCreateBacklogGroup(): Promise<void> {
    const board = this.board();
    const id = generateUniqueId();
    const group = await this.formThenSave.rename([this.translate.get('TITLE')], async (name) => {
      const added = { id, name };
      const place = (groups: BacklogGroup[]): BacklogGroup[] => [...groups.filter((one) => one.id !== id), added];
      await this.kanbans.changeBoard(board._id, 'backlogGroups', place);
      return added;
    });
    if (!group) return;
    await this.load();
    this.sync.share('backlogGroupCreated', group);
  }

  protected async onGroupDeleted({ uid, items }: Section): Promise<void> {
    if (items?.length) return void (await this.dialog.alert(this.translate.get('CANNOTDELETENONEMPTYGROUP')));
    await this.changeGroups((groups) => groups.filter(({ id }) => id !== uid));
    this.sync.share('backlogChanged', undefined);
  }

  protected async onGroupRenamed({ uid, title }: { uid?: string; title: string }): Promise<void> {
    await this.changeGroups((groups) => groups.map((group) => (group.id === uid ? { ...group, name: title } : group)));
    this.sync.share('backlogChanged', undefined);
  }

  /** The first section has the cards without a group, so the groups begin after it. */
  protected async onGroupOrderChanged({ indexFrom, indexTo }: { indexFrom: number; indexTo: number }): Promise<void> {
    if (indexFrom === indexTo) return;
    await this.changeGroups((groups) => {
      const [moved] = groups.slice(indexFrom - 1, indexFrom);
      return moved ? groups.toSpliced(indexFrom - 1, 1).toSpliced(indexTo - 1, 0, moved) : groups;
    });
    this.sync.share('backlogChanged', undefined);
  }

  protected async onBacklogCardMoved({ item, sectionFrom, sectionTo, indexFrom, indexTo }: SectionItemMove): Promise<void> {
    if (sectionFrom.uid === sectionTo.uid && indexFrom === indexTo) return;
    const card = item['data'] as KanbanCard;
    const places = (sectionTo.items ?? []).map(({ data }) => placeOf(data as KanbanCard));
    const after = places[indexTo + 1] ?? (places[indexTo - 1] ?? placeOf(card)) + 1;
    const backlogPlace = ((places[indexTo - 1] ?? after - 1) + after) / 2;
    const moved = { backlogGroup: sectionTo.uid ?? null, backlogPlace };
    if (await this.busy()(async () => (await this.kanbans.saveCardValues(card._id, moved), true))) {
      this.sync.share('backlogChanged', undefined);
    }
    await this.load();
  }

  private async changeGroups(change: (groups: BacklogGroup[]) => BacklogGroup[]): Promise<void> {
    const board = this.board();
    await this.busy()(() => this.kanbans.changeBoard(board._id, 'backlogGroups', change));
    await this.load();
  }
}
