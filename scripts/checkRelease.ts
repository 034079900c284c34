// Says what keeps the settings from becoming a release. The Android project runs this too before it builds one: see
// plugins/releaseBuild.ts.
import { releaseProblems } from './releaseProblems.ts';

try {
  const { buildSettings, development } = await import('../build.settings.ts');
  const problems = releaseProblems(buildSettings, development);
  if (problems.length > 0) {
    console.error('These settings are not fit for a release. Name a file with the right ones in KORALUNE_SETTINGS:');
    for (const problem of problems) console.error(`- ${problem}`);
    process.exitCode = 1;
  }
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exitCode = 1;
}
