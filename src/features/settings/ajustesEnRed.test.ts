/*
 * Runs several tills in one process and checks that the settings and branches of a shop without an
 * account spread from its server to the stations. Each Caja owns a database, a platform and its
 * network services, while the registry and the installed platform are shared by all, so usar has
 * to put a till's own ones in place before anything is done there. A station's HTTP calls are
 * answered directly by the server till's ServidorLocalLan. The tests set something at one till,
 * let the station exchange with alDia, then open the program anew at both and compare what they
 * show.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { Porteria } from '#data/access/Porteria'
import { abrirRespaldoLocal, aplicarRespaldoLocal, cifrarRespaldoLocal } from '#data/backup/respaldoLocal'
import type { BaseLocal } from '#data/database/BaseLocal'
import { configInicial } from '#data/lan/ConfigRedLocal'
import { EnlaceLan } from '#data/lan/EnlaceLan'
import { ServicioRedLocal } from '#data/lan/ServicioRedLocal'
import { ServidorLocalLan } from '#data/lan/ServidorLocalLan'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { guardarEmpresaEnEquipo } from '#data/settings/guardarEmpresaEnEquipo'
import { ListaSucursales } from '#data/settings/ListaSucursales'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import type { ColaOutbox } from '#data/sync/ColaOutbox'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ControladorRedLocal } from '#features/sync-status/network/ControladorRedLocal'
import { sinAjustesDeNadie } from '#host/sinAjustesDeNadie'
import { RolActual } from '#nav/access/RolActual'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import type { PlataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional, registrar, vaciarRegistro } from '#registry'
import {
  activarSucursal,
  crearSucursal,
  eliminarSucursal,
  renombrarSucursal,
} from './branches/cambiarSucursales'
import { ConfiguracionNegocio } from './ConfiguracionNegocio'

/** A till of a shop without an account, with all that follows its settings. */
class Caja {
  /**
   * The fields marked with an exclamation mark have no value until abrir has assigned them, so a
   * till is of use only after abrir has been awaited.
   */
  plataforma!: PlataformaDePrueba
  local!: BaseLocal
  /**
   * The three network services are made once for each till and outlive every change of the
   * registry, so a till keeps its role and link while another one is in use.
   */
  red = new ServicioRedLocal()
  servidor = new ServidorLocalLan()
  enlace = new EnlaceLan()
  /** As the host keeps it: nothing is believed of a page. */
  porteria!: Porteria
  private cola!: ColaOutbox

  async abrir(): Promise<this> {
    const { plataforma, local, cola } = await abrirBaseDePrueba()
    const porteria = new Porteria(plataforma, { estricta: true })
    // The platform is copied with the strict porteria in the place of its acceso, so what runs at
    // this till meets the same gatekeeper that unirCon hands to sinAjustesDeNadie.
    Object.assign(this, { plataforma: { ...plataforma, acceso: porteria }, local, cola, porteria })
    await porteria.entrarSinPin('')
    await porteria.cambiarPin('2468', '')
    return this
  }

  /**
   * Makes this till the one that every lookup in the registry finds. The ConfiguracionNegocio of
   * the till before must be closed first, since it can't be found once the registry is emptied.
   * Session, role and preferences aren't registered here: that takes abrirPrograma.
   */
  usar(): this {
    buscarOpcional('ConfiguracionNegocio')?.alCerrar()
    vaciarRegistro()
    instalarPlataforma(this.plataforma)
    registrar('BaseLocal', this.local)
    registrar('ColaOutbox', this.cola)
    registrar('ServicioRedLocal', this.red)
    registrar('ServidorLocalLan', this.servidor)
    return this
  }

  /** Somebody who runs the shop sits down there. */
  async abrirPrograma() {
    // The services are made anew at each opening, so nothing an earlier one held in memory can
    // answer for what the till has stored. The wait for carga at the end keeps callers from
    // reading settings too early.
    this.usar()
    registrar('EstadoSesion', new EstadoSesion())
    registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
    registrar('PreferenciasApp', new PreferenciasApp())
    registrar('ServicioModulos', new ServicioModulos())
    await registrar('ConfiguracionNegocio', new ConfiguracionNegocio()).carga
  }

