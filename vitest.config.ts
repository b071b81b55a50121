import { playwright } from '@vitest/browser-playwright'
import { defineConfig, mergeConfig } from 'vitest/config'
import { findBrowser } from './browser.mjs'
import viteConfig from './vite.config.ts'

export default mergeConfig(
  viteConfig,
  defineConfig({
    test: {
      projects: [
        {
          extends: true,
          test: {
            name: 'browser',
            include: ['src/**/*.test.ts', 'sample/**/*.browser.test.ts'],
            setupFiles: ['journeys/support/browserTestSetup.ts'],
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
            name: 'node',
            include: ['sample/**/*.test.ts', '*.test.ts'],
            exclude: ['**/*.browser.test.ts'],
            environment: 'node',
          },
        },
        {
          extends: true,
          test: {
            name: 'journeys',
            include: ['journeys/**/*.journey.ts'],
            environment: 'node',
            testTimeout: 120_000,
            hookTimeout: 60_000,
          },
        },
        {
          extends: true,
          test: {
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
