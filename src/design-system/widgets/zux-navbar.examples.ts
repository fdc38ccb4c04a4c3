/*
 * Shows the bar in four situations: as the head of a main page, with a centred title, on a
 * coloured background and with the handle of a sheet. The title is plain text between the slotted
 * groups, and each side puts its buttons into one zux-items, as the bar measures just the first
 * element of a side.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '../foundation/components/zux-button';
import '../foundation/components/zux-icon';
import './zux-header';
import './zux-items';
import './zux-navbar';

const iconButton = (name: string, label: string) => html`
  <zux-button shape="circular" fill="transparent" color="ink" aria-label=${label}><zux-icon name=${name}></zux-icon></zux-button>
`;

/**
 * Since centerTitle is on by default, the first example turns it off by a property binding. In the
 * second, the wide button at the end makes the bar add padding before the title. The third sets
 * its text colour itself, as backgroundClass changes only the background.
 */
export default examples('zux-navbar', {
  'The head of a main page': () => html`
    <zux-header>
      <zux-navbar class="main" .centerTitle=${false}>
        Missions
        <zux-items slot="end" spacing="8">
          <zux-button shape="circular" fill="transparent" color="ink" aria-label="Search">
            <zux-icon name="search"></zux-icon>
          </zux-button>
          <zux-button color="app-color">
            <zux-icon slot="start" name="plus" size="small"></zux-icon>
            New request
          </zux-button>
        </zux-items>
      </zux-navbar>
    </zux-header>
  `,
  'A title in the middle, whatever stands beside it': () => html`
    <zux-header>
      <zux-navbar>
        <zux-items slot="start">${iconButton('close', 'Close')}</zux-items>
        Filters
        <zux-items slot="end"><zux-button fill="transparent" color="app-color">Reset all</zux-button></zux-items>
      </zux-navbar>
    </zux-header>
  `,
  'On the colour of the app': () => html`
    <zux-navbar backgroundClass="bg-app-color" buttonColor="light" style="color:var(--light)">
      <zux-items slot="start">
        <zux-button shape="circular" fill="transparent" color="light" aria-label="Back">
          <zux-icon name="left"></zux-icon>
        </zux-button>
      </zux-items>
      Summer campaign
    </zux-navbar>
  `,
  'A sheet that can be pulled': () => html`
    <zux-header><zux-navbar swipeable>Choose a store</zux-navbar></zux-header>
  `,
});