  /**
   * Joins this till to another as a station. The spy stands in for the network: it takes the URL
   * apart, lets the other till answer, and gives the answer back as the bytes of its JSON.
   */
  async unirCon(servidor: Caja) {
    this.usar()
    vi.spyOn(this.plataforma.http, 'pedir').mockImplementation(async ({ metodo, url, cuerpo }) => {
      const { pathname: ruta, searchParams } = new URL(url)
      const consulta = Object.fromEntries(searchParams)
      const texto = cuerpo?.tipo === 'json' ? JSON.stringify(cuerpo.valor) : ''
      // The server's code looks up its services in the shared registry, so the server till must be
      // in use while it answers. The station is put back before its own code goes on with the
      // response; otherwise it would write into the server's database.
      servidor.usar()
      const dicho = await servidor.servidor.atender({ metodo, ruta, consulta, cuerpo: texto })
      const contestado = await sinAjustesDeNadie(dicho, servidor.porteria)
      this.usar()
      const respuesta = Buffer.from(JSON.stringify(contestado.cuerpo))
      return { estado: contestado.estado, encabezados: {}, cuerpo: respuesta }
    })
    await this.red.guardar({
      ...configInicial,
      modo: 'estacionLan',
      claveLan: 'CLAVE234',
      hostServidor: 'caja1',
    })
  }

  /**
   * Leaves this till in use and its link closed. A test that goes on at another till has to call
   * usar or abrirPrograma there first.
   */
  async alDia() {
    for (let vez = 0; vez < 2; vez++) await this.usar().enlace.intercambiar()
    // The next look would find another till's services here.
    this.enlace.alCerrar()
  }
}

let caja1: Caja
let caja2: Caja
// Two new tills with databases of their own for every test; a third is opened only where one has
// to join late.
beforeEach(async () => {
  caja1 = await new Caja().abrir()
  caja2 = await new Caja().abrir()
})
afterEach(() => vaciarRegistro())

/** As somebody at that till sees it. */
const como = async (caja: Caja) => {
  // Opening the program first means that the values come from this till's storage. The result is a
  // plain list, so two tills can be compared with toEqual.
  await caja.abrirPrograma()
  const { empresaNombre, empresaClabeNormal, permitirStockNegativo, pieValidez } = buscar('PreferenciasApp')
  return [
    empresaNombre,
    empresaClabeNormal,
    permitirStockNegativo,
    pieValidez,
    buscar('ServicioModulos').activo('deudas'),
  ]
}

/**
 * Sets all that como reads, across company data, preferences and modules. For example,
 * '012180001234567890' with true saves the name 'De 012180001234567890', that CLABE, and true both
 * for selling without stock and for the module deudas. The other module switches are spread in
 * unchanged.
 */
const fijar = async (caja: Caja, clabe: string, si: boolean, validez: string) => {
  await caja.abrirPrograma()
  await guardarEmpresaEnEquipo({ nombreEmpresa: `De ${clabe}`, clabeNormal: clabe })
  await buscar('PreferenciasApp').cambiar({ permitirStockNegativo: si, pieValidez: validez })
  const modulos = buscar('ServicioModulos')
  await modulos.guardar({ ...modulos.interruptores, deudas: si })
}

it.each(['before', 'after'])(
  'a till that was set up %s the server of a shop without an account takes its settings',
  async cuando => {
    // The station's own values differ from the server's in every field. Set before or after the
    // server's, they have to give way once it joins, so the age of an entry can't be what decides.
    const suya = () => fijar(caja2, '646180000000000009', false, 'Otra')
    if (cuando === 'before') await suya()
    await fijar(caja1, '012180001234567891', false, 'Vale 2 días')
    await fijar(caja1, '012180001234567890', true, 'Vale 3 días')
    if (cuando === 'after') await suya()
    await caja1.usar().red.guardar({ ...configInicial, modo: 'servidorLocal', claveLan: 'CLAVE234' })
    // Taken before the station joins and compared with both tills afterwards: a station that
    // pushed its own settings onto the server would show up too.
    const querida = await como(caja1)
    await caja2.unirCon(caja1)
    await caja2.alDia()
    expect.soft([await como(caja1), await como(caja2)]).toEqual([querida, querida])

    // A later change at the server has to reach a station that has joined already, not just one
    // that is joining.
    await fijar(caja1, '012180001234567899', false, 'Vale 4 días')
    await caja2.alDia()
    expect.soft(await como(caja2)).toEqual(await como(caja1))

    // What somebody sets there holds until the server says something else.
    await fijar(caja2, '646180000000000009', false, 'Otra')
    // The station exchanges once with its own change in place, before the server changes again, so
    // the last comparison also covers a change that had its chance to travel.
    await caja2.alDia()
    await fijar(caja1, '012180001234567890', true, 'Vale 5 días')
    await caja2.alDia()
    expect(await como(caja2)).toEqual(await como(caja1))
  },
)

