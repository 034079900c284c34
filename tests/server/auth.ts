// Accounts as the maker's auth server offers them: sessions, sign-up, links by mail, passwords.
import { type Account, hashPassword, isPassword, newToken, type PasswordHash } from './accounts.ts';
import { Refusal, type Routes, readJson } from './routing.ts';
import type { World } from './world.ts';

/** Waits for its confirmation link; no account holds the address until then. */
type SignUp = { email: string; password: PasswordHash; profile: Record<string, unknown>; upgrades?: Account };
/**
 * What opening the link does: `confirm` turns a waiting sign-up into an account, `verify` puts an
 * address on an account that exists, and `reset` allows a new password. The kind also picks the
 * mail text and the path in the link, so a new kind needs an entry in MAIL_TEXTS.
 */
type Purpose =
  | { kind: 'confirm'; signUp: SignUp }
  | { kind: 'verify'; account: Account; email: string }
  | { kind: 'reset'; account: Account };
/**
 * `expiresAt` is the first millisecond at which the link no longer works. `wrongPasswords` is
 * counted for `confirm` links alone.
 */
type Link = { purpose: Purpose; expiresAt: number; wrongPasswords: number };

const HOUR = 3_600_000;
const MAIL_TEXTS = {
  confirm: ['Finish creating your KoraLune account', 'Open this link on your phone to finish creating your account:'],
  verify: ['Confirm your email for KoraLune', 'Open this link on your phone to confirm this address:'],
  reset: ['Choose a new KoraLune password', 'Open this link on your phone to choose a new password:'],
} as const;
const CHECK_EMAIL = { message: 'If that address can be used, a link to finish will arrive there soon.' };

/**
 * The routes share three maps: waiting sign-ups by address, links by token, and attempt times by
 * the name of what is limited. No timer runs; the age of a link or an attempt is judged when it is
 * next looked up.
 */
