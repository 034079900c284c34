export type ProviderPackCatalogErrorCode =
  /** A saved pack failed its checks; an older one or the built-in one is shown. */
  | 'cached-pack-invalid'
  /** Nothing could be shown. */
  | 'bundled-integrity-failed'
  | 'rollout-disabled'
  /** The server's pack failed its checks, or may not replace the pack in use. */
  | 'remote-pack-rejected'
  /** The server sent different listings with the same version. */
  | 'version-conflict'
  | 'remote-unavailable';

/** Returned together with listings and never thrown: the listings stay usable. */
export class ProviderPackCatalogError extends Error {
  override name = 'ProviderPackCatalogError';
  readonly code: ProviderPackCatalogErrorCode;

  constructor(code: ProviderPackCatalogErrorCode) {
    super(`Provider directory unavailable: ${code}`);
    this.code = code;
  }
}
