/*
 * Puts a caching fake in place of fetch, to show that plainFetch leaves nothing in it and that
 * removeKeptAnswers empties what a plain fetch left.
 */
import { phone } from 'tests/phone';
import { keepingAnswers } from 'tests/phone/keptAnswers';
import { plainFetch } from './plainFetch';
import { removeKeptAnswers } from './removeKeptAnswers';

const { fetch } = globalThis;
let answers = 0;
beforeEach(() => {
  answers = 0;
  const headers = { 'Cache-Control': 'max-age=86400' };
  globalThis.fetch = keepingAnswers(async () => {
    // The number grows only when the server is really asked, so a repeated number means a kept
    // answer.
    answers += 1;
    return Response.json({ answer: answers }, { headers });
  });
});
afterEach(() => {
  globalThis.fetch = fetch;
});

const ask = async (by: typeof fetch) => (await (await by('https://api.example/cases')).json()).answer;

test('no answer stays on the phone, or is given to whoever asks next', async () => {
  expect([await ask(plainFetch), await ask(plainFetch)]).toEqual([1, 2]);
  expect([...phone.files.keys()]).toEqual([]);
});

test('what older versions let the phone keep is removed, and its empty list stays', async () => {
  await removeKeptAnswers();
  expect([await ask(globalThis.fetch), await ask(globalThis.fetch)]).toEqual([1, 1]);
  expect(phone.files.size).toBe(1);
  await removeKeptAnswers();
  expect(phone.files.size).toBe(0);
  // A folder whose names all begin with "journal" holds no answers, so removeKeptAnswers must
  // leave it alone.
  const list = `${phone.cache}http-cache/journal`;
  phone.files.set(list, new Uint8Array());
  await removeKeptAnswers();
  expect([...phone.files.keys()]).toEqual([list]);
});
