/*
 * Shows the named animations in a grid, each playing in a loop above its name. A name is also the
 * file to load, as `chat` stands for `./assets/lottie/chat.json`, so a new one needs a file there.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-lottie';

// prettier-ignore
const names = [
  'builtin', 'chat', 'confetti', 'copy', 'dashboard', 'fail', 'feed', 'heart', 'learning', 'medal', 'notification', 'notquite', 'rating',
  'startfromscratch', 'thankyou', 'thumbsup', 'time', 'todo', 'transition', 'trophy',
];

export default examples('zux-lottie', {
  'All of them': () => html`
    <div style="display:grid;grid-template-columns:repeat(auto-fill,minmax(160px,1fr));gap:16px;text-align:center">
      ${names.map(
        (name) => html`
          <div>
            <zux-lottie type=${name} autoplay loop style="height:120px"></zux-lottie>
            ${name}
          </div>
        `,
      )}
    </div>
  `,
});
