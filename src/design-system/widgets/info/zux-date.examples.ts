/*
 * Shows the date element with its default format, a format of its own, as elapsed time and as a
 * timer.
 */
import { html } from 'lit';
import { addToDate } from '@helpers/dates';
import { examples } from '@design-system/testing/examples';
import './zux-date';

const now = new Date();

export default examples('zux-date', {
  'A date and how long ago it was': () => html`
    <p><zux-date .date=${now}></zux-date></p>
    <p><zux-date .date=${now} format="dddd D MMMM"></zux-date></p>
    <p><zux-date .date=${addToDate(now, 'h', -3)} timeAgo></zux-date></p>
  `,
  // The first timer counts from its creation; the second starts 3,725 s back, which is 1 h 2 min 5
  // s.
  Timers: () => html`
    <p><zux-date timerMode></zux-date></p>
    <p><zux-date timerMode timerModeType="seconds" .startTime=${Date.now() - 3_725_000}></zux-date></p>
  `,
});
