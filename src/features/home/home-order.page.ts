/** Lets the user choose which widgets the home page shows, and in which order. Returns their names. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, type OnInit, signal } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import { translateKey } from '@helpers/texts';
import type { Section, SectionItem } from '@design-system/widgets/sections/section-list-types';
import '@design-system/widgets/sections/zux-section-list';
import '@design-system/widgets/zux-ion-content';
import '@forms/chrome/zux-form-footer';
import { BasePage } from '@shell/pages/base.page';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import type { HomeWidgetEntry } from './home-widgets-helper';

/**
 * Holds the choice as two sections at fixed places: index 0 is what is shown, index 1 what is
 * hidden. `ngOnInit` builds both from the inputs, a click or an action sends a widget across
 * through `move`, and saving hands the names of both to `closeModal`. The inputs themselves stay
 * unchanged, so that `isDirty` can compare with them.
 */
@Component({
  selector: 'app-home-order-page',
  imports: [PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header [closeIcon]="closeIcon()" (closed)="modalElement?.closeModal()">
      {{ 'ARRANGEWIDGETS' | translate }}
    </app-page-header>
    <zux-ion-content class="page-body">
      <zux-section-list
        [sections]="sections()"
        [itemActions]="itemActions"
        [disableBatchActions]="true"
        (itemClicked)="move($event.detail)"
      />
    </zux-ion-content>
    <zux-form-footer [buttons]="footer" />
  `,
  styles: ':host { display: flex; flex-direction: column; height: 100% }',
})
export class HomeOrderPageComponent extends BasePage implements OnInit {
  // Inputs
  shown: HomeWidgetEntry[] = [];
  hidden: HomeWidgetEntry[] = [];

  /** The list itself moves the widgets between these sections. */
  protected readonly sections = signal<Section[]>([]);
  /**
   * Both actions call the same `move`, which finds the direction itself. `visible` leaves an item
   * only the action that fits its section.
   */
  protected readonly itemActions = [
    {
      text: 'HIDE',
      icon: 'hide',
      visible: (item: SectionItem) => this.isShown(item),
      handler: (item: SectionItem) => this.move(item),
    },
    {
      text: 'SHOW',
      icon: 'show',
      visible: (item: SectionItem) => !this.isShown(item),
      handler: (item: SectionItem) => this.move(item),
    },
  ];
  protected readonly footer = [{ text: this.translate.get('ZUVEXASAVE'), color: 'app-color', handler: () => this.onSave() }];

  /**
   * `shown` and `hidden` must be set before this runs: they are read once, and a later change of
   * them does not reach the list.
   */
  override ngOnInit(): void {
    super.ngOnInit();
    const sectionOf = (title: string, entries: HomeWidgetEntry[]): Section => ({
      title: translateKey(title),
      isSortable: false,
      hasActions: false,
      items: entries.map(({ name }) => ({ name, title: translateKey(name) })),
    });
    this.sections.set([sectionOf('SHOWNWIDGETS', this.shown), sectionOf('HIDDENWIDGETS', this.hidden)]);
  }

  private isShown(item: SectionItem): boolean {
    // Compares objects, not names, so it works only with the very items that `sections` holds. A
    // copy would count as hidden.
    return this.sections()[0].items?.includes(item) ?? false;
  }

  protected move(item: SectionItem): void {
    const [shown, hidden] = this.sections();
    const [from, to] = this.isShown(item) ? [shown, hidden] : [hidden, shown];
    from.items = from.items?.filter((other) => other !== item);
    // The widget goes to the end: with A and B shown and C hidden, moving A leaves B shown and C,
    // A hidden.
    to.items = [...(to.items ?? []), item];
    // The sections were changed in place, so the signal needs a new array around them. The same
    // array would count as unchanged.
    this.sections.set([shown, hidden]);
  }

  /** Asked by the modal before it closes. */
  isDirty(): boolean {
    // The order of the hidden widgets does not count. With A and B shown, hiding A and showing it
    // again gives `B,A`, which is dirty; doing the same with B ends at `A,B`, which is not.
    return this.arranged[0].join() !== this.shown.map(({ name }) => name).join();
  }

  private get arranged(): string[][] {
    return this.sections().map(({ items = [] }) => items.map(({ name }) => String(name)));
  }

  private onSave(): void {
    const [active, inactive] = this.arranged;
    void this.closeModal({ active, inactive });
  }
}
