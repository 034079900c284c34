import { device } from '../device';

const { api } = device.buildSettings() as { api: { baseUrl: string } };

/** What the stand-in server serves in a model's place, so that a preview of a test build has something to fetch. */
export const previewModel = {
  host: new URL('/models', api.baseUrl).href,
  sha256: '20c717f825b34f2e33526c1afe3ec874640c78cb780f07b0c6ba92429c2bf7f9',
  sizeBytes: 10_000_000,
};
