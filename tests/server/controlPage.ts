// What a person trying the preview sees of the server: its mails, and switches for good and bad days.
import type { Mail } from './mailbox.ts';
import type { Routes } from './routing.ts';
import type { World } from './world.ts';

export function controlPage(world: World): Routes {
  // Each name is both the button's label and the value it posts. The path "/" fits every request,
  // but the router leaves /control out, so this page still answers during a disturbance. The
  // newest disturbance wins and older ones stay listed until `calm` empties the list, which leaves
  // mail, reports and the clock as they are.
  const switches: Record<string, () => void> = {
    'Answer well': world.calm,
    'Answer slowly (5 seconds)': () => world.disturb({ path: '/', delay: 5000 }),
    'Be unreachable': () => world.disturb({ path: '/', drop: true }),
    'Refuse everything (503)': () => world.disturb({ path: '/', status: 503 }),
    'Turn mail on or off': () => {
      world.mailbox.on = !world.mailbox.on;
    },
    'Take reports or not': () => {
      // The features start empty, and a missing one counts as off, so the first press turns
      // reports on.
      world.configuration.features.caseSubmission = world.configuration.features.caseSubmission !== true;
    },
    'Let an hour pass': () => world.advance(3_600_000),
  };

  return {
    'GET /control': (request) => {
      const preview = new URL(request.url).searchParams.get('preview') ?? '';
      // `page` puts its text in unescaped, so whatever comes from the world is escaped before.
      // Mails are kept oldest first and shown newest first.
      return page(`
        <h1>The stand-in server</h1>
        <p>Mail is ${world.mailbox.on ? 'on' : 'off'}.
        Reports are ${world.configuration.features.caseSubmission ? 'taken' : 'not taken'}. Disturbed: ${escapeHtml(JSON.stringify(world.disturbances))}</p>
        <form method="post" action="/control">${Object.keys(switches)
          .map((name) => `<button name="switch" value="${escapeHtml(name)}">${escapeHtml(name)}</button>`)
          .join(' ')}</form>
        <h2>Mails</h2>
        ${
          world.mailbox.mails
            .map((mail) => letter(mail, preview))
            .reverse()
            .join('') || '<p>None yet.</p>'
        }`);
    },
    'POST /control': async (request) => {
      const name = new URLSearchParams(await request.text()).get('switch') ?? '';
      switches[name]?.();
      // A 303 makes the browser fetch the page with GET, so reloading doesn't press the switch
      // again. The referer brings back the `preview` parameter, which the form's own address
      // lacks.
      return new Response(null, { status: 303, headers: { Location: request.headers.get('referer') ?? '/control' } });
    },
    'GET /terms': () => page('<h1>Terms</h1><p>The real page stands on the product’s web site.</p>'),
    'GET /privacy': () => page('<h1>Privacy policy</h1><p>The real page stands on the product’s web site.</p>'),
  };
}

function letter({ to, subject, text, link, locale, at }: Mail, preview: string) {
  // A browser can't open the app's own links, so the preview takes them behind its own address.
  const inPreview = link && preview ? link.replace('koralune:/', preview) : undefined;
  return `<article>
    <h3>${escapeHtml(subject)}</h3>
    <p><small>To ${escapeHtml(to)}, ${escapeHtml(at)}, ${escapeHtml(locale)}</small></p>
    <pre>${escapeHtml(text)}</pre>
    ${inPreview ? `<a href="${escapeHtml(inPreview)}">Open in the preview</a>` : ''}
  </article>`;
}

function page(body: string) {
  const html = `<!doctype html><html lang="en"><meta name="viewport" content="width=device-width">
    <title>Stand-in server</title><style>body { font: 16px/1.5 system-ui; margin: 2rem auto; max-width: 45rem; padding: 0 1rem }
    pre { white-space: pre-wrap; overflow-wrap: anywhere } article { border-top: 1px solid #ccc }</style>${body}</html>`;
  // A bare string would be sent as JSON by the router, hence a Response.
  return new Response(html, { headers: { 'Content-Type': 'text/html; charset=utf-8' } });
}

function escapeHtml(text: string) {
  // One pass over the text, so the "&" of a new reference isn't escaped again: a double quote
  // becomes "&#34;". Single quotes stay, so attributes here need double ones.
  return text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`);
}
