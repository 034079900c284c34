// The host that model files come from, a piece at a time. The files are made up: no model is in them.
import { createHash } from 'node:crypto';
import { Refusal, type Routes } from './routing.ts';
import type { World } from './world.ts';

/**
 * What goes wrong with an answer: the connection breaks in the middle, a bit is flipped, bytes are missing, or the
 * whole file is sent unasked.
 */
type Trouble = 'well' | 'break' | 'flip' | 'cut' | 'whole' | 'refuse';

export type ModelHost = ReturnType<typeof newModelHost>;

export function newModelHost() {
  return {
    /** The file behind every address here. */
    file: madeUpModel(10_000_000),
    /** One for each answer to come; without any, all goes well. */
    troubles: [] as Trouble[],
    /** First and last byte of each piece that was sent whole. */
    sent: [] as [first: number, last: number][],
  };
}

/** No two parts of it are the same, so that a piece in the wrong place is noticed. */
export function madeUpModel(size: number): Uint8Array {
  const numbers = new Uint32Array(Math.ceil(size / 4));
  for (let index = 0; index < numbers.length; index += 1) numbers[index] = Math.imul(index, 2654435761);
  return new Uint8Array(numbers.buffer, 0, size);
}

export const digestOf = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex');

export function models({ modelHost }: World): Routes {
  return {
    'GET /models/*': (request) => {
      const { file, sent } = modelHost;
      const trouble = modelHost.troubles.shift() ?? 'well';
      if (trouble === 'refuse') throw new Refusal(403, 'forbidden', 'This file is not for you');
      const range = /^bytes=(\d+)-(\d+)$/.exec(request.headers.get('range') ?? '');
      if (!range || trouble === 'whole') return new Response(file as BodyInit);
      const first = Number(range[1]);
      const last = Math.min(Number(range[2]), file.length - 1);
      if (first > last) return new Response(null, { status: 416 });
      const piece = file.slice(first, last + 1);
      if (trouble === 'flip') piece[0] = Number(piece[0]) ^ 1;
      if (trouble === 'well' || trouble === 'flip') sent.push([first, last]);
      const headers = { 'Content-Range': `bytes ${first}-${last}/${file.length}` };
      return new Response(trouble === 'break' ? brokenLine() : trouble === 'cut' ? piece.slice(0, -1) : piece, {
        status: 206,
        headers,
      });
    },
  };
}

function brokenLine(): ReadableStream {
  return new ReadableStream({ start: (controller) => controller.error(new Error('The line broke')) });
}
