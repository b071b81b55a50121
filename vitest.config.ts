import { playwright } from '@vitest/browser-playwright'
import { defineConfig, mergeConfig } from 'vitest/config'
import { findBrowser } from './browser.mjs'
import viteConfig from './vite.config.ts'

/** Long timeouts, so that no test fails only because the machine is busy. */
const timeouts = { testTimeout: 60_000, hookTimeout: 60_000, expect: { poll: { timeout: 30_000 } } }

export default mergeConfig(
  viteConfig,
  defineConfig({
    test: {
      // Journeys and unit tests run at the same time, each with half of the processor's cores. That is the fastest.
      maxWorkers: '50%',
      // Vitest ignores this option inside of `projects`. On a busy machine, it takes long to open all test pages.
      browser: { connectTimeout: 300_000 },
      projects: [
        {
          extends: true,
          test: {
            ...timeouts,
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
            ...timeouts,
            name: 'node',
            include: ['sample/**/*.test.ts', 'lint/*.test.js'],
            exclude: ['**/*.browser.test.ts'],
            environment: 'node',
          },
        },
        {
          extends: true,
          test: {
            ...timeouts,
            name: 'journeys',
            include: ['journeys/**/*.journey.ts'],
            environment: 'node',
            testTimeout: 300_000,
          },
        },
        {
          extends: true,
          test: {
            ...timeouts,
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
