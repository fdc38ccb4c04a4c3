/**
 * One record as a card. Every list, board, table cell and picker shows its records through this element: it makes the
 * entry of a record once, draws the card that the list asks for, and passes on what happens there.
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import type { EntityAction } from '@helpers/actions';
import type { DateInput } from '@helpers/dates';
import { readSession } from '@helpers/host-bridge';
import { baseStyles } from '../foundation/theme/base-styles';
import { css } from '../foundation/theme/css';
import { type CardIconDefinition, actionsFor, iconsFor } from './card-actions';
import type { CardEntry } from './card-entry';
import { ClassedElement } from './classed-element';
import type { CustomModel } from './entries/custom-model-entry';
import { toListEntry } from './entries/list-entry';
import { withoutDay } from './entries/without-day';
import { type AnyRecord, fallbackText } from './entries/record-parts';
import { namedElement } from './late-element';
import './list/zux-card-list';
import './placeholder/zux-card-placeholder';
import type { OtherCard } from './card-view';
import { renderSelectedValue } from './selected-value';

/** Properties that change only how the card is drawn: its entry stays the same. */
const LOOKS: PropertyKey[] = ['selected', 'isLast', 'index', 'isSelectionMode', 'isCollapsed'];

const loadOtherCards = () => import('./other-cards');
let otherCards: Awaited<ReturnType<typeof loadOtherCards>> | undefined;

/** The records whose figures are folded: lists and maps draw only near cards, and these again when they come back. */
const foldedInLists = new WeakSet<object>();
export const foldedOnMaps = new WeakSet<object>();