// The second till starts with values of its own, takes those of the first, then becomes the server
// through the settings page. A third till that joins it must get what the first had set, not what
// the second had before.
it('a till that takes the place of the server tells those that join it how the shop has sold until now', async () => {
  await fijar(caja2, '646180000000000009', false, 'Otra')
  await fijar(caja1, '012180001234567890', true, 'Vale 3 días')
  await caja1.usar().red.guardar({ ...configInicial, modo: 'servidorLocal', claveLan: 'CLAVE234' })
  await caja2.unirCon(caja1)
  await caja2.alDia()
  const querida = await como(caja1)
  expect(await como(caja2)).toEqual(querida)

  await caja2.abrirPrograma()
  const pagina = new ControladorRedLocal(true)
  pagina.elegirModo('servidorLocal')
  await pagina.guardar()
  const caja3 = await new Caja().abrir()
  await caja3.unirCon(caja2)
  await caja3.alDia()
  expect(await como(caja3)).toEqual(querida)
})

it('tills that join after a backup was put back sell as the server does now', async () => {
  await fijar(caja1, '012180001234567890', true, 'Vale 3 días')
  await caja1.usar().red.guardar({ ...configInicial, modo: 'servidorLocal', claveLan: 'CLAVE234' })
  const querida = await como(caja1)
  // The backup is made and opened while the wanted settings are in force. They are overwritten
  // after that, so only putting it back can bring them to the till again.
  const respaldo = await abrirRespaldoLocal(await cifrarRespaldoLocal('mi tienda 1'), 'mi tienda 1')
  await fijar(caja1, '646180000000000009', false, 'Otra')
  // Works on the till in use, which is still the first one, as fijar has just opened its program.
  await aplicarRespaldoLocal(respaldo)
  expect.soft(await como(caja1)).toEqual(querida)
  await caja2.unirCon(caja1)
  await caja2.alDia()
  expect(await como(caja2)).toEqual(querida)
})

it('all tills of a shop without an account know the branches that its owner opens at any of them', async () => {
  // The list belongs to the registry of the till opened last. After a visit to another till it has
  // to be fetched again, which is why lista is assigned anew before each further change.
  const sucursales = async (caja: Caja) => {
    await caja.abrirPrograma()
    const lista = registrar('ListaSucursales', new ListaSucursales())
    await lista.carga
    return lista
  }
  // Gives lines such as 'La del norte true', sorted so that the order in which a till keeps its
  // branches doesn't matter.
  const comoSe = async (caja: Caja) =>
    (await sucursales(caja)).todos.map(({ nombre, activa }) => `${nombre} ${activa}`).sort()
  await caja1.usar().red.guardar({ ...configInicial, modo: 'servidorLocal', claveLan: 'CLAVE234' })
  let lista = await sucursales(caja1)
  const norte = await crearSucursal('Norte')
  const sur = await crearSucursal('Sur')
  await renombrarSucursal(lista.porUuid(norte.idUuid)!, 'La del norte')
  await activarSucursal(lista.porUuid(sur.idUuid)!, false)
  const esperadas = await comoSe(caja1)
  expect(esperadas).toContain('La del norte true')
  await caja2.unirCon(caja1)
  await caja2.alDia()
  expect(await comoSe(caja2)).toEqual(esperadas)
  // The comparison above left the second till in use; going back to the first makes the deletion
  // happen at the server.
  lista = await sucursales(caja1)
  await eliminarSucursal(lista.porUuid(sur.idUuid)!)
  await caja2.alDia()
  expect(await comoSe(caja2)).toEqual(await comoSe(caja1))

  // Now the other way round: the station renames one branch and opens another, and the server then
  // renames the one it got from the station. That last rename can only work if the new branch has
  // arrived.
  lista = await sucursales(caja2)
  await renombrarSucursal(lista.porUuid(norte.idUuid)!, 'Poniente')
  const este = await crearSucursal('Este')
  await caja2.alDia()
  lista = await sucursales(caja1)
  await renombrarSucursal(lista.porUuid(este.idUuid)!, 'Oriente')
  const caja3 = await new Caja().abrir()
  await caja3.unirCon(caja1)
  await caja3.alDia()
  // The first check proves that the station's changes reached the server, the second that a till
  // joining last gets the whole result.
  expect(await comoSe(caja1)).toEqual(expect.arrayContaining(['Oriente true', 'Poniente true']))
  expect(await comoSe(caja3)).toEqual(await comoSe(caja1))
})
