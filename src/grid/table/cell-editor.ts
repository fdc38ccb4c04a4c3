/** Edits a cell within the table, with the inputs of a form. Only Escape and "Cancel" drop what was entered. */
import { html, render } from 'lit';
import { lateElement } from '@design-system/cards/late-element';
import '@design-system/foundation/components/zux-button';
import { deepCopy, getAtPath } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import type { FormField } from '@models/form-field';
import type { GridItem } from '../state/grid-types';
import { type TableRow, isGroup } from './flat-rows';
import type { CellEditor, CellEditorParams } from './table-library';

export interface EditorSettings {
  /** One field, or several that are edited together. */
  fields: FormField[];
  /** `changes` contains the new values by their paths. */
  save(record: GridItem, changes: Record<string, unknown>): void;
}

interface Form extends HTMLElement {
  updateComplete: Promise<unknown>;
  validity: boolean;
  isDirty(): Promise<boolean>;
  getData(): Promise<object>;
  focusInvalidField(showToast?: boolean): Promise<void>;
}

export class FieldEditor implements CellEditor<TableRow> {
  /** What somebody has entered and left, though it is not valid. Its cell opens again with it. */
  private static refused?: object;
  private readonly gui = document.createElement('div');
  private params!: CellEditorParams<TableRow> & EditorSettings;
  private record: GridItem;
  private isRefused = false;
  private leaving?: Promise<void>;

  init(params: CellEditorParams<TableRow> & EditorSettings): void {
    this.params = params;
    this.record = isGroup(params.data) ? {} : params.data.record;
    this.gui.className = 'cell-editor';
    const slides = [{ items: params.fields.map((field, index) => ({ ...field, condition: undefined, autofocus: !index })) }];
    const look = {
      className: 'inline inline-row no-animation grid-editor',
      showRecap: false,
      scrollable: false,
      animated: false,
      hidePageTitle: true,
      hideOptional: true,
      formInputSize: 'medium',
    };
    const { refused } = FieldEditor;
    FieldEditor.refused = undefined;
    this.isRefused = Boolean(refused);
    const stop = (event: Event): void => event.stopPropagation();
    const listeners = {
      selected: stop,
      dataChanged: stop,
      fieldChanged: stop,
      formValidityChanged: stop,
      progressChanged: stop,
    };
    render(
      html`
        ${lateElement('zux-form-dynamic', { ...look, slides, data: deepCopy(refused ?? this.record) }, { listeners })}
        <div class="buttons">
          <zux-button size="small" color="app-color" @click=${() => this.save()}>${translateKey('ZUVEXASAVE')}</zux-button>
          <zux-button size="small" fill="transparent" color="app-color" @click=${() => this.end()}>
            ${translateKey('CANCEL')}
          </zux-button>
        </div>
      `,
      this.gui,
    );
    if (refused) void this.form?.updateComplete.then(() => this.form?.focusInvalidField(true));
    this.gui.addEventListener('keydown', (event) => {
      // Enter belongs to texts of several lines and to pickers.
      const [input] = event.composedPath() as Element[];
      const isOneLine = input.localName === 'input' && input.role !== 'combobox';
      if (event.key === 'Enter' && isOneLine && params.fields.length === 1) void this.save();
    });
  }

  getGui(): HTMLElement {
    return this.gui;
  }

  isPopup(): boolean {
    return true;
  }

  /**
   * The user has gone on to another cell, which saves what he has entered here. Returns the old value, as the library must not
   * change it itself.
   */
  getValue(): unknown {
    // The library asks several times.
    this.leaving ??= this.leave().finally(() => (this.leaving = undefined));
    return this.params.value;
  }

  private async leave(): Promise<void> {
    const { api, node, column } = this.params;
    if ((await this.store()) || api.isDestroyed() || node.rowIndex === null) return;
    FieldEditor.refused = await this.form?.getData();
    api.startEditingCell({ rowIndex: node.rowIndex, colKey: column });
  }

  private async save(): Promise<void> {
    if (await this.store()) this.end();
    else await this.form?.focusInvalidField(true);
  }

  /** Answers false when the values are not valid. */
  private async store(): Promise<boolean> {
    const { form, record } = this;
    if (!form || !(this.isRefused || (await form.isDirty()))) return true;
    const data = await form.getData();
    if (!form.validity) return false;
    const { fields, save } = this.params;
    save(record, Object.fromEntries(fields.map(({ name }) => [name, getAtPath(data, name) ?? null])));
    return true;
  }

  private get form(): Form | null {
    return this.gui.querySelector<Form>('zux-form-dynamic');
  }

  private end(): void {
    this.params.api.stopEditing(true);
  }
}
