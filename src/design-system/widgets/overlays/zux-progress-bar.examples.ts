/*
 * Shows the bar in its three shapes with fixed values. Numbers, objects and the value false are
 * passed as properties, while plain texts and switches are written as attributes.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-progress-bar';

/**
 * A circle measures the room it gets, so each round example needs a definite width and height.
 */
const place = 'width:9rem;height:9rem';

export default examples('zux-progress-bar', {
  // The third bar counts steps: 3 of 5 fills 60 percent and reads "3/5". Its colour scheme is off,
  // so it takes the custom colour instead of one for its level.
  Lines: () => html`
    <div style="display:grid;gap:16px;max-width:20rem">
      <zux-progress-bar .progressValue=${12}></zux-progress-bar>
      <zux-progress-bar .progressValue=${60} percentValueColorScheme></zux-progress-bar>
      <zux-progress-bar
        progressUnit="step"
        .currentStep=${3}
        .maxStep=${5}
        .percentProgressColorScheme=${false}
      ></zux-progress-bar>
      <zux-progress-bar .progressValue=${92} hideProgressValue></zux-progress-bar>
      <zux-progress-bar
        .progressValue=${40}
        .progressExtras=${{ extraValues: ['Occupancy'], textBeforeLine: true }}
      ></zux-progress-bar>
    </div>
  `,
  // With points, 14 of 20 fills 70 percent of the circle, but the number in the middle stays 14.
  Circles: () => html`
    <div style="display:flex;flex-wrap:wrap;gap:32px">
      <zux-progress-bar
        style=${place}
        shape="circle"
        .progressValue=${72}
        progressValueFontSize="font-size-32"
      ></zux-progress-bar>
      <zux-progress-bar
        style=${place}
        shape="circle"
        progressUnit="points"
        .progressValue=${14}
        .maxValue=${20}
        progressValueFontSize="font-size-28"
        .progressExtras=${{ extraValues: ['of 20'] }}
      ></zux-progress-bar>
      <zux-progress-bar
        style=${place}
        shape="semi-circle"
        .progressValue=${95}
        progressValueFontSize="font-size-28"
      ></zux-progress-bar>
    </div>
  `,
});
