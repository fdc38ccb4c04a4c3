/** The support chat of the development backend: it answers the commands of the real one, and its messages go to the outbox. */
(() => {
  const address = new URL('.', document.currentScript.src).href.replace(/\/$/, '');
  // `tell` finds the listeners by these keys, so a new event needs its key here first.
  const listeners = { onShow: [], onHide: [], onUnreadCountChange: [] };
  let user = {};
  let unread = 0;
  // Undefined until the first show. Hiding only detaches the panel, so the conversation and a
  // draft survive until shutdown drops it.
  let panel;

  const STYLE = `
    :host { all: initial; position: fixed; z-index: 30000; right: 24px; bottom: 24px; font: 400 14px/1.5 Lato, sans-serif; }
    section { display: flex; flex-direction: column; width: min(360px, 100vw - 48px); height: min(480px, 100vh - 48px);
      border-radius: 8px; overflow: hidden; background: var(--surface, #fff); color: var(--ink, #1a1a1a);
      box-shadow: 0 12px 24px rgb(26 26 46 / 18%); }
    header { display: flex; align-items: center; padding: 12px 16px; background: var(--app-color, #7577ff); color: #fff;
      font-size: 16px; font-weight: 700; }
    header button { margin-left: auto; border: 0; background: none; color: inherit; font-size: 24px; line-height: 1; cursor: pointer; }
    ol { flex: 1; display: flex; flex-direction: column; gap: 8px; margin: 0; padding: 16px; overflow: auto; list-style: none; }
    li { align-self: flex-start; max-width: 80%; padding: 8px 12px; border-radius: 8px; background: var(--sunken, #f1f1f1);
      overflow-wrap: anywhere; white-space: pre-wrap; }
    li.own { align-self: flex-end; background: var(--app-color, #7577ff); color: #fff; }
    form { display: flex; gap: 8px; padding: 12px; border-top: 1px solid var(--line, #e8e8ea); }
    textarea { flex: 1; height: 40px; box-sizing: border-box; padding: 8px 12px; border: 1px solid var(--line, #e8e8ea);
      border-radius: 8px; background: none; color: inherit; font: inherit; resize: none; }
    form button { padding: 0 16px; border: 0; border-radius: 8px; background: var(--app-color, #7577ff); color: #fff;
      font: inherit; font-weight: 700; cursor: pointer; }
  `;

  const tell = (name, ...details) => listeners[name].forEach((listener) => listener(...details));

  function build() {
    panel = document.createElement('div');
    const root = panel.attachShadow({ mode: 'open' });
    root.innerHTML = `<style>${STYLE}</style>
      <section role="dialog" aria-label="Support">
        <header>Support <button aria-label="Close">×</button></header>
        <ol aria-live="polite"><li>Hello! How can we help?</li></ol>
        <form><textarea aria-label="Message" placeholder="Write a message" required></textarea><button>Send</button></form>
      </section>`;
    const form = root.querySelector('form');
    const field = root.querySelector('textarea');
    root.querySelector('header button').addEventListener('click', commands.hide);
    // Enter in the field sends, Shift+Enter makes a new line, and on a button Enter keeps its
    // usual effect. Unlike submit, requestSubmit fires the submit event that the handler below
    // waits for.
    root.addEventListener('keydown', (event) => {
      if (event.key === 'Escape') commands.hide();
      if (event.key !== 'Enter' || event.shiftKey || event.target !== field) return;
      event.preventDefault();
      form.requestSubmit();
    });
    form.addEventListener('submit', (event) => {
      event.preventDefault();
      const text = field.value.trim();
      // `required` lets a text of mere spaces through, so the trimmed text is checked again.
      if (text) void send(text, field);
    });
  }

  function write(text, className = '') {
    const list = panel.shadowRoot.querySelector('ol');
    list.append(Object.assign(document.createElement('li'), { textContent: text, className }));
    list.lastChild.scrollIntoView({ block: 'end' });
  }

  async function send(text, field) {
    field.value = '';
    write(text, 'own');
    try {
      const body = JSON.stringify({ text, user });
      const answer = await fetch(address, { method: 'POST', headers: { 'Content-Type': 'application/json' }, body });
      // fetch does not reject on an error status, so this has to throw to reach the catch below.
      if (!answer.ok) throw new Error(answer.statusText);
      write((await answer.json()).reply);
      // A hidden panel still takes the reply, as it is merely detached; the page then learns the
      // new count, 1 for the first reply.
      if (!panel.isConnected) tell('onUnreadCountChange', ++unread);
    } catch {
      write('This did not arrive. Please try again.');
      // Puts the text back for another try, unless something new was typed meanwhile.
      field.value ||= text;
    }
  }

  const commands = {
    // Copies the options, so that `update` changes this copy and not the object of the page.
    boot: (options) => void (user = { ...options }),
    update: (options) => void Object.assign(user, options),
    shutdown() {
      commands.hide();
      panel = undefined;
      user = {};
    },
    // Does nothing without a visible panel, so onHide follows only a real closing, and shutdown
    // may call this at any time.
    hide() {
      if (!panel?.isConnected) return;
      panel.remove();
      tell('onHide');
    },
    show() {
      if (!panel) build();
      if (panel.isConnected) return;
      document.body.append(panel);
      panel.shadowRoot.querySelector('textarea').focus();
      tell('onShow');
      if (unread) tell('onUnreadCountChange', (unread = 0));
    },
    showMessages: () => commands.show(),
    showNewMessage(text = '') {
      commands.show();
      panel.shadowRoot.querySelector('textarea').value ||= text;
    },
    getVisitorId: () => user.user_id,
    onShow: (listener) => void listeners.onShow.push(listener),
    onHide: (listener) => void listeners.onHide.push(listener),
    // Tells the present count at once, so a listener that comes late need not wait for the next
    // change.
    onUnreadCountChange(listener) {
      listeners.onUnreadCountChange.push(listener);
      listener(unread);
    },
  };

  // Calls made before this script ran wait in `q` as lists of arguments. They must be taken before
  // the function that holds them is replaced, and are then repeated in their order.
  const waiting = window.Intercom?.q ?? [];
  window.Intercom = (name, ...details) => commands[name]?.(...details);
  for (const details of waiting) window.Intercom(...details);
})();
