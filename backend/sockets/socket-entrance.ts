/** The first message in a socket holds the token of whoever has opened it: browsers send no headers with it, and addresses are logged. */
import type { SocketEntrance } from '@contract/realtime';
import type { WebSocket } from '@fastify/websocket';
import type { FastifyRequest } from 'fastify';
import type { Caller } from '../backend';
import type { Socket } from 'node:net';
import { isObject } from '../query/paths';
import { type Usage, usageOf } from '../work/usage';

/** In milliseconds: a socket that sends no token in this time is closed. */
const PATIENCE_MS = 10_000;

/** The usage of whoever has opened the socket. Specs connect without a network. */
export const usageAt = (request: FastifyRequest, caller: Caller): Usage =>
  usageOf(caller, (request.raw.socket as Socket | undefined) ? request.ip : '');

/** Resolves with what whoever has opened the socket says first, and never when he says nothing. */
export function entranceOf(socket: WebSocket, { query }: FastifyRequest): Promise<SocketEntrance> {
  // Before version 1 the token stood in the address, and the page waited for the first word.
  const { token } = query as { token?: unknown };
  if (typeof token === 'string') return Promise.resolve({ token, version: 0 });
  return new Promise((resolve) => {
    const clock = setTimeout(() => {
      socket.terminate();
    }, PATIENCE_MS).unref();
    const end = () => {
      clearTimeout(clock);
    };
    socket.once('close', end);
    socket.once('message', (data: Buffer) => {
      end();
      resolve(readEntrance(data.toString()));
    });
  });
}

function readEntrance(text: string): SocketEntrance {
  try {
    const said: unknown = JSON.parse(text);
    const { token, version } = isObject(said) ? said : {};
    return { token: typeof token === 'string' ? token : '', ...(version !== undefined && { version: Number(version) }) };
  } catch {
    return { token: '' };
  }
}
