/** A connection to the server for networks that block sockets: plain requests. Messages still arrive at once. */
import { LIVE_VERSION } from '@contract/realtime';
import { Fetch, Socket } from 'engine.io-client';
import { SESSION_ENDED, type Way } from './live-socket';

export function byRequests({ origin, pathname }: URL, token: string): Way {
  return ({ onMessage, onEnd }) => {
    let code = 0;
    const socket = new Socket(origin, {
      path: pathname,
      addTrailingSlash: false,
      transports: [Fetch],
      upgrade: false,
      query: { version: LIVE_VERSION },
      extraHeaders: { Authorization: `Bearer ${token}` },
    });
    socket.on('message', (text) => onMessage(String(text)));
    // The server's question shows that it is still there.
    socket.on('ping', () => onMessage('{}'));
    socket.on('error', (error) => {
      if (typeof error === 'object' && 'description' in error && error.description === 401) code = SESSION_ENDED;
    });
    socket.on('close', () => onEnd(code));
    return socket;
  };
}
