/** Sends a file from disk, whole or the part that a player asks for when somebody seeks. */
import type { FastifyReply, FastifyRequest } from 'fastify';
import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';

/** For SVGs, which may hold scripts: these never run, even when somebody opens the picture by itself. */
const NO_SCRIPTS = "default-src 'none'; style-src 'unsafe-inline'; img-src data:; sandbox";

/** Whoever sends files that may run, such as those of course packages, sets a policy of his own before. */
export async function sendFile(
  request: FastifyRequest,
  reply: FastifyReply,
  path: string,
  contentType: string,
): Promise<FastifyReply> {
  const { size, mtimeMs } = await stat(path);
  const tag = `"${size.toString(16)}-${Math.round(mtimeMs).toString(16)}"`;
  void reply.headers({ etag: tag, 'accept-ranges': 'bytes', 'content-type': contentType });
  if (!reply.hasHeader('content-security-policy')) {
    void reply.header('x-content-type-options', 'nosniff');
    if (contentType.startsWith('image/svg')) void reply.header('content-security-policy', NO_SCRIPTS);
  }
  if (request.headers['if-none-match'] === tag) return reply.code(304).send();

  const { range, 'if-range': unchanged } = request.headers;
  const part = range && (!unchanged || unchanged === tag) ? readRange(range, size) : undefined;
  if (part === 'outside') return reply.code(416).header('content-range', `bytes */${size}`).send();
  if (part) void reply.code(206).header('content-range', `bytes ${part.start}-${part.end}/${size}`);
  const { start, end } = part ?? { start: 0, end: size - 1 };
  void reply.header('content-length', end - start + 1);
  return reply.send(size ? createReadStream(path, { start, end }) : '');
}

/** The part of the file that is asked for; nothing for headers that are not understood: then the whole file is the right answer. */
function readRange(header: string, size: number): { start: number; end: number } | 'outside' | undefined {
  const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(header.trim()) ?? [];
  if (from === undefined || to === undefined || (!from && !to)) return undefined;
  const start = from ? Number(from) : Math.max(size - Number(to), 0);
  const end = from && to ? Math.min(Number(to), size - 1) : size - 1;
  if (from && to && Number(to) < Number(from)) return undefined;
  return start >= size || end < start ? 'outside' : { start, end };
}
