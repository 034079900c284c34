/*
 * Plays the phone's share sheet and PDF printer for tests. `toPdf` puts its result among the same
 * `phone.files` that `file` looks in, so a printed page can be shared, while a path that nobody
 * wrote is refused.
 */
import type { Sharing } from '~/phone/contracts';
import { operation } from './controls';
import { phone } from './index';
import { pretended } from './pretended';

const state = pretended('sharing', () => ({ printed: 0 }));

export const sharing: Sharing = {
  // Android never says that the sheet was closed.
  text: (message, title) => operation('sharing.text', [message, title], () => 'shared'),
  file: (uri, mimeType, title) =>
    operation('sharing.file', [uri, mimeType, title], () => {
      if (!phone.files.has(uri)) throw new Error(`No file to share at ${uri}`);
    }),
  toPdf: (html) =>
    operation('sharing.toPdf', [html], () => {
      // Counts up before the name is built, so the first page is Print/1.pdf and the next print
      // gets a name of its own.
      state.printed += 1;
      const uri = `${phone.cache}Print/${state.printed}.pdf`;
      phone.files.set(uri, new TextEncoder().encode(`%PDF-1.4\n${html}`));
      return uri;
    }),
};
