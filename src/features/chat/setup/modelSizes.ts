// Sizes of the model on the phone, in words.
const GIB = 1024 ** 3;

export function formatGib(bytes?: number): string | undefined {
  return bytes !== undefined && Number.isFinite(bytes) && bytes >= 0 ? `${(bytes / GIB).toFixed(2)} GiB` : undefined;
}

/** The exact number of bytes, for the question before a download. */
export function formatExactSize(bytes?: number): string | undefined {
  if (!bytes || !Number.isSafeInteger(bytes) || bytes < 0) return undefined;
  return `${bytes.toLocaleString('en-US')} bytes (${formatGib(bytes)})`;
}
