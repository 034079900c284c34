/*
 * Imitates the phone's sharing in the browser: a dialog takes the place of the share sheet, and
 * sharing a file downloads it. The PDF is a fixed page that ignores the HTML it is asked to print.
 */
import type { Sharing } from './contracts';
import { files } from './files';
import { cacheFile } from './preview/cacheFile';
import { openDialog } from './preview/dialog';

/** One empty page: only a phone can turn the document into print. */
const STAND_IN_PDF = `%PDF-1.4
1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj
2 0 obj <</Type/Pages/Kids[3 0 R]/Count 1>> endobj
3 0 obj <</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]>> endobj
trailer <</Root 1 0 R>>
%%EOF
`;

export const sharing: Sharing = {
  async text(message, title = 'Share') {
    const { answer } = openDialog({ title, message, buttons: ['Close', 'Share'] });
    // The answer is the button's index, so 1 is "Share".
    return (await answer) === 1 ? 'shared' : 'dismissed';
  },
  async file(uri, mimeType, title = 'Share') {
    const name = decodeURIComponent(uri.slice(uri.lastIndexOf('/') + 1));
    const address = await files.viewUri(uri);
    const { answer } = openDialog({ title, message: `${name}\n${mimeType}`, buttons: ['Close', 'Share'] });
    if ((await answer) === 1) Object.assign(document.createElement('a'), { href: address, download: name }).click();
    // Runs after either answer, so that a blob address does not keep its bytes in memory.
    URL.revokeObjectURL(address);
  },
  toPdf: () => cacheFile('document.pdf', STAND_IN_PDF),
};
