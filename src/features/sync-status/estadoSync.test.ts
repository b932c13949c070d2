/*
 * Checks how the state of the connection becomes a colour, a label, a hint and a badge. Each case
 * changes a few fields of a calm state, so what it lists is what decides the result.
 */
import { expect, it } from 'vitest'
import { colorEstadoSync, describirSync, type EstadoNube } from './estadoSync'

/**
 * Online, idle and with nothing pending, which gives green.
 */
const enCalma: EstadoNube = {
  activo: true,
  enLinea: true,
  conFallas: false,
  estado: 'idle',
  pendientes: 0,
  mensaje: '',
  hechos: 0,
  total: 0,
}

// The order of precedence shows here: synchronising wins over being offline, and offline over an
// error. With nobody watching there is no colour, yet the texts fall back to those of green.
it.each<[Partial<EstadoNube>, string | undefined, string, string]>([
  [{}, 'verde', 'En línea', 'Verde: en línea y al día — nube ↔ dispositivo'],
  [{ activo: false, enLinea: false }, undefined, 'En línea', 'Verde: en línea y al día — toca para ver sync'],
  [{ pendientes: 100 }, 'cian', 'Pendientes', 'Cian: hay pendientes (100) — toca para sincronizar'],
  [{ pendientes: 3, mensaje: 'Sin permiso' }, 'rojo', 'Error sync', 'Rojo: error de sync (3)'],
  [{ enLinea: false, estado: 'error' }, 'ambar', 'Sin internet', 'Ámbar: sin internet — toca para ver sync'],
  [{ enLinea: false, conFallas: true }, 'naranja', 'Nube con fallas', 'la nube no puede atender'],
  [{ estado: 'sincronizando', hechos: 2, total: 9 }, 'azul', '2/9', 'Azul: sincronizando (2/9)'],
  [
    { estado: 'sincronizando', enLinea: false },
    'azul',
    'Sincronizando',
    'Azul: sincronizando — toca para ver',
  ],
])('%j is %s: %s, %s', (cambios, color, etiqueta, pista) => {
  const nube = { ...enCalma, ...cambios }
  const dicho = describirSync(nube)
  expect([colorEstadoSync(nube), dicho.etiqueta]).toEqual([color, etiqueta])
  expect(dicho.pista).toContain(pista)
})

// 99 is the last number shown as it is; 0 leaves the badge empty.
it.each([
  [0, ''],
  [99, '99'],
  [100, '99+'],
])('%i pending changes show as "%s"', (pendientes, insignia) =>
  expect(describirSync({ ...enCalma, pendientes }).insignia).toBe(insignia),
)

// A failed new version turns the bar red only while online, because being offline is decided
// first.
it.each<[Partial<EstadoNube>, Parameters<typeof colorEstadoSync>[1], string]>([
  [{}, { descargando: true }, 'azul'],
  [{}, { nueva: { avance: 0, fallida: true } }, 'rojo'],
  [{ enLinea: false }, { nueva: { avance: 0, fallida: true } }, 'ambar'],
])('with the cloud at %j and a new version at %j the bar is %s', (nube, app, color) =>
  expect(colorEstadoSync({ ...enCalma, ...nube }, app)).toBe(color),
)
