import { appearance } from '~/phone/appearance';

/** A browser has no font size setting that reaches React Native; the preview enlarges type as a phone would. */
export const useTypeScale = () => appearance.useWindow().fontScale;
