/*
 * Runs the app's own `createTransfers` on the files of the pretended phone and passes the calls
 * through the controls under names that begin with "transfers".
 */
import type { Transfers } from '~/phone/contracts';
import { createTransfers } from '~/phone/shared/createTransfers';
import { operation, operationNow, operations } from './controls';
import { files } from './files';

const overFetch = createTransfers(files);

export const transfers: Transfers = {
  upload: (to, file, signal) => operation('transfers.upload', [to, file], () => overFetch.upload(to, file, signal)),
  download: (url, to) => operation('transfers.download', [url, to], () => overFetch.download(url, to)),
  resumable: (url, to, onProgress, saved) =>
    operationNow('transfers.resumable', [url, to, onProgress, saved], () => {
      // Making the transfer is one operation, and its `start` and `pause` are wrapped as further
      // ones. `savable` is handed on as it is.
      const transfer = overFetch.resumable(url, to, onProgress, saved);
      return {
        ...operations('transfers', { start: transfer.start, pause: transfer.pause }),
        savable: transfer.savable,
      };
    }),
};
