/** The first message in a socket holds the token of whoever has opened it: browsers send no headers with it, and addresses are logged. */
import type { WebSocket } from '@fastify/websocket';
import type { FastifyRequest } from 'fastify';
import { isObject } from '../query/paths';

/** So long somebody may stay without a word, and so many bytes he may send before anybody knows him. */
const PATIENCE_MS = 10_000;
const MOST_BYTES = 16 * 1024;

/** Resolves with the token of whoever has opened the socket, and never when he says too little or too much. */
export function tokenOfSocket(socket: WebSocket, { raw }: FastifyRequest): Promise<string> {
  // Specs connect without a network.
  const network = raw.socket as typeof raw.socket | undefined;
  const before = network?.bytesRead ?? 0;
  return new Promise((resolve) => {
    const look = () => {
      if (network && network.bytesRead - before > MOST_BYTES) socket.terminate();
    };
    const clock = setTimeout(() => {
      socket.terminate();
    }, PATIENCE_MS).unref();
    const end = () => {
      clearTimeout(clock);
      network?.off('data', look);
    };
    network?.on('data', look);
    socket.once('close', end);
    socket.once('message', (data: Buffer) => {
      end();
      resolve(tokenIn(data.toString()));
    });
  });
}

function tokenIn(text: string): string {
  try {
    const said: unknown = JSON.parse(text);
    return isObject(said) && typeof said['token'] === 'string' ? said['token'] : '';
  } catch {
    return '';
  }
}
