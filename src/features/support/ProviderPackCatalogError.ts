export type ProviderPackCatalogErrorCode =
  /** A saved pack failed its checks; an older one or the built-in one is shown. */
  | 'cached-pack-invalid'
  /** Nothing could be shown. */
  | 'bundled-integrity-failed'
  | 'rollout-disabled'
  /** What the server sent failed its checks or may not take the place of the pack in use. */
  | 'remote-pack-rejected'
  /** The server sent other listings under the version in use. */
  | 'version-conflict'
  | 'remote-unavailable';

/** Comes with a result and is never thrown: the listings in hand stay. */
export class ProviderPackCatalogError extends Error {
  override name = 'ProviderPackCatalogError';
  readonly code: ProviderPackCatalogErrorCode;

  constructor(code: ProviderPackCatalogErrorCode) {
    super(`Provider directory unavailable: ${code}`);
    this.code = code;
  }
}
