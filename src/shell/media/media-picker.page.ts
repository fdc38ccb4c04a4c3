/** The dialog on the desktop for choosing pictures, videos and sounds: new files, earlier ones, GIFs and stock photos. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, input, signal, viewChild } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import { compactList } from '@helpers/objects';
import { damageText, isUnreadable } from '@helpers/phone-photos';
import { FEW } from '@helpers/selection';
import '@media/uploader/zux-form-uploader';
import { firstValueFrom } from 'rxjs';
import { AppGridComponent } from '../lists/app-grid.component';
import type { GridSettings, Row } from '../lists/grid-inputs';
import { BasePage } from '../pages/base.page';
import { PageHeaderComponent } from '../pages/page-header.component';
import type { MediaMode, PickRequest } from './media-picker.flows';
import { type PickedMedia, asPicked, filesFilter } from './picked-media';

interface Source {
  _id: 'upload' | 'gif' | 'unsplash';
  heading: string;
  icon: string;
  grid: GridSettings;
}

/**
 * The kinds that come as files. One of them is enough to offer the upload source.
 */
const FILES = ['image', 'video', 'audio'] as const;
/** The number of files that are uploaded at the same time. */
const LINES = 2;

@Component({
  selector: 'app-media-picker-page',
  imports: [AppGridComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './media-picker.page.html',
  styleUrl: './media-picker.page.css',
})
export class MediaPickerPage extends BasePage {
  readonly request = input<PickRequest>({});

  protected readonly selectedIndex = signal(0);
  protected readonly files = signal<File[]>([]);
  private readonly grid = viewChild(AppGridComponent);
  protected readonly problem = signal('');

  private readonly modes = computed<MediaMode[]>(() => this.request().acceptMode ?? ['image']);
  /**
   * Undefined means no maximum. Without `multiple` the result is 1, whatever number the request
   * has; with it, 5 stays 5 and 0 becomes undefined.
   */
  protected readonly most = computed(() => {
    const { multiple, initialMaxSelectionNumber } = this.request();
    return multiple ? initialMaxSelectionNumber || undefined : 1;
  });
  protected readonly extensions = computed(() => FILES.filter((kind) => this.modes().includes(kind)).map((kind) => `${kind}/*`));

  /**
   * Sources that the request does not accept are left out, so `selectedIndex` counts within the
   * shortened list: if only GIFs and stock photos are wanted, index 0 means the GIFs. If no source
   * fits, the list is empty, `source` is undefined and the settings are an empty object.
   */
  protected readonly leftEntries = computed<Source[]>(() => {
    const accepts = (...kinds: string[]): boolean => this.modes().some((mode) => kinds.includes(mode));
    const grid: GridSettings = {
      displayType: 'card-cell',
      showSearch: true,
      hideTotal: true,
      keepSelection: true,
      forceSelect: true,
      isDialog: true,
      extraClass: 'force-select dialog',
      multiple: !!this.request().multiple,
      maxSelectionNumber: this.most(),
    };
    const sorts = this.utils.getDefaultSorts();
    const upload: GridSettings = { ...grid, collectionName: 'files', pageSize: 21, filters: filesFilter(this.modes()), sorts };
    return [
      ...(accepts(...FILES) ? [{ _id: 'upload', heading: 'UPLOAD', icon: 'upload', grid: upload } as const] : []),
      ...(accepts('gif')
        ? [{ _id: 'gif', heading: 'GIF', icon: 'gif', grid: { ...grid, collectionName: 'giphy', pageSize: 30 } } as const]
        : []),
      ...(accepts('unsplash')
        ? [
            {
              _id: 'unsplash',
              heading: 'UNSPLASH2',
              icon: 'image',
              grid: { ...grid, collectionName: 'unsplash', pageSize: 40 },
            } as const,
          ]
        : []),
    ];
  });
  protected readonly source = computed<Source | undefined>(() => this.leftEntries()[this.selectedIndex()]);
  /**
   * `before` is a plain object and no signal, so writing to it does not compute the settings anew.
   * A change of source does, and the rows stored for that source are read at that moment.
   */
  protected readonly settings = computed<GridSettings>(() => {
    const source = this.source();
    return source ? { ...source.grid, initialSelection: this.before[source._id] } : {};
  });
  /** The chosen rows of each source, for when the user returns to it. */
  private readonly before: Partial<Record<Source['_id'], Row[]>> = {};

  /**
   * Counts what the open source offers for inserting: the selection of its grid and, for the
   * upload source, the new files. Rows stored in `before` are not part of it.
   */
  protected get count(): number {
    return this.picked().length + this.newFiles().length;
  }

  protected onLeftEntrySelected(index: number): void {
    const source = this.source();
    // Must happen before the index changes. Until then `source` and the grid still belong to the
    // source that is being left; afterwards its rows would be stored under the wrong name.
    if (source) this.before[source._id] = this.picked();
    this.selectedIndex.set(index);
  }

  protected onFileChanges(event: Event): void {
    event.stopPropagation();
    // The detail can be null, one file or a list. It becomes a list in each case and replaces the
    // files chosen before.
    this.files.set([(event as CustomEvent<File | File[] | null>).detail ?? []].flat());
    // The counterpart of `onPicked`: where one is wanted, a new file takes the place of the chosen
    // row. With both, the count would be 2 and inserting would be disabled. An emptied list of
    // files leaves the selection alone.
    if (this.most() === 1 && this.files().length) this.grid()?.clearSelection(true);
  }

  /** Where only one is wanted, the latest choice takes the place of a new file. */
  protected onPicked(): void {
    if (this.most() === 1 && this.picked().length) this.files.set([]);
  }

  /**
   * With a maximum of 3, a count of 3 can be inserted and 4 cannot. Without a maximum any count
   * above 0 will do, as long as nothing is loading.
   */
  protected shouldDisableInsert(): boolean {
    const most = this.most();
    return this.isLoading() || !this.count || (!!most && this.count > most);
  }

  protected async onInsertFile(): Promise<void> {
    if (this.shouldDisableInsert()) return;
    this.isLoading.set(true);
    this.problem.set('');
    try {
      const damaged: string[] = [];
      const sent = await this.sendFiles(this.newFiles(), damaged);
      // The others are still chosen, and inserted with the next tap.
      if (damaged.length) return this.problem.set(damageText(damaged));
      // Rows from the grid come first, then the uploaded files in the order in which they were
      // chosen. Entries without an address are dropped, so each medium that is handed over has a
      // `value`.
      await this.closeModal([...this.picked(), ...sent].map(asPicked).filter(({ value }) => value));
    } catch {
      this.problem.set('FILESNOTSENT');
    } finally {
      this.isLoading.set(false);
    }
  }

  protected async onCancel(): Promise<void> {
    await this.modalElement?.closeModal();
  }

  /** Asked by the modal before it closes. What was chosen from other sources counts, too. */
  isDirty(): boolean {
    // The present selection replaces the rows stored for the same source, so they are not counted
    // twice: with 2 stored GIFs and 3 selected now, the GIFs count as 3. New files count here even
    // while another source is open.
    const picked = { ...this.before, [this.source()?._id ?? '']: this.picked() };
    return Object.values(picked).flat().length + this.files().length > FEW;
  }

  private picked(): Row[] {
    return compactList([this.grid()?.selection].flat()) as Row[];
  }

  private newFiles(): File[] {
    return this.source()?._id === 'upload' ? this.files() : [];
  }

  /** Files that have been uploaded. After a failure only the others are sent again. */
  private readonly sent = new Map<File, Partial<PickedMedia>>();

  /** Adds the names of unreadable files to `damaged`. */
  private async sendFiles(files: File[], damaged: string[]): Promise<Partial<PickedMedia>[]> {
    const waiting = files.filter((file) => !this.sent.has(file));
    const send = async (): Promise<void> => {
      // All lines take from the same `waiting` list. Nothing is awaited between the check and the
      // `shift`, so no file is taken twice. With a, b and c, the first line takes a, the second b,
      // and the one that is done first takes c.
      for (let next = waiting.shift(); next; next = waiting.shift()) {
        const sent = await this.sendFile(next);
        if (sent) this.sent.set(next, sent);
        else damaged.push(next.name);
      }
    };
    await Promise.all(Array.from({ length: LINES }, send));
    // Reads the results in the order of `files`, whichever upload ended first. An unreadable file
    // has no entry and gives an empty object.
    return files.map((file) => this.sent.get(file) ?? {});
  }

  private async sendFile(file: File): Promise<Partial<PickedMedia> | undefined> {
    const sent = await this.store(file);
    // Whether a file is readable is judged by the address that it has after storing, so an
    // unreadable one has to be cleared away again: from the chosen files and, if the result has an
    // `_id`, from the stored ones.
    if (!isUnreadable(asPicked(sent).value)) return sent;
    // Nothing would ever show this file.
    this.files.update((files) => files.filter((other) => other !== file));
    if (sent._id) await firstValueFrom(this.broker.delete('files', sent._id));
    return undefined;
  }

  private async store(file: File): Promise<Partial<PickedMedia>> {
    const { preventUpload, origin } = this.request();
    if (preventUpload)
      return { ...(await this.broker.upload({ file: await this.broker.prepareUpload(file), withDimensions: true })) };
    const tenantRef = this.session.tenant?._id;
    return firstValueFrom(this.broker.createFile(origin, file, this.broker.getCurrentGroups(), { tenantRef }));
  }
}
