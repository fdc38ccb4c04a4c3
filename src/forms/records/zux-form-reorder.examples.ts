/*
 * Shows the reorder field with an active and an available group, and below it a read-only one with
 * the active group alone.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-form-reorder';

/**
 * The name serves as title too. `more` is spread last, so it can add or replace keys.
 */
const item = (name: string, icon: string, more: object = {}) => ({ name, title: name, icon, ...more });
const definition = {
  active: { title: 'Shown', values: [item('List', 'list-view', { locked: true }), item('Cards', 'card'), item('Map', 'map')] },
  available: { title: 'Hidden', values: [item('Calendar', 'calendar'), item('Board', 'kanban')] },
};

export default examples('zux-form-reorder', {
  'Two groups': () => html`
    <div style="display:grid;gap:24px;max-width:400px">
      <zux-form-reorder .definition=${definition}></zux-form-reorder>
      <zux-form-reorder readonly .definition=${{ active: definition.active }}></zux-form-reorder>
    </div>
  `,
});
