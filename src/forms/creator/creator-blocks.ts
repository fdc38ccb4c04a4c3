/**
 * The blocks of a page in the form creator: one for each question, with the conditions on its answer below it, and what
 * these show.
 */
import { type TemplateResult, html, nothing } from 'lit';
import { repeat } from 'lit/directives/repeat.js';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { iconButton } from '@design-system/foundation/fields/icon-button';
import { type ButtonConfig, menuEntry } from '@helpers/actions';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { openActionSheet } from '@design-system/foundation/overlays/presenters';
import { conditionActionItems } from '@models/form-definition/condition-menus';
import { hasEqualChoices, splitConditions } from '@models/form-definition/conditions';
import type { FormCondition, FormField } from '@models/form-definition/definition';
import { slotOf } from '@models/form-definition/fields';
import { type BlockRow, blockRows } from './block-rows';
import { categoryBadge } from '@design-system/widgets/category-badge';
import { isTestable } from './condition-form';
import type { CreatorDraft, FieldTarget } from './creator-draft';
import type { CreatorLogic } from './creator-logic';
import { faultSign, sign } from './sign';
import { dependantMenu, dependantPageMenu, moveMenu } from './creator-menus';
import './zux-form-creator-condition-block';

/** What the blocks need from the form creator. */
export interface BlockHost {
  /**
   * Questions are changed through the methods of the draft, which commit the change themselves, so
   * nothing here calls `commit`.
   */
  readonly draft: CreatorDraft;
  readonly logic: CreatorLogic;
  /**
   * Awaited after a move by keyboard: the grip gets the focus back only when the list has been
   * drawn in its new order.
   */
  readonly updateComplete: Promise<boolean>;
  /**
   * The slot of the question whose settings are unfolded. It has no effect while `selection` is
   * set.
   */
  readonly openSlot?: string;
  /** The slots of the chosen questions; undefined when the author is not choosing any. */
  readonly selection?: ReadonlySet<string>;
  /**
   * Decides about the buttons, icons and menu entries for conditions. The condition rows below a
   * question depend on `logic.isShown` instead.
   */
  readonly hasLogic: boolean;
  readonly isLesson: boolean;
  /**
   * Contains slots as `slotOf` returns them, so look questions up by their slot and not by their
   * name.
   */
  readonly invalidFields: ReadonlySet<string>;
  onHeaderClicked(field: FormField): void;
  onSaveAsTemplate(names: string[]): void;
  onDelete(names: string[]): unknown;
  /**
   * Gets an empty name when a page as a whole is meant.
   */
  revealField(slideIndex: number, name: string): void;
  /**
   * Without this method, or when it returns undefined, the menu of the question has no entry for
   * translation.
   */
  renderTranslation?(field: FormField): ButtonConfig | undefined;
}

/**
 * Takes `currentTarget` from the event at once, because the browser clears it after the handler
 * has run. The menu needs that element as its anchor.
 */
const showMenu = (entries: ButtonConfig[], { currentTarget }: Event): void =>
  void openActionSheet(entries, '', {}, currentTarget as Element, null, 'below');

/** Draws the blocks of the page, but at most `count` questions. */
export function renderBlocks(host: BlockHost, count: number): TemplateResult {
  const blocks = host.draft.page ? blockRows(host.draft.page) : [];
  // Only the first row of a block is compared with `count`, so a block is drawn as a whole or not
  // at all. With a count of 3, a block whose question has index 2 is drawn with all its rows, and
  // one that begins at index 3 is left out.
  const isDrawn = ([first]: BlockRow[]): boolean => first.kind !== 'field' || first.index < count;
  // The slot of its first question is the key of a block, so lit moves the existing elements when
  // the order changes. With that, the grip that was focused before a move is still the same
  // element after it.
  return html`
    ${repeat(
      blocks.filter(isDrawn),
      ([first]) => (first.kind === 'field' ? slotOf(first.field) : undefined),
      (rows) => html`
        <div class="sortable-container">${rows.map((row) => renderRow(host, row))}</div>
      `,
    )}
  `;
}

function renderRow(host: BlockHost, row: BlockRow) {
  if (row.kind === 'field') return renderField(host, row.field, row.index, row.level);
  // An empty `selection` counts as well: the conditions disappear as soon as the author begins to
  // choose, before any question is chosen.
  if (!host.logic.isShown || host.selection) return nothing;
  // Only link rows are left for the last branch. If `BlockRow` gets another kind, this line no
  // longer compiles until that kind is handled.
  const content =
    row.kind === 'condition' ? renderCondition(host, row) : row.kind === 'pages' ? renderPages(host, row) : renderLink(host, row);
  return html`
    <div class="row" style="--level:${row.level}">${content}</div>
  `;
}

/**
 * Draws the frame of a question. The settings are not drawn here: they come from the child element
 * of the host that carries the same slot name, and appear in the `slot` element below.
 */
