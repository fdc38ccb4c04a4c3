/**
 * The page that films on a desktop, in a frame of the client. The client sends it "start", and "stop" or "discard"; the page
 * answers with `{ broadcasterEvent: { name, data } }`. Its token is in the address after the "#".
 */
import { settings } from '@core/platform/settings';
import { LiveBroadcaster } from './live-broadcaster';

const client = new URL(document.referrer || location.href).origin;
const tell = (name: string, data?: unknown): void => parent.postMessage({ broadcasterEvent: { name, data } }, client);

const place = { serverUrl: `${location.origin}/`, token: location.hash.slice(1), iceServers: settings.iceServers };
history.replaceState(null, '', location.pathname);
const broadcaster = new LiveBroadcaster(place, () => tell('over'));

async function show(): Promise<void> {
  const video = document.querySelector('video');
  const stream = await broadcaster.openCamera();
  if (video && video.srcObject !== stream) video.srcObject = stream;
}

/** False when the client has given up, perhaps before the user has allowed the camera. */
let isWanted = false;
let stopping = Promise.resolve();

async function start(): Promise<void> {
  isWanted = true;
  try {
    await show();
  } catch {
    return tell('error', 'camera');
  }
  await stopping;
  if (!isWanted) return;
  try {
    tell('registeredBroadcastId', await broadcaster.start());
  } catch {
    tell('error', 'connection');
  }
}

function stop(isKept: boolean): void {
  isWanted = false;
  stopping = broadcaster.stop(isKept).then(
    () => tell('stopped'),
    () => tell('cut'),
  );
}

addEventListener('message', ({ source, origin, data }: MessageEvent<unknown>) => {
  if (source !== parent || origin !== client) return;
  if (data === 'start') void start();
  else if (data === 'stop' || data === 'discard') stop(data === 'stop');
});

tell('loaded');
show().then(
  () => tell('ready'),
  () => tell('error', 'camera'),
);
