import { fileURLToPath } from 'node:url'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'vitest/config'

const raiz = fileURLToPath(new URL('.', import.meta.url))

/** `#ui/x` is `src/ui/x`: the same short names in the page, the host and the tests. */
export const alias = [
  { find: /^#(app|shell|nav|ui|data|features|system|platform)\//, replacement: `${raiz}src/$1/` },
  { find: '#registry', replacement: `${raiz}src/registry.ts` },
  { find: /^#(host|bench|cloud)\//, replacement: `${raiz}$1/` },
]

export default defineConfig({
  root: raiz,
  plugins: [react()],
  resolve: { alias },
  build: { outDir: 'dist/pagina', emptyOutDir: true, target: 'es2022', chunkSizeWarningLimit: 1500 },
  test: {
    include: ['src/**/*.test.{ts,tsx}', 'host/**/*.test.ts', 'cloud/**/*.test.ts', 'bench/**/*.test.ts'],
    environment: 'node',
    isolate: false,
    setupFiles: 'src/app/limpiarEntreArchivos.ts',
    globalSetup: 'src/platform/node/carpetaTemporal.ts',
    testTimeout: 60_000,
    hookTimeout: 60_000,
    restoreMocks: true,
    // As the browser tests: the report names what needed a second try.
    retry: process.env.CI ? 1 : 0,
  },
})
