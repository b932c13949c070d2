import { expect, test, vi } from 'vitest'
import { nuevoUuid } from '#data/database/ids'
import { nuevaTienda } from '#features/sync-status/simulation/equipos'

// Each device brings the whole program along.
vi.setConfig({ testTimeout: 300_000 })

/** Each device has its own modules: what is imported here belongs to the one that was opened last. */
async function traer() {
  const { obtenerListaHojas, obtenerMaterialesHoja } = await import('./ListaHojas')
  const { obtenerListaUsuarios } = await import('#business/person/ListaUsuarios')
  const { ControlHoja } = await import('./sheet/ControlHoja')
  const { nuevoFormularioHoja } = await import('./sheet/nuevoFormularioHoja')
  const { sinCobrar, textoMateriales } = await import('./sinCobrar')
  const [hojas, materiales] = [obtenerListaHojas(), obtenerMaterialesHoja()]
  await Promise.all([hojas.carga, materiales.carga, obtenerListaUsuarios().carga])
  await obtenerListaUsuarios().anotarme()
  return { hojas, materiales, ControlHoja, nuevoFormularioHoja, sinCobrar, textoMateriales }
}

const usado = (texto: string) => ({ clave: nuevoUuid(), cantidad: 1, precio: '116', texto })

async function abrirTienda() {
  const tienda = nuevaTienda()
  const modulos = { hojas_trabajo: true }
  const telefono = await tienda.equipo({ usuario: 'beto', modulos, traer })
  const oficina = await tienda.equipo({ usuario: 'ana', modulos, traer })
  const alDia = async () => {
    for (const equipo of [telefono, oficina, telefono, oficina, telefono]) await equipo.sincronizar()
  }
  const { idUuid: id } = await telefono.hojas.guardar(telefono.hojas.nuevo({ titulo: 'Bomba' }))
  await alDia()
  const abrir = (equipo: typeof telefono) => {
    const control = new equipo.ControlHoja(id)
    const edicion = equipo.nuevoFormularioHoja(equipo.hojas.porUuid(id)!, {}, control)
    return { control, ...edicion }
  }
  return { telefono, oficina, alDia, id, abrir }
}

test('who opens a sheet is named on the other device, which can take it over', async () => {
  const { telefono, oficina, alDia, abrir } = await abrirTienda()
  const deBeto = abrir(telefono)
  await expect.poll(() => telefono.hojas.todos[0]!.editor).not.toBe('')
  await alDia()
  const deAna = abrir(oficina)
  expect([deAna.control.ocupadaPor, deAna.f.puedeEditar]).toEqual(['beto', false])
  await deAna.control.tomar()
  await alDia()
  expect([deBeto.control.ocupadaPor, deBeto.f.puedeEditar, deAna.f.puedeEditar]).toEqual(['ana', false, true])
  deAna.control.alCerrar()
  deBeto.control.alCerrar()
})

test('what two write on one sheet without a line between them is all there, on both', async () => {
  const { telefono, oficina, alDia, id, abrir } = await abrirTienda()
  const [beto, ana] = [abrir(telefono), abrir(oficina)]
  beto.f.cambiar('informe', '<p>Se cambió el sello</p>')
  beto.f.cambiar('observaciones', 'Gotea')
  beto.f.cambiar('firmaCliente', 'Luis')
  beto.f.cambiar('lineas', [usado('Sello')])
  ana.f.cambiar('informe', '<p>El cliente pide factura</p>')
  ana.f.cambiar('titulo', 'Bomba del patio')
  ana.f.cambiar('lineas', [usado('Visita')])
  expect([await beto.f.guardar(), await ana.f.guardar()].every(Boolean)).toBe(true)
  await alDia()
  for (const { hojas, materiales } of [telefono, oficina]) {
    const hoja = hojas.porUuid(id)!
    expect(hoja).toMatchObject({ titulo: 'Bomba del patio', observaciones: 'Gotea', firmaCliente: 'Luis' })
    expect(hoja.informe).toContain('Se cambió el sello')
    expect(hoja.informe).toContain('El cliente pide factura')
    expect(
      materiales
        .por('hoja', id)
        .map(({ descripcion }) => descripcion)
        .sort(),
    ).toEqual(['Sello', 'Visita'])
  }
  // Beto hasn't closed it: what he writes next takes nothing away that came meanwhile.
  beto.f.cambiar('observaciones', 'Gotea, se apretó')
  await beto.f.guardar()
  await alDia()
  expect(oficina.hojas.porUuid(id)!.informe).toContain('El cliente pide factura')
  beto.control.alCerrar()
  ana.control.alCerrar()
})

test('a material that a phone brings after the office has charged the sheet is told on both', async () => {
  const { telefono, oficina, alDia, id } = await abrirTienda()
  const usar = ({ materiales }: typeof telefono, descripcion: string) =>
    materiales.guardar(materiales.nuevo({ hoja: id, descripcion, cantidad: 1, precio: 116 }))
  await usar(oficina, 'Sello')
  const hoja = oficina.hojas.porUuid(id)!
  const cobrados = JSON.stringify({ [oficina.materiales.todos[0]!.idUuid]: 1 })
  await oficina.hojas.guardar({ ...hoja, estado: 'CERRADA', venta: id, cobrados }, hoja)
  await usar(telefono, 'Empaque')
  await alDia()
  for (const { hojas, sinCobrar, textoMateriales } of [telefono, oficina])
    expect(textoMateriales(sinCobrar(hojas.porUuid(id)!))).toBe('1 × Empaque')
})