export function auth({ clock, mailbox, accounts }: World): Routes {
  const signUps = new Map<string, SignUp>();
  const links = new Map<string, Link>();
  const attempts = new Map<string, number[]>();

  /** Counts one attempt; the one above `most` within `span` is refused. */
  function limit(what: string, most: number, span = HOUR) {
    // A sliding window: times that have reached the span drop out here, and a refused attempt is
    // not recorded, so trying again does not lengthen the wait. With 10 per quarter hour, the
    // eleventh passes once the first is 900,000 ms old.
    const recent = (attempts.get(what) ?? []).filter((at) => clock.now() - at < span);
    if (recent.length >= most) throw new Refusal(429, 'rate_limited', 'Too many attempts. Try again later.');
    attempts.set(what, [...recent, clock.now()]);
  }

  // The token is both the key in `links` and the fragment of the mailed link, so the routes can
  // find the purpose from the token alone. A new link leaves earlier ones in place.
  function mailLink(to: string, locale: unknown, purpose: Purpose) {
    const token = newToken();
    links.set(token, { purpose, expiresAt: clock.now() + HOUR, wrongPasswords: 0 });
    const [subject, sentence] = MAIL_TEXTS[purpose.kind];
    const link = `koralune://auth/${purpose.kind}#t=${token}`;
    mailbox.send({ to, subject, text: `${sentence}\n${link}`, link, locale: String(locale ?? 'en') });
  }

  /** Someone signs up or gives an anonymous account a name; with mail on, the address has to be confirmed first. */
  async function createNamed(body: Record<string, unknown>, upgrades?: Account) {
    const { email, password } = credentials(body, 'Invalid signup payload');
    refuseWeakPassword(password, email);
    const signUp: SignUp = { email, password: await hashPassword(password), profile: profileOf(body), upgrades };
    // Looked up after the hash has been awaited. From here to `finish` nothing waits, so with mail
    // off no other request can take the address in between.
    const taken = accounts.byEmail(email);
    if (mailbox.on) {
      // The answer never tells whether somebody has an account here.
      if (taken) mailbox.send(alreadyHere(email, body.locale));
      else {
        // A later sign-up for the same address replaces this entry, but each mailed link keeps the
        // sign-up it was made for, and with it the password it expects.
        signUps.set(email, signUp);
        mailLink(email, body.locale, { kind: 'confirm', signUp });
      }
      return CHECK_EMAIL;
    }
    if (taken) {
      const code = upgrades ? 'upgrade_not_completed' : 'signup_not_completed';
      throw new Refusal(400, code, 'We could not create an account with these details.');
    }
    // Reached with mail off: the account has no confirmation time, yet gets its session at once.
    return accounts.startSession(finish(signUp, null));
  }

  // An upgrade is written onto the anonymous account itself, so its id and the references to it
  // stay good; new profile fields win over old ones of the same name. Nothing here checks that the
  // address is free, so callers must do that first.
  function finish({ email, password, profile, upgrades }: SignUp, confirmedAt: string | null): Account {
    signUps.delete(email);
    if (!upgrades) return accounts.create({ email, password, profile, confirmedAt });
    return Object.assign(upgrades, { email, password, confirmedAt, profile: { ...upgrades.profile, ...profile } });
  }

  return {
    async 'POST /auth/token'(request) {
      const body = await readJson(request);
      // A refresh carries no address or password, so it has to branch off before `credentials`
      // asks for them.
      if (new URL(request.url).searchParams.get('grant_type') === 'refresh_token') {
        return accounts.refresh(String(body.refresh_token));
      }
      const { email, password } = credentials(body, 'Invalid password login payload');
      // Counted before the password is looked at, so the right one is refused too once the limit
      // is full. A successful sign-in clears the count.
      limit(`sign in ${email}`, 10, HOUR / 4);
      const account = accounts.byEmail(email);
      // Without an account the check still runs, with null for the hash; the separate test of
      // `account` then refuses, whatever the check returned.
      if (!(await isPassword(password, account?.password ?? null)) || !account) {
        // Whoever knows the waiting password is told to confirm the address. Anyone else gets the
        // same refusal as for an unknown address.
        const waiting = signUps.get(email);
        if (waiting && (await isPassword(password, waiting.password))) {
          throw new Refusal(403, 'email_unconfirmed', 'Confirm your email address first.');
        }
        throw new Refusal(400, 'invalid_credentials', 'The email or password is not right.');
      }
      attempts.delete(`sign in ${email}`);
      return accounts.startSession(account);
    },

    async 'POST /auth/signup'(request) {
      const body = await readJson(request);
      const profile = profileOf(body);
      if (profile.provider === 'anonymous') return accounts.startSession(accounts.create({}));
      return createNamed(body);
    },

    async 'POST /auth/upgrade'(request) {
      const account = accounts.signedIn(request);
      // An account that has an address changes it through /auth/email instead, which asks for the
      // current password.
      if (account.email !== null) throw new Refusal(409, 'upgrade_not_completed', 'This account already has an email.');
      return createNamed(await readJson(request), account);
    },

    async 'POST /auth/recover'(request) {
      const { email, locale } = await readJson(request);
      // Counted before the lookup, so known and unknown addresses reach the limit alike, and both
      // get the same empty answer.
      limit(`recover ${email}`, 5);
      const account = accounts.byEmail(String(email));
      if (account) mailLink(String(email), locale, { kind: 'reset', account });
      return {};
    },

    async 'POST /auth/reset'(request) {
      const { token, password } = await readJson(request);
      const link = links.get(String(token));
      if (link?.purpose.kind !== 'reset' || link.expiresAt <= clock.now()) throw oldLink();
      const { account } = link.purpose;
      // Checked before the link is used up, so a weak choice leaves it open for another try.
      refuseWeakPassword(String(password ?? ''), account.email);
      // Has to come before the hash is awaited; otherwise a second request with the same token
      // could get through during the wait.
      links.delete(String(token));
      account.password = await hashPassword(String(password));
      // Whoever reads the mail sent to an address owns it.
      account.confirmedAt ??= new Date(clock.now()).toISOString();
      accounts.endSessionsOf(account);
      return {};
    },

    async 'POST /auth/verify'(request) {
      const { token, password } = await readJson(request);
      const link = links.get(String(token));
      if (!link || link.purpose.kind === 'reset' || link.expiresAt <= clock.now()) throw oldLink();
      const { purpose } = link;
      // The password ties the opened link to the person who signed up, since the mail could have
      // gone to a mistyped address. A `verify` link asks for none.
      if (purpose.kind === 'confirm' && !(await isPassword(String(password ?? ''), purpose.signUp.password))) {
        link.wrongPasswords += 1;
        // Four wrong passwords leave the link usable; the fifth removes it.
        if (link.wrongPasswords >= 5) links.delete(String(token));
        throw new Refusal(400, 'verify_failed', 'This link or password is not right.');
      }
      links.delete(String(token));
      const confirmedAt = new Date(clock.now()).toISOString();
      const email = purpose.kind === 'confirm' ? purpose.signUp.email : purpose.email;
      const holder = accounts.byEmail(email);
      // The address may have been taken since the mail went out. A `confirm` needs it free, while
      // a `verify` may find its own account there, as when it confirms an address already held.
      // The link is spent in either case.
      if (holder && (purpose.kind === 'confirm' || holder !== purpose.account)) throw oldLink();
      if (purpose.kind === 'confirm') finish(purpose.signUp, confirmedAt);
      else Object.assign(purpose.account, { email, confirmedAt });
      return {};
    },

    async 'POST /auth/verify/resend'(request) {
      const { email, locale } = await readJson(request);
      limit(`resend ${email}`, 3);
      const signUp = signUps.get(String(email));
      const account = accounts.byEmail(String(email));
      if (signUp) mailLink(signUp.email, locale, { kind: 'confirm', signUp });
      else if (account && !account.confirmedAt) {
        // An account made while mail was off holds its address without a confirmation time, so the
        // link goes to the address it already has.
        mailLink(String(email), locale, { kind: 'verify', account, email: String(email) });
      }
      return {};
    },

    async 'POST /auth/password'(request) {
      const account = accounts.signedIn(request);
      const body = await readJson(request);
      await refuseWrongPassword(account, body.current);
      refuseWeakPassword(String(body.new ?? ''), account.email);
      account.password = await hashPassword(String(body.new));
      // This ends the caller's own session too, so a new one is started and its tokens returned in
      // place of the old.
      accounts.endSessionsOf(account);
      return accounts.startSession(account);
    },

    async 'POST /auth/email'(request) {
      const account = accounts.signedIn(request);
      const body = await readJson(request);
      await refuseWrongPassword(account, body.password);
      const email = String(body.newEmail ?? '');
      if (!isEmail(email)) throw new Refusal(400, 'invalid_email', 'Enter a valid email address.');
      if (!mailbox.on) throw new Refusal(503, 'mail_unavailable', 'Email is not switched on yet.');
      // The caller gets the same empty answer for a taken address, whose owner is sent a notice.
      // The account keeps its old address until /auth/verify sees the new link.
      if (accounts.byEmail(email)) mailbox.send(alreadyHere(email, body.locale));
      else mailLink(email, body.locale, { kind: 'verify', account, email });
      return {};
    },

    async 'POST /auth/logout'(request) {
      const { refresh_token } = await readJson(request);
      if (new URL(request.url).searchParams.get('scope') === 'global') {
        // Goes by the access token, unlike the plain sign-out below, which needs just the refresh
        // token.
        return { revoked: accounts.endSessionsOf(accounts.signedIn(request)) };
      }
      accounts.endSession(refresh_token);
      return {};
    },
  };

  // Counts under a key of its own, apart from sign-in, and success clears it. It refuses by
  // throwing, so callers have to await it before they change anything.
  async function refuseWrongPassword(account: Account, password: unknown) {
    limit(`password ${account.id}`, 10, HOUR / 4);
    if (!(await isPassword(String(password ?? ''), account.password))) {
      throw new Refusal(400, 'password_incorrect', 'Your current password is not right.');
    }
    attempts.delete(`password ${account.id}`);
  }
}

