// Serves the exported preview, pointed at the stand-in server of one test.
import { readFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname, join, normalize } from 'node:path';
import { buildSettings } from '../../build.settings.ts';

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.css': 'text/css',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.webp': 'image/webp',
  '.ttf': 'font/ttf',
  '.wasm': 'application/wasm',
};
const exportedHost = new URL(buildSettings.api.baseUrl).host;

export async function servePreview(folder: string, standInUrl: string) {
  const server = createServer(async (request, response) => {
    const path = decodeURIComponent(new URL(request.url ?? '/', 'http://localhost').pathname);
    const isFile = extname(path) !== '';
    // Every other address is a place inside the app.
    const file = join(folder, isFile ? normalize(path) : 'index.html');
    const content = await readFile(file).catch(() => null);
    if (content === null) return response.writeHead(404).end();
    const type = TYPES[extname(file)] ?? 'application/octet-stream';
    // The export has the development address built in; each test's server has its own port.
    const body = extname(file) === '.js' ? String(content).replaceAll(exportedHost, new URL(standInUrl).host) : content;
    response.writeHead(200, { 'Content-Type': type, 'Cache-Control': 'no-store' }).end(body);
  });
  await new Promise<void>((resolve) => {
    server.listen(0, 'localhost', resolve);
  });
  return {
    url: `http://localhost:${(server.address() as AddressInfo).port}`,
    async close() {
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
    },
  };
}
