import { beforeEach, expect, test } from 'vitest'
import type { FileMap } from '../../library/publishing/writePublication'
import { testServer } from './testServer'

const server = testServer()

beforeEach(() => server.freshServer())

const health = (): Promise<Response> => fetch('/server/healthcheck')

test('single answers are refused, cut short and lost, and the rest arrives', async () => {
  await server.call('interfere', { address: 'healthcheck', times: 1, answer: { status: 400, body: {} } })
  await server.call('interfere', { address: 'healthcheck', times: 1, cutTo: 5 })
  await server.call('interfere', { address: 'healthcheck', times: 1, lose: true })
  expect((await health()).status).toBe(400)
  expect(await (await health()).text()).toBe('{"sta')
  await expect(health()).rejects.toThrow()
  expect(await (await health()).json()).toEqual({ status: 'OK' })
})

test('an answer is held back until the test lets it go', async () => {
  await server.call('interfere', { address: 'healthcheck', hold: true })
  const order: string[] = []
  const held = health().then(() => order.push('held'))
  await fetch('/server/artifacts.json')
  order.push('other')
  await server.call('takeBack', {})
  await held
  expect(order).toEqual(['other', 'held'])
})

test('an unreachable server answers nobody, and tells afterwards who asked before', async () => {
  await server.call('takeRequests')
  await fetch('/server/rest/message', { method: 'PUT', body: '[]' })
  await server.call('setReachable', { isReachable: false })
  await expect(health()).rejects.toThrow()
  await server.call('setReachable', { isReachable: true })
  expect(await server.call('takeRequests')).toEqual([
    { method: 'PUT', address: '/server/rest/message', body: '[]' },
  ])
})

test('a generated book has a sound as long as its word times', async () => {
  const id = await server.call('addBook', { words: 60, chapters: 1 })
  const { map } = (await (await fetch(`/server/files/${id}/publication.json`)).json()) as FileMap
  const sound = new Audio(`/server/files/${id}/${map['para_1.m4a']}`)
  await new Promise((resolve, reject) => {
    sound.onloadedmetadata = resolve
    sound.onerror = () => reject(new Error(sound.error?.message))
  })
  expect(sound.duration).toBeGreaterThan(0.5)
})
