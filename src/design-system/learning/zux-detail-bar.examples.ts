/*
 * Registers two example renderings of `zux-detail-bar`, one with `isCourse` and one without, so
 * both branches of its render method can be seen.
 */
import { examples } from '@design-system/testing/examples';
import { html } from 'lit';
import './zux-detail-bar';

/**
 * Holds 2, 0 and 5 items, so the bar counts 3 sections and 7 lessons.
 */
const sections = [{ items: [1, 2] }, { items: [] }, { items: [1, 2, 3, 4, 5] }];

export default examples('zux-detail-bar', {
  'Of a course': () => html`
    <zux-detail-bar
      isCourse
      isPlan
      .slides=${sections}
      .sections=${sections}
      description="Dates, markdowns and what goes to the food bank."
      .isActive=${true}
      .points=${120}
      .tags=${['Hygiene', 'Basics', 'Fresh']}
      .assignedUsers=${['a', 'b']}
      language="en"
      .translatedLanguages=${['fr']}
    ></zux-detail-bar>
  `,
  'Of a campaign': () => html`
    <zux-detail-bar
      .slides=${sections}
      type="mission"
      uniqueKeyPrefix="WIN"
      .createdDate=${'2026-01-05T10:00:00'}
    ></zux-detail-bar>
  `,
});
