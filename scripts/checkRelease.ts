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
  } else {
    const { website, support, partner } = buildSettings;
    console.log('People will turn to these. Only you can tell whether they are right:');
    console.log(`${website.baseUrl}, ${support.email}, ${partner.phone || 'no number of the partner'}`);
  }
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exitCode = 1;
}