function renderField(host: BlockHost, field: FormField, index: number, level: number) {
  const { selection, draft } = host;
  const { name, title, icon, category } = field;
  const slot = slotOf(field);
  // While the author is choosing questions, each block is shown closed, even the one that
  // `openSlot` names.
  const isOpen = host.openSlot === slot && !selection;
  const isSelected = selection?.has(slot) ?? false;
  const shown = translateStoredText(title ?? '');
  // Alt with an arrow key moves the question. For other keys `way` is false or undefined, and they
  // keep their usual effect. Alt and ArrowUp give -1, which `moveBy` takes as one place up among
  // the neighbours.
  const move = (event: KeyboardEvent): void => {
    const way = event.altKey && { ArrowUp: -1 as const, ArrowDown: 1 as const }[event.key];
    if (!way) return;
    event.preventDefault();
    // Read before the wait below, since `currentTarget` is null by the time the promise is
    // resolved.
    const grip = event.currentTarget as HTMLElement;
    draft.moveBy(name, way);
    // The moved block keeps the focus.
    void host.updateComplete.then(() => grip.focus());
  };
  // The grip has two roles: it unfolds the settings, or it is a toggle while the author is
  // choosing. `nothing` removes the ARIA attribute of the other role. Closed settings stay in the
  // document, and `inert` keeps them out of reach of the focus and of screen readers.
  return html`
    <article
      class="row block ${isOpen ? 'open' : ''} ${isSelected ? 'selected' : ''} ${title && !host.invalidFields.has(slot) ? '' : 'invalid'}"
      style="--level:${level}"
      data-name=${name}
      data-type=${field.type ?? nothing}
    >
      <header>
        <button
          type="button"
          class="grip"
          aria-expanded=${selection ? nothing : isOpen}
          aria-pressed=${selection ? isSelected : nothing}
          @click=${() => host.onHeaderClicked(field)}
          @keydown=${move}
        >
          ${
            selection
              ? html`
                  <zux-icon
                    name=${isSelected ? 'check' : 'circle'}
                    size="small"
                    color=${isSelected ? 'app-color' : 'stable'}
                  ></zux-icon>
                `
              : nothing
          }
          ${categoryBadge(icon, category, index + 1)}
          <span class="title">${shown || translateKey('WITHOUTTITLE')}</span>
        </button>
        ${selection ? nothing : renderTools(host, field, isOpen)}
      </header>
      <div class="content" ?inert=${!isOpen}>
        <div>
          <slot name=${slot}></slot>
          ${
            isOpen && host.hasLogic && isTestable(field)
              ? html`
                  <footer>
                    <zux-button
                      fill="transparent"
                      color="app-color"
                      title=${translateKey('ADDCONDITIONTOOLTIP')}
                      @click=${() => host.logic.begin(name)}
                    >
                      <zux-icon slot="start" name="condition" size="small"></zux-icon>
                      ${translateKey('ADDCONDITION')}
                    </zux-button>
                  </footer>
                `
              : nothing
          }
        </div>
      </div>
    </article>
  `;
}

function renderTools(host: BlockHost, field: FormField, isOpen: boolean) {
  const { name, title, required, hideMobile, condition } = field;
  const { fieldConditions, restrictionConditions } = splitConditions(condition);
  // Makes the icon that opens a menu of the given conditions, or nothing if there are none.
  const conditionMenu = (icon: string, conditions: FormCondition[]) => {
    if (!host.hasLogic || !conditions.length) return nothing;
    // The icon name also decides what the first callback does: a restriction is opened for
    // editing, while a condition is revealed. The second callback passes page and name, so it
    // means this question and not the whole page.
    const isRestriction = icon === 'restriction';
    const entries = conditionActionItems(
      isRestriction,
      conditions,
      ({ conditionId = '' }) => (isRestriction ? host.logic.editRestriction(conditionId) : host.logic.reveal(conditionId)),
      ({ conditionId = '' }) => host.logic.detach(conditionId, { slideIndex: host.draft.pageIndex, name }),
    );
    return iconButton({
      icon,
      label: translateKey('DISPLAYRESTRICTIONCONDITION'),
      cssClass: 'logic',
      action: (event) => showMenu(entries, event),
    });
  };
  const incomplete = hasEqualChoices(field) ? 'EQUALCHOICES' : 'FIELDINCOMPLETE';
  // A missing title comes before the other faults. Equal choices are only reported when the slot
  // is in `invalidFields` too; a question with a title that is not in there gets no sign.
  const fault = title ? host.invalidFields.has(slotOf(field)) && incomplete : 'WITHOUTTITLE';
  return html`
    ${fault ? faultSign(fault) : nothing} ${conditionMenu('condition', fieldConditions)}
    ${conditionMenu('restriction', restrictionConditions)}
    ${required && !host.isLesson ? sign('mandatory', 'ANSWERREQUIRED', 'danger') : nothing}
    ${hideMobile ? sign('hide', 'HIDDEN', 'text-color') : nothing}
    ${iconButton({ icon: 'more', label: translateKey('MORE'), action: (event) => showMenu(fieldMenu(host, field), event) })}
    ${iconButton({
      icon: isOpen ? 'arrow-up' : 'arrow-down',
      label: translateKey('SETTINGS'),
      skipped: true,
      action: () => host.onHeaderClicked(field),
    })}
  `;
}

