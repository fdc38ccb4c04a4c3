/** The steps behind a tile or a page: their author draws them, and fills in a form for each. */
import { type AfterViewInit, CUSTOM_ELEMENTS_SCHEMA, Component, ElementRef, signal, viewChild } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import type { BlockData } from '@design-system/widgets/flow/flow-edits';
import type { ZuxDrawFlow } from '@design-system/widgets/flow/zux-draw-flow';
import '@design-system/widgets/flow/zux-draw-flow';
import '@forms/creator/zux-form-creator-field-selector';
import type { CustomApp, CustomAppPage } from '@models/custom-app.model';
import type { Tile } from '@models/tile.model';
import { makeSortable } from '@helpers/sortable';
import { BasePage } from '@shell/pages/base.page';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import '@design-system/foundation/components/zux-icon-button';
import { UnsavedWork } from '@shell/pages/unsaved-work';
import { findFirstFlowBlock } from '../flow-graph';
import { isList } from '../tile-settings';
import { AppForms } from './app-forms';
import { FLOW_BLOCKS, FLOW_CATEGORIES, type TileBlock, lookOfBlock } from './palette';
import { photoOf } from './tile-entry';

/**
 * The palette adds a block by press or by drop, the drawing then reports the whole set of steps
 * through flowUpdated, and this class holds the latest report in flow. The tile or page that came
 * in is only read here: changed steps leave as the result of closing the modal, and undefined as
 * that result means that there is nothing to take over.
 */
@Component({
  selector: 'app-creator-drawflow',
  imports: [FullscreenButtonComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <header>
      <zux-icon-button [icon]="closeIcon() || 'close'" text="CLOSE" (click)="beforeDismiss()" />
      <h1>
        <span>{{ 'ACTIONS' | translate }} /</span>
        <bdi>{{ title | translate }}</bdi>
      </h1>
      <app-fullscreen-button [isExpanded]="isFullscreen()" (click)="onToggleSize()" />
      <zux-button color="app-color" (click)="onSave()">{{ 'SAVEANDEXIT' | translate }}</zux-button>
    </header>
    <zux-form-creator-field-selector
      [masterTitle]="'ACTIONS' | translate"
      searchText="SEARCHACTIONS"
      [categories]="categories"
      [initialSimpleFormBlocks]="blocks"
      (plusClicked)="onBlockAdded($event.detail)"
      (blockDropped)="onBlockAdded($event.detail)"
    />
    <zux-draw-flow
      #editor
      [config]="stored"
      [start]="start"
      [look]="look"
      (flowUpdated)="onFlowUpdated($event)"
      (blockSelected)="onBlockSelected($event)"
    />
  `,
  styleUrl: './flow-editor.page.css',
})
export class AppCreatorDrawflowComponent extends BasePage implements AfterViewInit {
  // Inputs
  app!: CustomApp;
  /**
   * Where both are given, the tile goes before the page for the stored steps, the title and the
   * icon.
   */
  tile?: Tile;
  page?: CustomAppPage;
  type: 'tile' | 'page' = 'tile';
  readonly isFullscreen = signal(true);

  /** The steps as the editor has reported them last. */
  flow?: unknown;
  protected readonly categories = FLOW_CATEGORIES;
  protected readonly blocks = FLOW_BLOCKS;
  private readonly forms = this.injector.get(AppForms);
  private readonly editor = viewChild.required<ElementRef<ZuxDrawFlow>>('editor');
  /**
   * The two callbacks share accepted: save puts the latest steps there and leave closes the modal
   * with them. As nothing else sets accepted, leaving without a save closes with undefined.
   */
  private readonly unsaved = new UnsavedWork({
    save: () => {
      this.accepted = this.flow;
      return Promise.resolve(true);
    },
    leave: () => this.closeModal(this.accepted),
    // Nothing to do: the page of the creator takes the steps from here and keeps them.
    keep: () => Promise.resolve(),
  });
  private accepted?: unknown;
  /**
   * True while the form of a block is open, so that a second selection cannot open another form
   * over it.
   */
  private isAsking = false;
  private dropping?: { destroy(): void };

  /**
   * The required query for the drawing can be read only once the view exists; reading it earlier
   * throws.
   */
  ngAfterViewInit(): void {
    // The drawing moves its own blocks, so none is sortable here. Blocks of the palette can be dropped into it.
    this.dropping = makeSortable(this.editor().nativeElement, { draggable: '.none', group: 'fields', onDrop: () => undefined });
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.dropping?.destroy();
  }

  protected get stored(): unknown {
    return (this.tile ?? this.page)?.flow;
  }

  protected get title(): string {
    // An empty title counts as none, so an untitled tile of type dataset gives DATASET. The result
    // is a key or a text that is still to be translated.
    return (this.tile ? this.tile.title || this.tile.type.toUpperCase() : this.page?.text) ?? '';
  }

  /** What starts the steps: a tile with a list starts them when the user selects a row, all others when he presses them. */
  protected get start(): 'click' | 'itemselect' {
    const { tile } = this;
    // A list that already has steps starting with a click keeps that start; only one without them
    // gets itemselect. A dataset tile with no flow thus gives itemselect, and one whose flow holds
    // a click block gives click.
    return tile?.type === 'dataset' && isList(tile) && !findFirstFlowBlock(tile.flow) ? 'itemselect' : 'click';
  }

  /**
   * An arrow function, because the template hands it to the drawing as a property and it must keep
   * its this. The title, photo and icon of the tile or page are used for blocks that are not in
   * the palette of steps, such as the starting one.
   */
  protected readonly look = (data: BlockData) => {
    const { tile, page, title } = this;
    const start = { title: this.translate.get(title), photo: tile && photoOf(tile), icon: (tile ?? page)?.icon };
    return lookOfBlock(data, start, (key) => this.translate.get(key));
  };

  onFlowUpdated({ detail }: { detail: unknown }): void {
    this.flow = detail;
    this.unsaved.isDirty.set(true);
  }

  /** A new block opens its form at once. */
  async onBlockAdded({ field: { type, title } }: { field: TileBlock }): Promise<void> {
    const data = { type, title, config: { type } };
    // The id is awaited because the form's answers are later written to the block under that id.
    const id = await this.editor().nativeElement.addBlock(data);
    // A block of type openscan is added without a form being opened for it.
    if (type !== 'openscan') await this.onBlockSelected({ detail: { id, data } });
  }

  async onBlockSelected({ detail: { id, data } }: { detail: { id: string; data: BlockData } }): Promise<void> {
    // A selection that comes while a form is open is dropped, not queued. A block added meanwhile
    // is still drawn, but its form has to be opened by selecting it later.
    if (this.isAsking) return;
    this.isAsking = true;
    try {
      const config = await this.forms.editBlock(this.app, data);
      // If the form gives no config, the block stays as it was; a new one then keeps just its
      // type.
      if (config) await this.editor().nativeElement.updateNodeConfig(id, config);
    } finally {
      // Reset also when the form or the update fails, or else no block could be opened again.
      this.isAsking = false;
    }
  }

  onSave(): Promise<void> {
    return this.closeModal(this.unsaved.isDirty() ? this.flow : undefined);
  }

  beforeDismiss(): Promise<void> {
    return this.unsaved.askToLeave();
  }

  protected onToggleSize(): void {
    this.isFullscreen.update((isFullscreen) => !isFullscreen);
    // Runs after the signal has changed, so the class follows the new value. The signal starts as
    // true, so the first press removes the class.
    this.modalElement?.classList.toggle('fullscreen', this.isFullscreen());
  }
}
