/**
 * Runs in the frame around a view of the service that draws figures: shows the view, and tells the client what people choose
 * in it. The page of the frame brings the service's own script, and tells this one in "data-view" what to show.
 */
const { view: given } = document.currentScript.dataset;
addEventListener('load', () => onIFrameLoaded(given && JSON.parse(given)));

function onIFrameLoaded({ containerId, url, height, width, origin } = defaults()) {
  const container = document.getElementById(containerId);
  const tell = (message) => parent.postMessage(message, origin);
  if (!window.tableau || !container || !url) return tell({ view: 'failed' });
  new window.tableau.Viz(container, url, {
    height: `${height}px`,
    width: `${width}px`,
    onFirstInteractive({ view }) {
      container.classList.remove('loading');
      tell({ view: 'shown' });
      view.addEventListener('marksselection', async (event) => {
        const marks = await event.getMarks();
        tell(marks.flatMap((mark) => mark.getPairs()));
      });
      view.addEventListener('urlaction', (event) => tell([{ value: event.getUrl() }]));
    },
  });
}

function defaults() {
  return { containerId: 'vizContainer', height: innerHeight, width: innerWidth, origin: location.origin };
}
