/*
 * Sets up Vitest so that React Native code runs as its web version, with .web files tried before
 * plain ones.
 */
import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vitest/config';

/**
 * Ends in a slash, which the alias relies on: "@/" is replaced by this path, so "@/queries"
 * becomes the queries folder under it.
 */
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
    globalSetup: ['tests/support/unpackBrowser.ts'],
    setupFiles: ['tests/support/setup.ts'],
    server: { deps: { inline: [/react-native/, /expo/] } },
    // Long enough for a busy machine: they are there to end what hangs, not to measure.
    testTimeout: 90_000,
    hookTimeout: 180_000,
    expect: { poll: { timeout: 10_000 } },
  },
});
