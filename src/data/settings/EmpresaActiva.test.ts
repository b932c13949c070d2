/*
 * Checks that a chosen company brings its number into encrypted storage and its texts into the
 * settings, and that quick choices are loaded one at a time. A restart is played by building the
 * services again on the same platform, so that only stored values can come back.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { registrar, vaciarRegistro } from '#registry'
import { leerEmpresa } from './Empresa'
import { EmpresaActiva, idEmpresaActiva } from './EmpresaActiva'
import { PreferenciasApp } from './PreferenciasApp'

let activa: EmpresaActiva
// The platform has to be there first: PreferenciasApp takes its store from it when built, and
// EmpresaActiva finds that service through the registry.
beforeEach(async () => {
  instalarPlataforma(await plataformaDePrueba())
  vaciarRegistro()
  registrar('PreferenciasApp', new PreferenciasApp())
  activa = registrar('EmpresaActiva', new EmpresaActiva())
})

const empresa = (idEmpresa: number, nombreEmpresa: string) => leerEmpresa({ idEmpresa, nombreEmpresa })

it('puts a company’s data on the documents, also after a restart', async () => {
  expect([idEmpresaActiva(), activa.empresa.nombreEmpresa]).toEqual([undefined, 'Mi negocio'])
  await activa.activarEmpresa(
    leerEmpresa({ idEmpresa: '7', nombreEmpresa: ' La Central ', clabeNormal: 123 }),
  )
  expect(idEmpresaActiva()).toBe(7)

  registrar('PreferenciasApp', new PreferenciasApp())
  const otra = new EmpresaActiva()
  await otra.cargar()
  expect(otra.id).toBe(7)
  expect(otra.empresa).toMatchObject({ nombreEmpresa: 'La Central', clabeNormal: '123', webEmpresa: '' })
})

it('loads what belongs to a company one choice after the other; the last one wins', async () => {
  const pasos: string[] = []
  activa.alCambiar(async id => {
    pasos.push(`${id} empieza`)
    await new Promise(seguir => setTimeout(seguir))
    pasos.push(`${id} acaba`)
  })
  // A reload that fails is caught and must not stop those added after it.
  activa.alCambiar(() => Promise.reject(new Error('sin datos')))
  activa.alCambiar(id => void pasos.push(`${id} sigue`))
  const primera = activa.activarEmpresa(empresa(1, 'Uno'))
  // Company 1 must already be loading here. Chosen any sooner, 3 would overtake it too, and not
  // just 2.
  await vi.waitFor(() => expect(pasos).toContain('1 empieza'))
  await Promise.all([
    primera,
    activa.activarEmpresa(empresa(2, 'Dos')),
    activa.activarEmpresa(empresa(3, 'Tres')),
  ])
  expect(pasos).toEqual(['1 empieza', '1 acaba', '1 sigue', '3 empieza', '3 acaba', '3 sigue'])
  expect([activa.id, activa.empresa.nombreEmpresa]).toEqual([3, 'Tres'])
})
