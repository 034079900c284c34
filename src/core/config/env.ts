// The settings of this build, read once from what the build embeds. The app refuses to start when a server address is
// missing.
import { device } from '~/phone/device';
import { type AppConfig, parseRuntimeEnv, type RuntimeEnv, toAppConfig } from './runtimeEnv';

export const env: RuntimeEnv = parseRuntimeEnv(device.buildSettings());
export const appConfig: AppConfig = toAppConfig(env);
