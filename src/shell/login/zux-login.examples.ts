import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-login';

const LOGOS = 'assets/tenants/marigold/assets/logo';
const screen = (content: unknown) => html`
  <div style="height:760px">${content}</div>
`;

export default examples('zux-login', {
  'For everybody': () =>
    screen(html`
      <zux-login
        webLoginFormTitle="WELCOME"
        forgotPasswordText="FORGOTPASSWORD"
        rememberMeText="REMEMBERME"
        currentLanguage="en"
        version="1.0.0"
        leftPanelWebHeaderIcon="${LOGOS}/horizontal.svg"
        leftPanelMobileHeaderIcon="${LOGOS}/default.svg"
        videoHeaderIcon="${LOGOS}/vertical.svg"
        .languages=${['en', 'fr', 'us']}
        .webSubtitleText=${['TOLVARINLOGINBASELINE1', 'TOLVARINLOGINBASELINE2']}
      ></zux-login>
    `),
  'Refused, with a colour of the tenant': () =>
    screen(html`
      <zux-login
        webLoginFormTitle="WELCOME"
        error="The user name or the password is wrong."
        backgroundColor="#0b7a75"
        leftPanelWebHeaderIcon="${LOGOS}/horizontal.svg"
        videoHeaderIcon="${LOGOS}/vertical.svg"
        .webSubtitleText=${['QUELMLOGINBASELINE1']}
      ></zux-login>
    `),
  'For those who sign in at their company': () =>
    screen(html`
      <zux-login ssoOnly hideAdvancedLogin webLoginFormTitle="WELCOME" videoHeaderIcon="${LOGOS}/vertical.svg"></zux-login>
    `),
});
