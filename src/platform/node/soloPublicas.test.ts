import { expect, test } from 'vitest'
import { esPrivada } from './soloPublicas'

test.each([
  ['8.8.8.8', false],
  ['172.32.0.1', false],
  ['2606:4700::1111', false],
  ['127.0.0.1', true],
  ['172.31.0.1', true],
  ['169.254.169.254', true],
  ['100.127.0.1', true],
  ['0.0.0.0', true],
  ['::1', true],
  ['::ffff:192.168.1.5', true],
  ['fd00::1', true],
  ['fe80::1', true],
])('%s is of the shop: %s', (direccion, privada) => expect(esPrivada(direccion)).toBe(privada))
