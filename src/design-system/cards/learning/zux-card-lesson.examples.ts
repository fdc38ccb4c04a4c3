/*
 * Shows the lesson card in its four states, and once with a long title and neither type nor
 * points. These samples are plain lessons without a description, so their points appear as a bare
 * number and the kind of lesson is not named.
 */
import { html } from 'lit';
import { examples } from '../../testing/examples';
import type { LessonRecord } from './zux-card-lesson';
import './zux-card-lesson';

/**
 * The frame around it supplies padding, surface and shadow, because the lesson card has none of
 * its own.
 */
const card = (entry: LessonRecord, lessonState: string) => html`
  <div style="margin-bottom:8px;padding:12px;border-radius:8px;background:var(--surface);box-shadow:var(--card-shadow)">
    <zux-card-lesson .entry=${entry} .lessonState=${lessonState}></zux-card-lesson>
  </div>
`;

export default examples('zux-card-lesson', {
  'On the path of a course': () => [
    card({ title: 'Welcome to the spring collection', lessonType: 'video', points: 20 }, 'finished'),
    card({ title: 'What goes where', lessonType: 'document', points: 10 }, 'highlighted'),
    card({ title: 'Do you know the fabrics?', lessonType: 'timedquizz', points: 50 }, 'regular'),
    card({ title: 'Play against a colleague', lessonType: 'battlequiz', points: 100, locked: true }, 'locked'),
  ],
  'A long title, no points': () =>
    card({ title: 'Everything that you always wanted to know about the care of wool, silk and linen' }, 'regular'),
});
