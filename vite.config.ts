import { fileURLToPath } from 'node:url'
import react from '@vitejs/plugin-react'
import type { Plugin } from 'vite'
import { defineConfig } from 'vitest/config'

const raiz = fileURLToPath(new URL('.', import.meta.url))

/** `#ui/x` is `src/ui/x`: the same short names in the page, the host and the tests. */
export const alias = [
  { find: /^#(app|shell|business|nav|ui|data|features|system|platform)\//, replacement: `${raiz}src/$1/` },
  { find: '#registry', replacement: `${raiz}src/registry.ts` },
  { find: /^#(host|bench|cloud)\//, replacement: `${raiz}$1/` },
]

/** The database engine of a browser without a host. The tests of whatever keeps data run on it, too. */
export const conMotorWasm = (otros: Record<string, string> = {}): Plugin => {
  const enNavegador = { 'better-sqlite3': 'sqlite/SqliteWasm', './copiarBase': 'sqlite/copiarBase', ...otros }
  const modulos = new Map(Object.entries(enNavegador))
  return {
    name: 'motor-wasm',
    enforce: 'pre',
    resolveId(id, de) {
      const modulo = de?.replaceAll('\\', '/').includes('/src/platform/') && modulos.get(id)
      return modulo ? `${raiz}src/platform/browser/${modulo}.ts` : undefined
    },
  }
}

/**
 * The engine of PDFs and its fonts as plain modules. Wrapped as old ones they would name the file that they came with,
 * and each thread that draws would bring a copy of its own.
 */
const pdfmakeComoModulo = (): Plugin => ({
  name: 'pdfmake-como-modulo',
  apply: 'build',
  transform: {
    filter: { id: /\/pdfmake\/build\// },
    handler: codigo => ({
      code: `const module = { exports: {} }, exports = module.exports;\n${codigo}\nexport default module.exports`,
      map: null,
    }),
  },
})

/** Our themes are plain ones: what would make others out of variables of the style sheet stays away from the first page. */
const temasSinVariables = (): Plugin => ({
  name: 'temas-sin-variables',
  apply: 'build',
  transform: {
    filter: { id: /@mui\/material\/styles\/(createTheme|ThemeProvider)WithVars\.mjs/ },
    handler: () => ({
      code: `export default function otro() { throw new Error('Este tema usa variables') }
        export { otro as createGetCssVar, otro as CssVarsProvider, otro as Experimental_CssVarsProvider,
          otro as getInitColorSchemeScript, otro as useColorScheme }`,
      map: null,
    }),
  },
})

/**
 * What is loaded together comes as one file, each with all that it needs beyond those above it: a hundred small ones
 * take a slow machine longer than what is in them. Everything else is split as it is used.
 */
const archivos = {
  cargador: 'vite/preload-helper.js',
  conexion: 'src/conectar.ts',
  programa: 'src/app/iniciar.tsx',
  asistente: 'src/features/onboarding/wizard/PantallaAsistenteInicial.tsx',
  negocio: 'src/app/pasosNegocio.ts',
  inicio: 'src/shell/PantallaShell.tsx src/shell/bar/BarraSecciones.tsx src/shell/keyboard/CapaTeclado.tsx',
  caja: 'src/features/pos/sale/PantallaVenta.tsx',
}

const groups = Object.entries(archivos).map(([name, modulos], i, todos) => ({
  name,
  test: (id: string) => modulos.split(' ').some(modulo => id.replaceAll('\\', '/').endsWith(modulo)),
  priority: todos.length - i,
}))

export default defineConfig({
  root: raiz,
  plugins: [
    react(),
    pdfmakeComoModulo(),
    temasSinVariables(),
    process.env.TIENDORA_MOTOR === 'wasm' && conMotorWasm(),
  ],
  resolve: { alias },
  build: {
    outDir: 'dist/pagina',
    emptyOutDir: true,
    target: 'es2022',
    chunkSizeWarningLimit: 1500,
    rolldownOptions: {
      output: { codeSplitting: { groups } },
      // The library of styles names it, and uses nothing of it.
      treeshake: { moduleSideEffects: [{ test: /hoist-non-react-statics/, sideEffects: false }] },
    },
  },
  // What it needs comes in files of its own, as in the page.
  worker: { format: 'es', plugins: () => [pdfmakeComoModulo()] },
  test: {
    include: ['src/**/*.test.{ts,tsx}', 'host/**/*.test.ts', 'cloud/**/*.test.ts', 'bench/**/*.test.ts'],
    environment: 'node',
    isolate: false,
    setupFiles: 'src/app/limpiarEntreArchivos.ts',
    globalSetup: 'src/platform/node/carpetaTemporal.ts',
    testTimeout: 60_000,
    hookTimeout: 60_000,
    restoreMocks: true,
    // What stands in for a part of the browser would stay for the files after it.
    unstubGlobals: true,
    // As the browser tests: the report names what needed a second try.
    retry: process.env.CI ? 1 : 0,
  },
})
