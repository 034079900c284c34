/*
 * Builds the transfers of the web version from this folder's files object.
 */
import type { Transfers } from './contracts';
import { files } from './files';
import { createTransfers } from './shared/createTransfers';

export const transfers: Transfers = createTransfers(files);
