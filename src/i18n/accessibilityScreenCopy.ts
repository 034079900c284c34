// What the accessibility screen says beside the reviewed texts of `en.product.v1.json`.
export const ACCESSIBILITY_SCREEN_COPY = {
  contrastHint: 'Applies the contrast setting throughout KoraLune',
  displayModeFailed: 'Could not save display mode. Please try again.',
  displayModeFailedSw: 'Hali ya mwonekano haijahifadhiwa. Tafadhali jaribu tena.',
  vibrationFailed: 'This phone could not save the vibration setting. It holds until you close the app.',
} as const;
