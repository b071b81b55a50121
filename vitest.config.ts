import { playwright } from '@vitest/browser-playwright'
import { defineConfig, mergeConfig } from 'vitest/config'
import { findBrowser } from './browser.mjs'
import viteConfig from './vite.config.ts'

/** A busy machine is slow, not broken. */
const patience = { testTimeout: 60_000, hookTimeout: 60_000, expect: { poll: { timeout: 30_000 } } }

export default mergeConfig(
  viteConfig,
  defineConfig({
    test: {
      // So many journeys, and beside them so many tests of single files: the whole is fastest then.
      maxWorkers: '50%',
      // Only read here. A busy machine opens many pages at once.
      browser: { connectTimeout: 300_000 },
      projects: [
        {
          extends: true,
          test: {
            ...patience,
            name: 'browser',
            include: ['src/**/*.test.ts', 'sample/**/*.browser.test.ts'],
            browser: {
              enabled: true,
              headless: true,
              screenshotFailures: false,
              provider: playwright({
                launchOptions: {
                  executablePath: findBrowser(),
                  args: ['--autoplay-policy=no-user-gesture-required'],
                },
              }),
              instances: [{ browser: 'chromium' }],
            },
          },
        },
        {
          extends: true,
          test: {
            ...patience,
            name: 'node',
            include: ['sample/**/*.test.ts', 'lint/*.test.js', '*.test.ts'],
            exclude: ['**/*.browser.test.ts'],
            environment: 'node',
          },
        },
        {
          extends: true,
          test: {
            ...patience,
            name: 'journeys',
            include: ['journeys/**/*.journey.ts'],
            environment: 'node',
            testTimeout: 300_000,
          },
        },
        {
          extends: true,
          test: {
            ...patience,
            name: 'bench',
            include: ['bench/**/*.bench.ts'],
            environment: 'node',
            testTimeout: 900_000,
            fileParallelism: false,
          },
        },
      ],
    },
  }),
)
