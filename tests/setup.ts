import { phone } from 'tests/phone';

beforeEach(() => phone.reset());
