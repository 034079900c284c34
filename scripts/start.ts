// npm start: the app in a browser, with a stand-in for the maker's server beside it.
import { spawn } from 'node:child_process';
import { createServer } from 'node:net';
import { startStandIn } from '../tests/server/standIn.ts';

const standIn = await startStandIn(await freePort(8090));
// Everything that the server can switch on, so that it can be tried.
Object.assign(standIn.configuration, {
  features: { caseSubmission: true, partnerRouting: true, partnerCallback: true, onlineAssistant: true },
  onlineAssistantConsentVersion: 'online-assistant.v1',
  partnerConsentVersions: {
    partner_follow_up: 'partner-follow-up.ke-coast-dorva.v3',
    partner_callback: 'partner-callback.ke-coast-dorva.v1',
  },
});
const port = await freePort(8081);

const preview = spawn('expo', ['start', '--port', String(port), '--offline'], {
  env: { ...process.env, KORALUNE_SERVER: standIn.url, EXPO_NO_TELEMETRY: '1' },
  stdio: ['ignore', 'pipe', 'inherit'],
});

/** What only follows from working without the internet, which the preview always does. */
const KNOWN =
  /^.*(?:Networking has been disabled|Failed to download the latest version of React Native DevTools).*\n/gm;

// The addresses come when the preview answers, below all that was said before.
let told = false;
preview.stdout.on('data', (text) => {
  process.stdout.write(String(text).replace(KNOWN, ''));
  if (told || !String(text).includes('Waiting on')) return;
  told = true;
  console.log(`
  KoraLune in the browser    http://localhost:${port}
  Server: mails, switches    ${standIn.url}/control?preview=http://localhost:${port}

  The first page takes a moment to build. Ctrl-C ends both.
`);
});

for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => preview.kill(signal));
preview.once('close', (code) => {
  process.exitCode = code ?? 0;
  void standIn.close();
});

/** The wished port, or any other when something listens there already. */
function freePort(wish: number): Promise<number> {
  return new Promise((resolve, reject) => {
    const probe = createServer();
    probe.once('error', () => (wish ? resolve(freePort(0)) : reject(new Error('No port is free'))));
    probe.listen(wish, () => {
      const address = probe.address();
      probe.close(() => resolve(typeof address === 'object' && address ? address.port : wish));
    });
  });
}
