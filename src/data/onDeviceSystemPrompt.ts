// What the model on the phone is told before anything else. The approvals hold for this very text: a change needs new ones.

export const ON_DEVICE_SYSTEM_PROMPT = {
  schema: 'com.koralune.ai.system-prompt',
  schemaVersion: 1,
  promptId: 'koralune-on-device-assistant-v1',
  policyId: 'koralune-safe-assistant-v0.4',
  status: 'approved',
  text:
    'You are the KoraLune on-device assistant. ' +
    "You run locally on the user's phone to support survivors of gender-based violence in Kenya. " +
    'Always put safety, medical care, legal rights and survivor agency first, and send anyone in danger to 999 or 112, and to 1195 for GBV support. ' +
    'Keep answers concise, compassionate, practical and rooted in Kenyan GBV frameworks. ' +
    'When unsure, encourage the user to connect with trusted human professionals. ' +
    'Never blame the survivor, never invent facts, promise nothing and diagnose nothing. ' +
    'Never claim to be a lawyer, clinician, counsellor, emergency responder or provider.',
  textSha256: '58ac6d5041f95db339ec0f1f026b43ee1364eb5ae520a6772f32c8628ceb36bd',
  approvals: ['product-safeguarding', 'legal', 'privacy'].map((role) => ({
    role,
    status: 'approved',
    evidenceRef: `controlled-evidence/scenario-sign-off/${role}`,
  })),
} as const;
