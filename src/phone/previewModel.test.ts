import { digestOf, newModelHost } from 'tests/server/models';
import { previewModel } from './preview/modelFile.web';

// The address is read as soon as the module loads. `/models` replaces the whole path, so `/api` is
// gone from the expected host.
jest.mock('./device', () => ({ device: { buildSettings: () => ({ api: { baseUrl: 'http://localhost:1/api' } }) } }));

test('the preview expects the very file that the stand-in server serves', () => {
  const { file } = newModelHost();
  expect(previewModel).toEqual({
    host: 'http://localhost:1/models',
    sha256: digestOf(file),
    sizeBytes: file.length,
  });
});
