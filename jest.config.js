import androidPreset from 'jest-expo/android/jest-preset.js';

const [isCode, [babelJest, babelOptions]] = Object.entries(androidPreset.transform).find(([, how]) =>
  Array.isArray(how),
);

/** @type {import('jest').Config} */
export default {
  preset: 'jest-expo/android',
  transform: {
    ...androidPreset.transform,
    [isCode]: [babelJest, { ...babelOptions, plugins: ['./tests/importAsRequire.cjs'] }],
  },
  testMatch: ['<rootDir>/{src,scripts}/**/*.test.ts?(x)', '<rootDir>/tests/{phone,lives}/**/*.test.ts?(x)'],
  // It only ends what hangs. On a fresh clone a file's first test also compiles the app, and other checks run beside it.
  testTimeout: 120_000,
  // A test of the whole app ends in the middle of its life: what the app still waits for must not keep Jest waiting.
  forceExit: true,
  setupFilesAfterEnv: ['<rootDir>/tests/setup.ts'],
  // The hashes' library comes as modules that Jest can't read either.
  transformIgnorePatterns: androidPreset.transformIgnorePatterns.map((pattern) =>
    pattern.replace('(?!(', '(?!(@noble|'),
  ),
  moduleNameMapper: {
    // Whatever asks for the phone gets the pretended one.
    '^~/phone/(?!contracts)(\\w+)$': '<rootDir>/tests/phone/$1',
    '^expo-sensors$': '<rootDir>/tests/phone/sensors',
    '^~/(.*)$': '<rootDir>/src/$1',
    '^tests/(.*)$': '<rootDir>/tests/$1',
  },
};