@customElement('zux-entity')
export class ZuxEntityComponent extends ClassedElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        min-width: 0;
      }
      .tile,
      .person {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        min-width: 0;
      }
      .tile {
        flex-direction: column;
        text-align: center;
      }
    `,
  ];

  @property({ attribute: false }) item?: unknown;
  @property() displayType?: string;
  /** Usually the name of the record's collection. */
  @property() entityType?: string;
  @property({ attribute: false }) customModel?: CustomModel | null;
  @property() direction?: string;
  @property() extraClass = '';
  /** Shows on the card what people have answered in the mission. */
  @property({ type: Boolean }) showsAnswers = false;
  @property({ type: Number }) index = 0;
  @property({ type: Boolean }) isGridCell = false;
  @property({ type: Boolean }) isFramed = false;
  /** The day that stands as a heading above the card. */
  @property({ attribute: false }) day?: DateInput | null;
  /** The store stands as a heading above the card, so the card does not name it. */
  @property({ attribute: false }) isOfOneStore = false;
  @property({ type: Boolean }) isLast = false;
  @property({ type: Boolean }) isSelectionMode = false;
  /** Whether the card gets a tick box where several records can be chosen; cards that are a picture have a box of their own. */
  @property({ attribute: false }) isSelectable = true;
  @property({ type: Boolean }) isCollapsible = false;
  @property({ type: Boolean }) isHistory = false;
  @property({ type: Boolean }) selected = false;
  @property() lessonState?: string;

  // What is offered on the record
  @property({ attribute: false }) secondaryActions?: EntityAction[] | null;
  /** The row itself shows these actions, in a menu. */
  @property({ type: Boolean }) secondaryActionsDropdown = false;
  @property({ attribute: false }) icons?: CardIconDefinition[] | null;
  @property({ attribute: false }) topActions?: CardIconDefinition[] | null;
  @property({ attribute: false }) bottomActions?: CardIconDefinition[] | null;

  // Media and courses
  @property() displaySize?: string;
  @property({ type: Boolean }) useCellOverlay = false;
  @property({ type: Boolean }) profileSummary = false;

  // Chosen values
  @property({ type: Boolean }) readonly = false;
  @property({ type: Boolean }) clearable = false;
  @property({ type: Boolean }) useTranslate = false;
  @property({ type: Boolean }) forceText = false;
  @property({ attribute: false }) columnDefinition?: { name?: string } | null;
  @property({ attribute: false }) valuesColor?: { key?: unknown; value?: string } | null;

  /** Reported by the card of a map. */
  @state() private isCollapsed?: boolean;
  private entry?: CardEntry;

  protected override hostClasses() {
    return { collapsed: this.isCollapsed === true, open: this.isCollapsed === false };
  }

  protected override willUpdate(changed: PropertyValues): void {
    super.willUpdate(changed);
    // An update without a changed property means that the language has changed.
    if (!changed.size || [...changed.keys()].some((name) => !LOOKS.includes(name))) this.entry = undefined;
  }

  protected override render() {
    const { item } = this;
    if (item === undefined || item === null || item === '') {
      return html`
        <div></div>
      `;
    }
    return this.renderInner();
  }

  renderInner() {
    const { displayType = '', entityType, item } = this;
    if (displayType === 'card-tag' || displayType === 'card-tag-single') return this.renderChosen();
    const isMap = displayType === 'card-map';
    if (!isMap && displayType !== 'card-list' && displayType !== 'card-default') return this.renderOther(displayType);
    const classes = this.cardClasses();
    if (entityType === 'lessons') {
      return this.renderLate('zux-card-lesson', {
        entry: this.item,
        lessonState: this.lessonState,
        className: classes.join(' '),
      });
    }
    const entry = (this.entry ??= this.rowEntry(isMap));
    if (isMap || this.isCollapsible) {
      const record = item as object;
      const folded = isMap ? foldedOnMaps : foldedInLists;
      const isCollapsed = folded.has(record);
      const whenCollapsed = (isFolded: boolean): void => {
        this.isCollapsed = isFolded;
        folded[isFolded ? 'add' : 'delete'](record);
      };
      const listeners = { listCollapsed: ({ detail }: CustomEvent) => this.emit('collapsed', detail) };
      return this.renderLate(
        'zux-card-list-collapsible',
        { entry, isCollapsed, whenCollapsed, className: classes.join(' ') },
        { listeners },
      );
    }
    return html`
      <zux-card-list class=${classes.join(' ')} .entry=${entry}></zux-card-list>
    `;
  }

  private rowEntry(isMap: boolean): CardEntry {
    const { item, secondaryActions, isGridCell, isCollapsible } = this;
    return {
      ...withoutDay(this.listEntry(), this.day),
      isGridCell,
      ...((isMap || isCollapsible) && { isMap, isCollapsible: true }),
      ...(this.secondaryActionsDropdown && { actions: actionsFor(secondaryActions, item) }),
      ...this.offers(),
    };
  }

  private offers(): Pick<CardEntry, 'icons' | 'topActions' | 'bottomActions'> {
    const [icons, topActions, bottomActions] = [this.icons, this.topActions, this.bottomActions].map((definitions) =>
      iconsFor(definitions, this.item),
    );
    return { icons, topActions, bottomActions };
  }

  /** Imported records may hold anything: one that cannot be read still has its row. */
  private listEntry(): CardEntry {
    try {
      const item = this.isOfOneStore ? { ...(this.item as AnyRecord), location: null, address: null } : this.item;
      const entry = toListEntry(item, this.entityType, this.customModel);
      return this.entityType === 'missions' && !this.showsAnswers ? { ...entry, uiFields: undefined } : entry;
    } catch (error) {
      reportError(error);
      return { heading: fallbackText(this.item) };
    }
  }

  /** All classes for the card: where the record stands, what it is, and what others have set on this element. */
  private cardClasses(): string[] {
    const { item, entityType, customModel } = this;
    const { _id, extraClasses } = item as AnyRecord;
    const classes: unknown[] = [
      typeof _id === 'string' && _id.startsWith('offline_') && 'offline',
      this.isFramed && 'framed',
      readSession<{ isExternal?: boolean }>()?.isExternal && 'external',
      this.isGridCell && 'grid-cell',
      extraClasses,
      this.direction === 'horizontal' && 'horizontal',
      customModel?._id && 'custom-model',
      this.displayType === 'card-map' && 'map',
      this.isSelectionMode && 'selection-mode',
      this.isLast && 'last',
      this.isHistory && 'history',
      this.selected && 'selected',
      entityType || 'simple',
      this.extraClass,
      ...this.givenClasses,
    ];
    return [...new Set(classes.flatMap((names) => (typeof names === 'string' ? names.split(' ') : [])))].filter(Boolean);
  }

  /** The grey shape that the list has shown until now stays until the card's code is there, too. */
  private renderAwaited() {
    return html`
      <zux-card-placeholder .displayType=${this.displayType} .entityType=${this.entityType}></zux-card-placeholder>
    `;
  }

  private renderLate(tag: string, properties: AnyRecord, { content, listeners }: Partial<OtherCard> = {}) {
    return namedElement(tag, properties, { placeholder: this.renderAwaited(), content, listeners });
  }

  private renderOther(displayType: string) {
    if (!otherCards) {
      void loadOtherCards().then((loaded) => {
        otherCards = loaded;
        this.requestUpdate();
      }, reportError);
      return this.renderAwaited();
    }
    const classes = this.cardClasses();
    const card = otherCards.cardFor(displayType)({
      item: this.item as AnyRecord,
      entityType: this.entityType ?? '',
      customModel: this.customModel,
      classes: new Set(classes),
      index: this.index,
      isGridCell: this.isGridCell,
      profileSummary: this.profileSummary,
      selected: this.selected,
      isSelectable: this.isSelectable,
      displaySize: this.displaySize,
      useCellOverlay: this.useCellOverlay,
      secondaryActions: this.secondaryActions,
      offers: this.offers(),
      host: this,
    });
    if (!card) return nothing;
    if (!('tag' in card)) return card;
    const className = [...classes, card.classes].join(' ');
    return this.renderLate(card.tag, { ...card.properties, className }, card);
  }

  private renderChosen() {
    const { item, entityType, customModel, clearable, useTranslate, forceText } = this;
    return renderSelectedValue({
      item,
      entityType,
      customModel,
      clearable,
      useTranslate,
      forceText,
      isSingle: this.displayType === 'card-tag-single',
      readonly: this.readonly || this.isHistory,
      fieldName: this.columnDefinition?.name,
      color: this.valuesColor?.value,
      isSmall: this.has('autocomplete-web-display'),
      isPicked: this.has('autocomplete'),
      remove: () => this.emit('closed'),
    });
  }
}
