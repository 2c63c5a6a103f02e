import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vitest/config';

const root = fileURLToPath(new URL('.', import.meta.url));

export default defineConfig({
  define: { __DEV__: 'true' },
  resolve: {
    alias: [
      { find: /^@\//, replacement: root },
      { find: /^react-native$/, replacement: 'react-native-web' },
    ],
    extensions: ['.web.tsx', '.web.ts', '.tsx', '.ts', '.jsx', '.js', '.mjs', '.json'],
  },
  test: {
    include: ['**/*.test.ts', '**/*.test.tsx'],
    exclude: ['node_modules', 'dist', 'build', 'data'],
    setupFiles: ['tests/setup.ts'],
    server: { deps: { inline: [/react-native/, /expo/] } },
    testTimeout: 20_000,
    // A busy machine needs more than the usual second until a page shows what it should.
    expect: { poll: { timeout: 10_000 } },
  },
});
