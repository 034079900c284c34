// The one download that may run, and how a person stops it.

export class ModelDownloadPausedError extends Error {
  override name = 'ModelDownloadPausedError';
  constructor(fileName: string) {
    super(`Download paused for ${fileName}`);
  }
}

export class ModelDownloadCancelledError extends Error {
  override name = 'ModelDownloadCancelledError';
  constructor(fileName: string) {
    super(`Download cancelled and partial data removed for ${fileName}`);
  }
}

/** Each resolves when the download has ended, with whether it ended in that way. */
export type ActiveModelDownload = { fileName: string; pause(): Promise<boolean>; cancel(): Promise<boolean> };

let active: ActiveModelDownload | null = null;

/** Counts as the active download while `work` runs. */
export async function whileActive<T>(download: ActiveModelDownload, work: Promise<T>): Promise<T> {
  active = download;
  try {
    return await work;
  } finally {
    if (active === download) active = null;
  }
}

export async function pauseActiveModelDownload(): Promise<boolean> {
  return active ? active.pause() : false;
}

export async function cancelActiveModelDownload(): Promise<boolean> {
  return active ? active.cancel() : false;
}

export function getActiveDownloadFileName(): string | null {
  return active?.fileName ?? null;
}
