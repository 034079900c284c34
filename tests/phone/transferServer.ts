/*
 * Answers the transfer tests over real HTTP on this computer: `answer` chooses by URL between an
 * empty page, the letters, a report of an upload and a 404. Nothing is remembered between
 * requests, so a resumed download has to say in its Range header where it goes on.
 */
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { letters } from './storageContract.ts';

/** The other end of the transfers that the phone's faces are tried with, and an empty page to try them in. */
export async function startTransferServer() {
  const server = createServer((request, response) => void answer(request, response));
  // Port 0 lets the system choose a free port, so the address can be read only after listening has
  // begun.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    close() {
      // A download that stopped halfway is still open, and `close` alone would wait for it.
      server.closeAllConnections();
      server.close();
    },
  };
}

async function answer(request: IncomingMessage, response: ServerResponse) {
  if (request.url === '/') response.setHeader('Content-Type', 'text/html').end('<!doctype html>');
  else if (request.url?.startsWith('/letters')) sendLetters(request, response);
  else if (request.url === '/upload') await tellParts(request, response);
  else response.writeHead(404).end('an error page');
}

function sendLetters(request: IncomingMessage, response: ServerResponse) {
  // "bytes=100000-" gives 100,000 and a 206 with the rest. Without the header it is 0, and
  // everything goes out with a 200.
  const from = Number(/bytes=(\d+)-/.exec(request.headers.range ?? '')?.[1] ?? 0);
  const rest = letters().slice(from);
  response.writeHead(from > 0 ? 206 : 200, { 'Content-Length': rest.length });
  // The connection stops halfway without an error, as in a tunnel.
  if (request.url?.endsWith('halfway')) response.write(rest.slice(0, rest.length / 2));
  else response.end(rest);
}

async function tellParts(request: IncomingMessage, response: ServerResponse) {
  const body = (await request.toArray()).join('');
  // The body starts with its boundary, so the first line is what separates the parts. Splitting
  // leaves an empty piece in front and the closing dashes at the end, which `slice(1, -1)` drops.
  const [boundary = ''] = body.split('\r\n');
  const parts = body
    .split(boundary)
    .slice(1, -1)
    .map((part) =>
      part
        .replace(/Content-Disposition: form-data; /i, '')
        .replace(/\s+/g, ' ')
        .trim(),
    );
  const seen = { method: request.method, case: request.headers['x-case'], parts };
  response.writeHead(201).end(JSON.stringify(seen));
}
