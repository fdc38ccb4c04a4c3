/*
 * Shows the placeholder in its shapes, grouped by the kind of content that will follow. The helper
 * cards draws one sample for each entity type of a display type.
 */
import { html } from 'lit';
import { examples } from '../../testing/examples';
import './zux-card-placeholder';

/**
 * The frame has the surface colour, which the masks use when no other ground is set, so they
 * vanish into it.
 */
const card = (displayType: string, entityType = '', header?: string) => html`
  <div style="margin-bottom:8px;padding:12px 16px;border-radius:8px;background:var(--surface);box-shadow:var(--card-shadow)">
    <zux-card-placeholder .displayType=${displayType} .entityType=${entityType} .header=${header}></zux-card-placeholder>
  </div>
`;
const cards = (displayType: string, ...entityTypes: string[]) => entityTypes.map((entityType) => card(displayType, entityType));

export default examples('zux-card-placeholder', {
  Rows: () => [card('card-list', 'users', 'search'), ...cards('card-list', 'users', 'products', 'missions')],
  'Rows with more or less': () =>
    cards('card-list', 'locations', 'missiondescriptions', 'notifications', 'files', 'feedsComments', 'environnement'),
  'Courses, lessons, ranks': () => cards('card-list', 'coursecategory', 'lessons', 'userranks'),
  'A post': () => card('card-feed', 'feeds'),
  'Questions and answers': () => cards('card-feed', 'questions', 'questionsAnswers'),
  Learning: () => [card('card-course'), card('card-course-row')],
  Battles: () => [card('card-battle'), card('card-battle-history')],
  // The type feeds has no tile of its own and shows the general one. The cell appears twice, as a
  // square and as the low bar of a search.
  Tiles: () => [...cards('card-sticky', 'feeds', 'plans', 'courses-small'), card('card-cell'), card('card-cell', '', 'search')],
});