/**
 * Called when the menu button is clicked, not when the block is drawn, so the targets for moving
 * come from the pages as they are at that moment.
 */
function fieldMenu(host: BlockHost, field: FormField): ButtonConfig[] {
  const { draft, isLesson } = host;
  const { name, locked } = field;
  const move = { text: translateKey('ZUVEXAMOVE'), icon: 'move' };
  const translation = host.renderTranslation?.(field);
  // Duplicating and moving pass only this name, so follow-up questions of the block stay where
  // they are. Locked questions get no entry for deletion, in line with `CreatorDraft.delete`,
  // which skips them.
  return [
    menuEntry('DUPLICATE', 'duplicate', () => draft.duplicate([name])),
    { ...move, subMenu: moveMenu(draft.slides, [name], (target) => draft.move([name], target)) },
    ...(host.hasLogic
      ? [
          {
            text: translateKey('LOGIC'),
            icon: 'logic',
            separator: true,
            subMenu: [
              menuEntry('CREATECONDITION', 'condition', () => host.logic.begin(name)),
              menuEntry('ADDRESTRICTION', 'restriction', () => host.logic.addRestriction(name)),
            ],
          },
        ]
      : []),
    ...(translation ? [translation] : []),
    ...(isLesson ? [] : [menuEntry('SAVEASTEMPLATE', 'dashboards', () => host.onSaveAsTemplate([name]))]),
    ...(locked ? [] : [menuEntry('DELETE', 'delete', () => host.onDelete([name]))]),
  ];
}

/**
 * Picks the variant of `BlockRow` with the given kind, so that each renderer below can use the
 * properties of its own row.
 */
type RowOf<Kind> = Extract<BlockRow, { kind: Kind }>;

function renderCondition(host: BlockHost, { parent, condition, next }: RowOf<'condition'>) {
  const { draft } = host;
  const { slides, pageIndex } = draft;
  const attach = (target: FieldTarget): void => host.logic.attach(condition, target);
  // The position counts from 1: a condition on the third question of the second page gets "2.3". A
  // changed condition must keep its `_id`, because `changeCondition` finds the one to replace by
  // it.
  return html`
    <zux-form-creator-condition-block
      .condition=${condition}
      .tested=${parent}
      position="${pageIndex + 1}.${(draft.page?.items.indexOf(parent) ?? 0) + 1}"
      ?expandOnLoad=${host.logic.openConditionId === condition._id}
      .fieldMenu=${() => dependantMenu(slides, condition, attach)}
      .pageMenu=${() => dependantPageMenu(slides, condition, attach)}
      data-condition=${condition._id ?? nothing}
      @conditionChanged=${({ detail }: CustomEvent<{ condition: FormCondition }>) => draft.changeCondition(detail.condition)}
      @newConditionalFieldClicked=${() => host.logic.addField(condition, next)}
      @deleteCondition=${() => host.logic.delete(condition._id ?? '')}
    ></zux-form-creator-condition-block>
  `;
}

/** The cross beside a question or page that a condition shows. It removes the condition from it. */
const cross = (action: () => unknown) => iconButton({ icon: 'cross', label: translateKey('REMOVE'), action });

/**
 * The question may be on another page than the condition, so its own page index goes to both
 * `revealField` and `detach`.
 */
const renderLink = (host: BlockHost, { field, at, condition }: RowOf<'link'>) => html`
  <div class="link">
    <button type="button" class="grip" @click=${() => host.revealField(at.slideIndex, field.name)}>
      ${categoryBadge(field.icon, field.category)}
      <span class="title">${translateStoredText(field.title ?? '')}</span>
      <span class="place">${translateKey('ZUVEXAPAGE')} ${at.slideIndex + 1}</span>
      <zux-icon name="view" size="small"></zux-icon>
    </button>
    ${cross(() => host.logic.detach(condition._id ?? '', { slideIndex: at.slideIndex, name: field.name }))}
  </div>
`;

/**
 * One row stands for all pages that the condition shows, and gives one entry for each. `detach`
 * gets no name here, which means the page itself and not one of its questions.
 */
const renderPages = (host: BlockHost, { condition, pages }: RowOf<'pages'>) =>
  pages.map(
    (slideIndex) => html`
      <div class="link">
        <button type="button" class="grip" @click=${() => host.revealField(slideIndex, '')}>
          ${categoryBadge('pages', 'page')}
          <span class="title">${translateStoredText(host.draft.slides[slideIndex].title ?? '')}</span>
          <span class="place">${translateKey('ZUVEXAPAGE')} ${slideIndex + 1}</span>
        </button>
        ${cross(() => host.logic.detach(condition._id ?? '', { slideIndex }))}
      </div>
    `,
  );
