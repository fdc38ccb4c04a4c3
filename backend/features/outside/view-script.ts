/** The script that the service for charts gives to its customers: it shows a view in their page, and tells what people do there. */
export const VIEW_SCRIPT = `
(() => {
  class Viz {
    constructor(container, url, { width, height, onFirstInteractive }) {
      const frame = document.createElement('iframe');
      Object.assign(frame.style, { width, height, border: 0, display: 'block' });
      frame.src = url;
      const hearing = { marksselection: [], urlaction: [] };
      const view = { addEventListener: (name, hear) => hearing[name].push(hear) };
      addEventListener('message', ({ source, data }) => {
        if (source !== frame.contentWindow) return;
        const tell = (name, event) => hearing[name].forEach((hear) => hear(event));
        if (data.ready) onFirstInteractive({ view });
        if (data.url) tell('urlaction', { getUrl: () => data.url });
        if (data.marks) {
          const marks = data.marks.map((pairs) => ({ getPairs: () => pairs }));
          tell('marksselection', { getMarks: async () => marks });
        }
      });
      container.append(frame);
    }
  }
  window.tableau = { Viz };
})();
`;

/** The script within a view: a click on a bar marks it, and a click on a link is reported to the page that shows the view. */
export const PAGE_SCRIPT = `
const tell = (message) => parent.postMessage(message, '*');
addEventListener('click', (event) => {
  const link = event.target.closest('a');
  if (link) {
    event.preventDefault();
    return tell({ url: new URL(link.getAttribute('href'), location.href).href });
  }
  const bar = event.target.closest('li');
  if (!bar) return;
  bar.classList.toggle('marked');
  const marked = [...document.querySelectorAll('.marked')];
  tell({ marks: marked.map(({ dataset }) => [{ field: 'name', value: dataset.name }, { field: 'count', value: dataset.count }]) });
});
tell({ ready: true });
`;