const oldLink = () => new Refusal(400, 'token_invalid', 'This link is no longer valid.');

function alreadyHere(to: string, locale: unknown) {
  const text = 'Someone asked to use this address for a KoraLune account. It already has one: sign in instead.';
  return { to, subject: 'You already have a KoraLune account', text, locale: String(locale ?? 'en') };
}

const isEmail = (text: string) => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text);

function profileOf({ data }: Record<string, unknown>): Record<string, unknown> {
  return typeof data === 'object' && data !== null ? { ...data } : {};
}

function credentials({ email, password }: Record<string, unknown>, complaint: string) {
  if (typeof email !== 'string' || !isEmail(email) || typeof password !== 'string' || password === '') {
    throw new Refusal(400, 'invalid_payload', complaint);
  }
  // Lowercased so that sign-up and sign-in meet on one key however the address was typed; the
  // password stays as it is.
  return { email: email.toLowerCase(), password };
}

function refuseWeakPassword(password: string, email: string | null) {
  // Spreading goes by code point, so an emoji made of two UTF-16 units counts as one character.
  const characters = [...password];
  const name = email?.split('@')[0] ?? '';
  const complaint =
    (characters.length < 8 && 'Use at least 8 characters') ||
    (characters.length > 1024 && 'Use at most 1024 characters') ||
    (name.length >= 4 && password.toLowerCase().includes(name) && "Don't use your email address in the password") ||
    (new Set(characters).size < 5 && 'Use a less repetitive password') ||
    (/^(password|qwerty|12345678)/i.test(password) && 'That password is too easy to guess');
  if (complaint) throw new Refusal(400, 'weak_password', complaint);
}
