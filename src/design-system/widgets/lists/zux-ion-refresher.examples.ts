/*
 * Shows a page of twelve rows that can be pulled down at its top, with a timer in place of loading
 * data.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '../zux-ion-content';
import './zux-ion-item';
import './zux-ion-list';
import './zux-ion-refresher';
import type { ZuxIonRefresher } from './zux-ion-refresher';
import './zux-ion-refresher-content';

/**
 * Until complete is called, the refresher stays in its refreshing state and accepts no new pull.
 */
const reload = ({ target }: Event): void => void setTimeout(() => (target as ZuxIonRefresher).complete(), 1500);

/**
 * The slot "fixed" is required: in another slot, the refresher does not listen for touches.
 */
export default examples('zux-ion-refresher', {
  'Pull the list down with a finger': () => html`
    <div style="display:flex;height:320px;background:var(--surface)">
      <zux-ion-content>
        <zux-ion-refresher slot="fixed" @ionRefresh=${reload}>
          <zux-ion-refresher-content pullingText="Pull to reload" refreshingText="Reloading…"></zux-ion-refresher-content>
        </zux-ion-refresher>
        <zux-ion-list>
          ${Array.from(
            { length: 12 },
            (_, row) => html`
              <zux-ion-item>Message ${row + 1}</zux-ion-item>
            `,
          )}
        </zux-ion-list>
      </zux-ion-content>
    </div>
  `,
});
