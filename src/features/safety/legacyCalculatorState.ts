import { keyValueStore } from '~/phone/keyValueStore';

/** Earlier versions stored what the calculator showed. Nothing reads it any more, so a later start may remove it too. */
export async function removeLegacyCalculatorState(): Promise<void> {
  await keyValueStore.remove('calculator_state').catch(() => undefined);
}
