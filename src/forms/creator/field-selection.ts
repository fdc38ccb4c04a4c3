/** Choosing several questions in the form creator, to change, move, copy or delete them, or to save them as a template. */
import { type ReactiveControllerHost, html, nothing } from 'lit';
import '@design-system/foundation/components/zux-button';
import { iconButton } from '@design-system/foundation/fields/icon-button';
import type { ButtonConfig } from '@helpers/actions';
import { translateKey } from '@helpers/texts';
import { openActionSheet } from '@design-system/foundation/overlays/presenters';
import { slotOf } from '@models/form-definition/fields';
import type { CreatorDraft, FieldTarget } from './creator-draft';
import { copyMenu, moveMenu } from './creator-menus';

interface SelectionHost extends ReactiveControllerHost {
  readonly draft: CreatorDraft;
  readonly isLesson: boolean;
  emit(name: string, detail?: unknown): unknown;
  onSaveAsTemplate(names: string[]): void;
  onDelete(names: string[]): unknown;
}

/**
 * Holds one of three states: chosen undefined (not choosing), an empty set (choosing, nothing
 * picked yet) and a filled set. The buttons depend on the first distinction, the bar on the
 * second. Slots identify questions here, while the host and the draft are given names.
 */
export class FieldSelection {
  /** The slots of the chosen questions; undefined when the author is not choosing any. */
  chosen?: ReadonlySet<string>;
  /** The chosen questions will be saved as a template. */
  isMakingTemplate = false;

  constructor(private readonly host: SelectionHost) {}

  begin(isMakingTemplate = false): void {
    this.set(new Set(), isMakingTemplate);
  }

  end(): void {
    this.set(undefined);
  }

  /**
   * Writes both fields together and then redraws. The flag falls back to false when it is not
   * passed, so ending a selection resets it, and callers that continue a selection have to hand on
   * the current one.
   */
  private set(chosen?: ReadonlySet<string>, isMakingTemplate = false): void {
    Object.assign(this, { chosen, isMakingTemplate });
    this.host.requestUpdate();
  }

  /**
   * Works on a copy, as the set is read-only to others. Set.delete returns false for an absent
   * slot, which is then added: with {a, b}, toggling b leaves {a} and toggling c gives {a, b, c}.
   * Without a selection under way it starts one.
   */
  toggle(slot: string): void {
    const chosen = new Set(this.chosen);
    if (!chosen.delete(slot)) chosen.add(slot);
    this.set(chosen, this.isMakingTemplate);
  }

  /** In the order in which the questions are in the form. */
  private get names(): string[] {
    // Goes through all pages, so picks made on another page count too. A slot whose question has
    // left the form yields no name.
    const fields = this.host.draft.slides.flatMap(({ items }) => items);
    return fields.filter((field) => this.chosen?.has(slotOf(field))).map(({ name }) => name);
  }

  renderButtons() {
    const items = this.host.draft.page?.items ?? [];
    const button = (text: string, action: () => unknown, color = 'app-color') => html`
      <zux-button size="small" fill="transparent" color=${color} @click=${action}>${translateKey(text)}</zux-button>
    `;
    // Takes the questions of the current page alone and replaces the earlier set instead of adding
    // to it.
    const chooseAll = (): void => this.set(new Set(items.map(slotOf)), this.isMakingTemplate);
    if (!this.chosen) return items.length ? button('SELECTACTION', () => this.begin()) : nothing;
    return [button('SELECTALL', chooseAll), items.length ? button('CANCEL', () => this.end(), 'stable') : nothing];
  }

  renderBar() {
    // The names are read once here and captured by the handlers below. Reading the getter later
    // would fail, because end() clears the choice and it would then return an empty list.
    const { host, names } = this;
    const { draft } = host;
    if (!this.chosen?.size) return nothing;
    // Builds a click handler from two parts: the entries to offer and the work to do with the
    // picked target. The entries are made at the click, so they follow the draft's pages at that
    // moment.
    const menu =
      (entries: (choose: (target: FieldTarget) => void) => ButtonConfig[], work: (target: FieldTarget) => void) =>
      ({ currentTarget }: Event): void => {
        // The selection ends before the work starts; the work still has its questions through the
        // captured names. Closing the sheet without a pick leaves the selection as it was.
        const choose = (target: FieldTarget): void => {
          this.end();
          work(target);
        };
        void openActionSheet(entries(choose), '', {}, currentTarget as Element, null, 'above');
      };
    const move = menu(
      (choose) => moveMenu(draft.slides, names, choose),
      (target) => draft.move(names, target),
    );
    const copy = menu(
      (choose) => copyMenu(draft.slides, choose),
      (target) => draft.duplicate(names, target),
    );
    const tool = (icon: string, text: string, action: (event: Event) => unknown) =>
      iconButton({ icon, label: translateKey(text), size: 'medium', action });
    const template = html`
      <zux-button color="app-color" @click=${() => host.onSaveAsTemplate(names)}>${translateKey('SAVEASTEMPLATE')}</zux-button>
    `;
    return html`
      <div class="selection-bar" role="toolbar">
        ${
          this.isMakingTemplate
            ? template
            : [
                // Questions of lessons are always shown and required, and keep their type.
                host.isLesson
                  ? nothing
                  : [
                      tool('dashboards', 'SAVEASTEMPLATE', () => host.onSaveAsTemplate(names)),
                      tool('settings', 'SETTINGS', () => host.emit('editSelectedFieldsClicked', names)),
                    ],
                tool('move', 'ZUVEXAMOVE', move),
                tool('duplicate', 'DUPLICATE', copy),
                tool('delete', 'DELETE', () => host.onDelete(names)),
              ]
        }
        ${tool('close', 'CANCEL', () => this.end())}
      </div>
    `;
  }
}
