import type { Files } from '../contracts';

export const PIECE_BYTES = 1024 * 1024;

/** The file as one Blob, without ever holding more than a piece of it here. */
export async function readAsBlob(files: Files, uri: string, type: string): Promise<Blob> {
  const reader = await files.open(uri);
  const pieces: Blob[] = [];
  try {
    for (;;) {
      const piece = await reader.read(PIECE_BYTES);
      if (piece.length === 0) return new Blob(pieces, { type });
      pieces.push(new Blob([piece as BlobPart]));
    }
  } finally {
    reader.close();
  }
}
