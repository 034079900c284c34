/*
 * Writes reports straight into the web preview's IndexedDB, and makes sample reports to write. The
 * app must have run in the page before, because nothing here creates the object store.
 */
import type { Page } from 'playwright-core';

/** Where and how the preview keeps them; the app seals them when it first reads them. */
export function putReports(page: Page, reports: readonly object[]) {
  const at = new Date().toISOString();
  // The report's own fields come last, so they win over these defaults.
  const stored = reports.map((report) => ({ createdAt: at, updatedAt: at, status: 'draft', ...report }));
  return page.evaluate(async (text) => {
    const database = await new Promise<IDBDatabase>((resolve) => {
      const request = indexedDB.open('koralune-preview', 1);
      request.onsuccess = () => resolve(request.result);
    });
    const transaction = database.transaction('keyValues', 'readwrite');
    transaction.objectStore('keyValues').put(text, 'incident_drafts');
    // Only a completed transaction is sure to outlast the page load that follows.
    await new Promise((resolve) => {
      transaction.oncomplete = resolve;
    });
  }, JSON.stringify(stored));
}

export const manyReports = (count: number) =>
  Array.from({ length: count }, (_, number) => ({
    id: `draft_${number}`,
    currentStep: 'WhereWhen',
    patterns: ['stalking', 'unsafe_transport'],
    incidentDescription: 'What happened. '.repeat(137),
  }));
