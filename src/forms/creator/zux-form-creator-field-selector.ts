/** The palette of an editor: blocks in categories, which the author drags onto a page or adds with their plus button. */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import type { ButtonConfig } from '@helpers/actions';
import { escapeMarkup } from '@helpers/escape-markup';
import type { SortMove } from '@helpers/sortable';
import { plainText } from '@helpers/plain-text';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { openActionSheet } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { type Given, type Raising, ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/zux-tooltip';
import type { CustomFormField } from '@models/custom-form-field.model';
import { categoryBadge, categoryBadgeStyles } from '@design-system/widgets/category-badge';
import { SortableLists } from './sortable-lists';

/** What every block has; editors add what they need. */
export interface PaletteBlock {
  type?: string;
  /**
   * The key of a text, translated both for display and for the search.
   */
  title: string;
  icon?: string;
  /**
   * Has to equal an entry of `categories` exactly; a block with another category or none isn't
   * shown.
   */
  category?: string;
  /**
   * Not read by the palette. It travels with the block in the events.
   */
  config?: object;
}

/** Where a block was dropped, in a list of the editor. */
export interface PaletteDrop extends Pick<SortMove, 'to' | 'indexTo'> {
  /**
   * The same object that was given to the palette, not a copy, so a receiver should copy it before
   * changing it for one page.
   */
  field: PaletteBlock | CustomFormField;
}

/**
 * @fires plusClicked with the block as `field`
 * @fires blockDropped
 * @fires newCustomFormFieldClicked
 * @fires customFieldBlockEdited with the id of a template
 * @fires customFieldBlockDeleted
 */
@customElement('zux-form-creator-field-selector')
export class ZuxFormCreatorFieldSelectorComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    iconButtonStyles,
    categoryBadgeStyles,
    css`
      :host {
        display: block;
        color: var(--ink);
      }
      h2 {
        margin: 0 0 var(--spacing-12-deprecated);
        font-size: var(--font-size-16);
      }
      h3 {
        margin: var(--spacing-16) 0 var(--spacing-04);
        color: var(--ink-soft);
        font-size: var(--font-size-12);
        font-weight: var(--font-weight-700);
      }
      input {
        width: 100%;
        height: 2.25rem;
        padding: 0 var(--spacing-12-deprecated);
        border: 0;
        border-radius: var(--border-radius-08);
        background: var(--sunken);
        color: inherit;
        font: inherit;
      }
      .blocks {
        display: grid;
        grid-template-columns: repeat(auto-fit, minmax(min(100%, 9.5em), 1fr));
        font-size: var(--font-size-14);
        gap: 0 var(--spacing-08);
      }
      .category-block-selection {
        position: relative;
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        min-height: 2.25rem;
        padding: 0 var(--spacing-04);
        border-radius: var(--border-radius-08);
        background: var(--surface);
        font-size: var(--font-size-14);
        cursor: grab;
      }
      .title {
        flex: 1;
        min-width: 0;
        overflow: hidden;
        text-overflow: ellipsis;
        white-space: nowrap;
      }
      .disabled {
        opacity: 0.5;
        cursor: default;
      }
      /* Hidden until hovered, to leave room for the name. */
      .tools {
        position: absolute;
        inset-inline-end: var(--spacing-04);
        display: flex;
        gap: var(--spacing-08);
        padding-inline-start: var(--spacing-04);
        background: var(--sunken);
      }
      .plus {
        color: var(--app-color);
      }
      @media (hover: hover) {
        .category-block-selection:hover {
          background: var(--sunken);
        }
        .category-block-selection:not(:hover, :focus-within) .tools {
          opacity: 0;
        }
      }
      .empty {
        color: var(--ink-soft);
        font-size: var(--font-size-14);
      }
    `,
  ];

  /**
   * Shown as it is, unlike `searchText`, which is translated.
   */
  @property() masterTitle = '';
  /** The key of the text in the search field. */
  @property() searchText = 'SEARCHFIELDS';
  /**
   * Their order is the order of the groups, and each name in capitals is the key of its heading:
   * `basic` would look up `BASIC`.
   */
  @property({ attribute: false }) categories: readonly string[] = [];
  @property({ attribute: false }) initialSimpleFormBlocks: readonly PaletteBlock[] = [];
  /** Templates of questions; undefined in editors that have none. */
  @property({ attribute: false }) initialCustomFormFields?: readonly CustomFormField[] | null;
  /**
   * Dims the blocks and turns off adding by a click on the title, the plus buttons and the button
   * for a new template. The menu of a template stays available.
   */
  @property({ type: Boolean }) disabled = false;
  /**
   * The text exactly as typed. `render` trims and normalises it, so the input isn't altered under
   * the user's hands.
   */
  @state() private search = '';

  /**
   * Escape clears a search that has text. With an empty search the event is left untouched, so
   * that something around the palette can still react to the key.
   */
  private readonly onKey = (event: KeyboardEvent): void => {
    if (event.key !== 'Escape' || !this.search) return;
    event.preventDefault();
    this.search = '';
  };

  /**
   * Does nothing before the first render, when there is no input yet.
   */
  focusSearch(): void {
    this.renderRoot.querySelector('input')?.focus();
  }

  /**
   * Finds lists and blocks by the classes that `renderGroup`, `renderTemplates` and `renderBlock`
   * write, so a class renamed there must be renamed here too.
   */
  protected readonly dragging = new SortableLists(this, '.blocks', {
    draggable: '.category-block-selection',
    group: 'fields',
    isSource: true,
    restFirst: true,
    onDrop: (move) => this.drop(move),
  });

  /**
   * Gets from the dropped element back to its block through the `block` property that
   * `renderBlock` put on it. An element without one is ignored. The event tells the editor where
   * the block landed; the palette changes no list of its own.
   */
  private drop({ element, to, indexTo }: SortMove): void {
    const field = (element as HTMLElement & { block?: PaletteDrop['field'] }).block;
    if (field) this.emit<PaletteDrop>('blockDropped', { field, to, indexTo });
  }

  protected override render() {
    // Search text and titles both pass through `plainText`, so that they are compared in the same
    // form.
    const wanted = plainText(this.search.trim());
    // Matches any part of the translated title, so `arti` finds `Partly`. An empty search is
    // contained in every title and therefore filters nothing out.
    const isWanted = (title = '') => plainText(translateStoredText(translateKey(title))).includes(wanted);
    // Categories without a match stay in this list with no blocks; the template below skips them,
    // heading included.
    const groups = this.categories.map((category) => ({
      category,
      blocks: this.initialSimpleFormBlocks.filter((block) => block.category === category && isWanted(block.title)),
    }));
    // Stays undefined for an editor without templates, which hides that section altogether. An
    // empty list still shows it while nothing is searched, so that the button for the first
    // template can be reached. During a search the section needs at least one match.
    const templates = this.initialCustomFormFields?.filter(({ title }) => isWanted(title));
    // With no search text this is the empty string, which is falsy, so an empty palette by itself
    // doesn't claim that nothing was found.
    const isEmpty = wanted && !templates?.length && groups.every(({ blocks }) => !blocks.length);
    return html`
      <h2>${this.masterTitle}</h2>
      <input
        type="search"
        placeholder=${translateKey(this.searchText)}
        aria-label=${translateKey(this.searchText)}
        .value=${this.search}
        @input=${({ target }: InputEvent) => (this.search = (target as HTMLInputElement).value)}
        @keydown=${this.onKey}
      />
      ${groups.map(({ category, blocks }) => (blocks.length ? this.renderGroup(translateKey(category.toUpperCase()), blocks) : nothing))}
      ${templates && (!wanted || templates.length) ? this.renderTemplates(templates) : nothing}
      ${
        isEmpty
          ? html`
              <p class="empty">${translateKey('NORESULTS')}</p>
            `
          : nothing
      }
    `;
  }

  private renderGroup(heading: string, blocks: readonly PaletteBlock[]) {
    return html`
      <h3>${heading}</h3>
      <div class="blocks">
        ${blocks.map((block) => this.renderBlock(block, translateKey(block.title), categoryBadge(block.icon, block.category)))}
      </div>
    `;
  }

  /**
   * Draws blocks and templates alike. The callers pass the title already translated, because the
   * two store it differently: a block has a text key, a template a stored text. The field itself
   * is attached as a property, where `drop` reads it.
   */
  private renderBlock(field: PaletteDrop['field'], title: string, badge: unknown, more: unknown = nothing) {
    // Clicking the title and clicking the plus button do the same thing.
    const add = () => this.emit('plusClicked', { field });
    // The title is part of the label, so that a screen reader can tell the many plus buttons
    // apart.
    const plus = { icon: 'circle-plus', label: `${translateKey('ADD')}: ${title}`, cssClass: 'plus', disabled: this.disabled };
    return html`
      <div class="category-block-selection ${this.disabled ? 'disabled' : ''}" .block=${field}>
        ${badge}
        <span class="title" title=${title} @click=${this.disabled ? nothing : add}>${title}</span>
        <span class="tools">${more} ${iconButton({ ...plus, action: add })}</span>
      </div>
    `;
  }

  /**
   * Each template gets a menu besides its plus button, and its badge carries a tooltip if there is
   * a description. That text is escaped first, so that characters such as an ampersand appear as
   * they were written.
   */
  private renderTemplates(templates: readonly CustomFormField[]) {
    return html`
      <h3>${translateKey('FIELDTEMPLATES')}</h3>
      <div class="blocks">
        ${templates.map((template) => {
          const { description } = template;
          const badge = categoryBadge('slider', 'customfield');
          const open = ({ currentTarget }: Event) => this.showMenu(currentTarget as Element, template);
          const more = iconButton({ icon: 'more', label: translateKey('MORE'), action: open });
          return this.renderBlock(
            template,
            translateStoredText(template.title ?? ''),
            description
              ? html`
                  <zux-tooltip hoverable .content=${escapeMarkup(description)}>${badge}</zux-tooltip>
                `
              : badge,
            more,
          );
        })}
      </div>
      <zux-button
        fill="transparent"
        color="app-color"
        size="small"
        ?disabled=${this.disabled}
        @click=${() => this.emit('newCustomFormFieldClicked')}
      >
        <zux-icon slot="start" name="plus" size="small"></zux-icon>
        ${translateKey('NEWFIELDTEMPLATE')}
      </zux-button>
    `;
  }

  /**
   * Both entries report only the id of the template. Editing and deleting are left to whoever
   * listens, and the palette changes when it is given a new list.
   */
  private showMenu(button: Element, { _id }: CustomFormField): void {
    const entries: ButtonConfig[] = [
      { text: translateKey('ZUVEXAEDIT'), icon: 'pen', handler: () => this.emit('customFieldBlockEdited', _id) },
      { text: translateKey('DELETE'), icon: 'delete', handler: () => this.emit('customFieldBlockDeleted', _id) },
    ];
    void openActionSheet(entries, '', {}, button, null, 'below');
  }
}

/**
 * Lets TypeScript know the element by its tag name, for instance in `querySelector`. Of its
 * events, the two that carry a block are declared here.
 */
declare global {
  interface HTMLElementTagNameMap {
    'zux-form-creator-field-selector': Raising<
      ZuxFormCreatorFieldSelectorComponent,
      {
        blockDropped: PaletteDrop & { field: Given };
        plusClicked: { field: Given };
      }
    >;
  }
}
