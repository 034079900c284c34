import { env } from '~/core/config/env';
import type { RuntimeEnv } from '~/core/config/runtimeEnv';

export type LocalAssistantConfig = RuntimeEnv['localAssistant'];

/** What this build says about the assistant on the phone. */
export const localAssistantConfig: Readonly<LocalAssistantConfig> = env.localAssistant;

/** For whatever would need the model. */
export function assertAssistantEnabled(): void {
  if (!localAssistantConfig.enabled) throw new Error('Local assistant is disabled via configuration.');
}
