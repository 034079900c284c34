import { Platform } from 'react-native';
import { phone } from 'tests/phone';

// Animations jump to their end; otherwise they would go on drawing long after a test looked.
Object.assign(Platform.constants, { isDisableAnimations: true });

beforeEach(() => phone.reset());
afterAll(() => phone.reset());
