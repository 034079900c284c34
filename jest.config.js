/** @type {import('jest').Config} */
export default {
  preset: 'jest-expo/android',
  testMatch: ['<rootDir>/src/**/*.test.ts?(x)', '<rootDir>/tests/phone/**/*.test.ts?(x)'],
  setupFilesAfterEnv: ['<rootDir>/tests/setup.ts'],
  moduleNameMapper: {
    // Whatever asks for the phone gets the pretended one.
    '^(?:\\.\\.?/)+(?:src/)?phone/(?!contracts)(\\w+)$': '<rootDir>/tests/phone/$1',
    '^tests/(.*)$': '<rootDir>/tests/$1',
  },
};
