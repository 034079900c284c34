import { phone } from 'tests/phone';

beforeEach(() => phone.reset());
afterAll(() => phone.reset());
