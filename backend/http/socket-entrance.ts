/** The first message in a socket holds the token of whoever has opened it: browsers send no headers with it, and addresses are logged. */
import type { SocketEntrance } from '@contract/realtime';
import type { WebSocket } from '@fastify/websocket';
import type { FastifyRequest } from 'fastify';
import type { Caller } from '../backend';
import type { Socket } from 'node:net';
import { isObject } from '../query/paths';
import { type Share, shareOf } from '../work/shares';
import { speaksAt } from './arrivals';
import { wake } from './one-at-a-time';
import { NOBODY } from './serve';

/** So long somebody may stay without a word, and so many bytes he may send before anybody knows him. */
const PATIENCE_MS = 10_000;
const MOST_BYTES = 16 * 1024;

/** The share of whoever comes in there: what he says from now on counts for him. Specs connect without a network. */
export function shareAt(request: FastifyRequest, caller: Caller): Share {
  const share = shareOf(caller, (request.raw.socket as Socket | undefined) ? request.ip : '');
  speaksAt(request, share);
  return share;
}

/** Resolves with what whoever has opened the socket says first, and never when he says too little or too much. */
export function entranceOf(socket: WebSocket, request: FastifyRequest): Promise<SocketEntrance> {
  const { raw, query } = request;
  const network = raw.socket as Socket | undefined;
  shareAt(request, NOBODY);
  // Before version 1 the token stood in the address, and the page waited for the first word.
  const { token } = query as { token?: unknown };
  if (typeof token === 'string') {
    if (network) wake(network);
    return Promise.resolve({ token, version: 0 });
  }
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
      if (network) wake(network);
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
