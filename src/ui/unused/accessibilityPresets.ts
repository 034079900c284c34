// Nothing in the app uses this at present.

/** Roles and words of controls that several screens share. */
export const accessibilityPresets = {
  incidentForm: {
    patternSelection: {
      accessibilityRole: 'radio',
      accessibilityHint: 'Select the type of incident that occurred',
    },
    descriptionField: {
      accessibilityRole: 'text',
      accessibilityHint: 'Describe what happened in detail',
      multiline: true,
    },
    evidenceUpload: {
      accessibilityRole: 'button',
      accessibilityHint: 'Add photos, audio, or documents as evidence',
    },
  },
  navigation: {
    backButton: {
      accessibilityRole: 'button',
      accessibilityLabel: 'Go back',
      accessibilityHint: 'Return to previous screen',
    },
    nextButton: {
      accessibilityRole: 'button',
      accessibilityLabel: 'Continue',
      accessibilityHint: 'Proceed to next step',
    },
    saveButton: {
      accessibilityRole: 'button',
      accessibilityLabel: 'Save draft',
      accessibilityHint: 'Save current progress',
    },
  },
} as const;
