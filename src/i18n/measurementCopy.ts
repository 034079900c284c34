import resource from './resources/en.product.v1/measurement.json';

/** They exist in English only. */
export const getModeratedTestCopy = (_languageCode?: string) => resource;
