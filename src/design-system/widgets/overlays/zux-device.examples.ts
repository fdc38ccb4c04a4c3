/*
 * Draws the same "More" page side by side within the first two frames of `deviceFrameList`. The
 * wrapper's `device-content` class makes it fill the screen, and `iphonex` keeps room at the top
 * for a notch.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import { deviceFrameList } from '@helpers/device-frames';
import './zux-device';
import './zux-mobile-tabbar-more';

/**
 * Each label is the icon's name with a capital, so 'calendar' gives 'Calendar'. The second entry,
 * 'courses', alone has a count, 3.
 */
const entries = ['calendar', 'courses', 'leaderboard', 'questions', 'chat', 'folder', 'chart'].map((icon, index) => ({
  icon,
  text: icon.charAt(0).toUpperCase() + icon.slice(1),
  notif: index === 1 ? 3 : undefined,
}));

export default examples('zux-device', {
  'The "More" page on two phones': () => html`
    <div style="display:flex;gap:32px;align-items:flex-start">
      ${[0, 1].map(
        (index) => html`
          <zux-device .deviceEntry=${deviceFrameList[index]}>
            <div class="device-content iphonex">
              <zux-mobile-tabbar-more
                .items=${entries}
                .tiles=${[{ title: 'Opening hours', icon: 'time', backgroundColor: 'info' }]}
              ></zux-mobile-tabbar-more>
            </div>
          </zux-device>
        `,
      )}
    </div>
  `,
});
