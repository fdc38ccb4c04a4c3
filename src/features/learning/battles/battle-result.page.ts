/** The result of a battle, or how it stands if it has not ended. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, input } from '@angular/core';
import '@design-system/battles/zux-battle-result';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-navbar';
import type { BattleListEntry } from '@models/battle.model';
import '@design-system/foundation/components/zux-icon-button';
import { LearningPageBase } from '../lessons/learning-page.base';

/**
 * The header lies over the result: it is positioned absolutely within the host and transparent, so
 * the content starts at the top edge and shows through. The z-index keeps the close button above
 * it. `closeIcon` and `onClose` come from the base class, and without an icon a cross is shown.
 */
@Component({
  selector: 'battle-result-page',
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-header class="no-border">
      <zux-navbar [centerTitle]="false">
        <zux-icon-button slot="start" [icon]="closeIcon() || 'close'" text="CLOSE" (click)="onClose()" />
      </zux-navbar>
    </zux-header>
    <zux-ion-content>
      <zux-battle-result [entry]="entry()" />
    </zux-ion-content>
  `,
  styles: `
    :host {
      position: relative;
      display: flex;
      flex-direction: column;
      height: 100%;
      background: var(--surface);
    }
    zux-header {
      position: absolute;
      z-index: 1;
      inset-block-start: 0;
      inset-inline: 0;
      background: transparent;
    }
    zux-navbar {
      background: transparent;
    }
  `,
})
export class BattleResultPageComponent extends LearningPageBase {
  /**
   * Has to be passed by whoever opens the page. Angular throws if a required input is read before
   * it is set.
   */
  readonly entry = input.required<BattleListEntry>();
}
