/**
 * Makes lists within an element sortable while they are drawn. It also works when the element is removed from the page and
 * added again.
 */
import type { ReactiveController, ReactiveControllerHost } from 'lit';
import { type SortOptions, makeSortable } from '@helpers/sortable';

type Host = ReactiveControllerHost & { readonly renderRoot: ParentNode };

export class SortableLists implements ReactiveController {
  private sorted: { list: HTMLElement; destroy(): void }[] = [];

  constructor(
    private readonly host: Host,
    private readonly selector: string,
    private readonly options: SortOptions,
  ) {
    host.addController(this);
  }

  has(list: Element): boolean {
    return this.sorted.some((sorted) => sorted.list === list);
  }

  hostConnected(): void {
    this.host.requestUpdate();
  }

  hostDisconnected(): void {
    for (const { destroy } of this.sorted) destroy();
    this.sorted = [];
  }

  hostUpdated(): void {
    const lists = [...this.host.renderRoot.querySelectorAll<HTMLElement>(this.selector)];
    if (lists.length === this.sorted.length && lists.every((list) => this.has(list))) return;
    this.hostDisconnected();
    this.sorted = lists.map((list) => ({ list, ...makeSortable(list, this.options) }));
  }
}
