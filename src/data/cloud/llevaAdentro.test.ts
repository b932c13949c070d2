/*
 * Runs llevaAdentro over a table of picture addresses, each paired with whether it should count as
 * leading into the shop's own network.
 */
import { beforeEach, expect, it } from 'vitest'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { llevaAdentro } from './llevaAdentro'

beforeEach(async () => instalarPlataforma(await plataformaDePrueba(undefined, 'http://192.168.1.9:4000')))

it.each([
  ['http://192.168.1.1/apply.cgi?reboot=1', true],
  ['http://0x7f.1/', true],
  ['http://2130706433/', true],
  ['http://[::1]:8080/x.png', true],
  ['http://[::ffff:10.0.0.1]/x.png', true],
  ['http://router/x.png', true],
  ['http://Impresora.LOCAL./x.png', true],
  ['https://172.32.0.1/x.png', false],
  ['https://fotos.ejemplo.mx/192.168.1.1.png', false],
  ['https://10.ejemplo.mx/x.png', false],
  ['http://192.168.1.9:4000/v1/medios/imagen/1', false],
  ['data:image/png;base64,AA', false],
  ['articulos/1.png', false],
])('%s leads into the shop: %s', (url, adentro) => expect(llevaAdentro(url)).toBe(adentro))
