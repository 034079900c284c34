// The Android project runs this before it builds a release: see plugins/releaseBuild.ts.
import { buildSettings } from '../build.settings.ts';
import { releaseProblems } from '../src/core/config/releaseProblems.ts';

const problems = releaseProblems(buildSettings);
if (problems.length > 0) {
  console.error(`These settings are not fit for a release. Name a file with the right ones in KORALUNE_SETTINGS:`);
  for (const problem of problems) console.error(`- ${problem}`);
  process.exitCode = 1;
}
