import { defineConfig } from '@playwright/test'

/** Set by `unNavegador` before the workers read this file. */
const wsEndpoint = process.env.TIENDORA_NAVEGADOR

/** What a test puts into the shop is of the day that the page shows, also while it is tomorrow elsewhere. */
const timezoneId = 'America/Mexico_City'
process.env.TZ = timezoneId

export default defineConfig({
  testDir: 'e2e',
  testMatch: '**/*.e2e.ts',
  outputDir: 'test-results',
  globalSetup: ['./src/platform/node/carpetaTemporal.ts', './e2e/unNavegador.ts'],
  fullyParallel: true,
  workers: 4,
  // Only for a machine that stalls longer than a test may take. What needs its second try is a fault until it is known why.
  retries: 1,
  // Enough for a slow machine that does other things too: only a failure waits this long.
  timeout: 90_000,
  expect: { timeout: 20_000 },
  use: {
    // A press that finds nothing to press ends the test there, not minutes later.
    actionTimeout: 45_000,
    connectOptions: wsEndpoint ? { wsEndpoint } : undefined,
    locale: 'es-MX',
    timezoneId,
    viewport: { width: 1280, height: 800 },
    screenshot: 'only-on-failure',
  },
})
