/*
 * Plays one machine through three owners: BETO without an account, then the accounts of ANA and
 * CARLA, against a real server in the same process. Each piece of work leaves its owner's mark in
 * rows, settings and files. Dumps of the machine and of the cloud are then searched for marks that
 * must or must not be there. The order matters: each check rests on what the owners before it left
 * behind.
 */
import fs from 'node:fs'
import path from 'node:path'
import { afterEach, expect, it, vi } from 'vitest'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { exigirBase } from '#data/database/BaseLocal'
import { Adjuntos } from '#data/media/Adjuntos'
import { archivosNegocio } from '#data/media/archivosNegocio'
import { rutaMedia } from '#data/media/MediaLocalStore'
import { obtenerAhorros } from '#features/accounts/savings/ListaAhorros'
import { obtenerBusquedasRecientes } from '#features/catalogue/search/BusquedasRecientes'
import { secretoDespacho } from '#features/modules/dispatch/secretoDespacho'
import { type PlataformaDePrueba, plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { buscar, vaciarRegistro } from '#registry'
import { darPasos } from './darPasos'
import { pasosArranque } from './pasosArranque'
import { pasosNegocio } from './pasosNegocio'

const servidor = new ServidorNube()
afterEach(async () => {
  vaciarRegistro()
  await servidor.cerrar()
})

/**
 * The content is plain text with the mark in it, so a dump that decodes the file can be searched
 * for its owner.
 */
const bytesDe = (marca: string) => new TextEncoder().encode(`foto de ${marca}`)

/** A day's work of all kinds; whatever it leaves bears this mark. */
async function trabajar(marca: string) {
  const [medios, articulos] = [buscar('MediaLocalStore'), buscar('ListaArticulos')]
  await Promise.all([articulos.carga, obtenerAhorros().carga])
  await buscar('PreferenciasApp').cambiar({
    empresaNombre: marca,
    firmaNombre: marca,
    empresaClabeNormal: marca,
  })
  await medios.guardarMedioLocal('logo', 'negocio', 'png', bytesDe(`${marca} logo`))
  await medios.guardarMedioLocal('productos', marca, 'jpg', bytesDe(`${marca} producto`))
  // The product points to the picture by its local path, so the picture has to be stored before
  // this.
  const imagenUrl = rutaMedia(medios.entrada('productos', marca)!)
  const articulo = await buscar('ServicioArticulos').crearArticuloLocal({ nombre: marca, imagenUrl })
  const proveedores = buscar('ListaProveedores')
  await proveedores.carga
  await proveedores.guardar(proveedores.nuevo({ nombre: marca }))
  await new Adjuntos({ de: 'proveedor', id: articulo.idUuid }).agregar({
    nombre: `${marca}.pdf`,
    tipo: 'application/pdf',
    bytes: bytesDe(`${marca} papel`),
  })
  await obtenerAhorros().guardar(obtenerAhorros().nuevo({ nombre: marca }))
  obtenerBusquedasRecientes().agregar(marca)
  // The secret is handed back so that the businesses' secrets can be compared later.
  return secretoDespacho()
}

/**
 * Goes down through the folders and gives one flat list in which each path is followed by that
 * file's content as text.
 */
async function volcarArchivos(carpeta: string, leer: ReturnType<typeof archivosNegocio>): Promise<string[]> {
  const entradas = await leer.listar(carpeta)
  const partes = await Promise.all(
    entradas.map(async ({ nombre, carpeta: esCarpeta }) => {
      const ruta = `${carpeta}/${nombre}`
      if (esCarpeta) return volcarArchivos(ruta, leer)
      return [ruta, new TextDecoder().decode((await leer.leer(ruta))!)]
    }),
  )
  return partes.flat()
}

/** All that the program has of the business in use. */
async function volcarNegocio({ preferencias }: PlataformaDePrueba): Promise<string> {
  // The database is asked for anew at each call, so the dump follows whichever business is open by
  // then.
  const base = exigirBase()
  // The table names come from the database itself, so a table added later is searched too.
  const tablas = await base.consultar<{ name: string }>("SELECT name FROM sqlite_master WHERE type = 'table'")
  const filas = await Promise.all(tablas.map(({ name }) => base.consultar(`SELECT * FROM "${name}"`)))
  // Settings under this prefix don't count as the current business's here; the check of the whole
  // machine near the end does include them.
  const ajustes = preferencias.claves().filter(clave => !clave.startsWith('negocio.apartadas.'))
  return JSON.stringify([
    filas,
    ajustes.map(clave => [clave, preferencias.leer(clave)]),
    await volcarArchivos('media', archivosNegocio()),
  ])
}

it('two businesses live on one machine in turn, and neither finds anything of the other', async () => {
  await servidor.escuchar()
  for (const [marca, correo] of [
    ['ANA', 'a@x.mx'],
    ['CARLA', 'c@x.mx'],
  ] as const)
    crearCuenta(servidor.nube, { correo, contrasena: 'secreta123', negocio: marca })
  // Only ANA's business gets this type, so the modules must change when she comes in and again
  // when she is replaced.
  servidor.nube.almacen.hacer("UPDATE negocios SET tipo = 'refaccionaria' WHERE nombre = 'ANA'")
  const maquina = await plataformaDePrueba(undefined, servidor.url)
  instalarPlataforma(maquina)
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // The services must be registered before the session can be looked up, and the steps of the
  // business follow once the session has started.
  await darPasos(pasosArranque)
  const sesion = buscar('ServicioSesion')
  const si = async () => true
  // Each question gets a yes without a dialog, including the one about setting work apart.
  sesion.preguntas = { pasarTrabajo: si, guardarTrabajoAparte: si, otroNegocio: si, pinDelEquipo: si }
  expect(await sesion.arranqueSesion()).toBe('/')
  await darPasos(pasosNegocio)
  const entrar = async (correo: string) => {
    const eleccion = await sesion.identificar({ correo, contrasena: 'secreta123' })
    await sesion.entrarANegocio(eleccion, eleccion.negocios[0]!.id)
  }
  const enNube = () => {
    const { almacen } = servidor.nube
    const medios = almacen.todas<{ contenido: Buffer }>('SELECT contenido FROM medios')
    // A Buffer would turn into a list of numbers in JSON, where no mark could be found; as a
    // string its text stays readable.
    return JSON.stringify([almacen.todas('SELECT * FROM filas'), medios.map(uno => String(uno.contenido))])
  }
  const subirTodo = async () => {
    // Rows go before media, and a second round gives another turn to whatever the first one left
    // to be sent.
    for (let vez = 0; vez < 2; vez++) {
      await buscar('ServicioSincronizacion').sincronizar({ forzar: true })
      await buscar('SincronizadorMedia').subir()
    }
  }

  const secretos = [await trabajar('BETO')]
  // An account that exists: Beto's work stays apart.
  await entrar('a@x.mx')
  const modulos = buscar('ServicioModulos')
  expect([modulos.giro, modulos.activo('cascos_cambio')]).toEqual(['refaccionaria', true])
  secretos.push(await trabajar('ANA'))
  await subirTodo()
  expect(await volcarNegocio(maquina)).not.toContain('BETO')
  expect(enNube()).not.toContain('BETO')
  // That ANA's three files did arrive gives weight to the check above: an empty cloud would hold
  // no BETO either.
  for (const parte of ['logo', 'producto', 'papel']) expect(enNube()).toContain(`ANA ${parte}`)

  await sesion.salirDeLaCuenta()
  await sesion.seguirSinCuenta()
  const deBeto = await volcarNegocio(maquina)
  expect(deBeto).not.toContain('ANA')
  for (const parte of ['logo', 'producto', 'papel']) expect(deBeto).toContain(`BETO ${parte}`)
  // BETO gets the very secret he had before, and ANA's was a different one.
  expect(await secretoDespacho()).toBe(secretos[0])
  expect(secretos[0]).not.toBe(secretos[1])

  // Another business takes the place of Ana's: nothing of hers is left on the machine.
  await entrar('c@x.mx')
  expect([modulos.giro, modulos.activo('cascos_cambio')]).toEqual([undefined, false])
  await subirTodo()
  // Databases are left out here, as the open one is dumped by its rows below. Read as latin1, a
  // file of any bytes becomes text in which the plain letters of a mark can still be found.
  const quedan = fs
    .readdirSync(maquina.carpeta, { recursive: true, withFileTypes: true })
    .filter(entrada => entrada.isFile() && !entrada.name.includes('.db'))
    .map(({ parentPath, name }) => [name, fs.readFileSync(path.join(parentPath, name), 'latin1')])
  const { preferencias, bases } = maquina
  const ajustes = preferencias.claves().map(clave => [clave, preferencias.leer(clave)])
  expect(JSON.stringify([quedan, ajustes])).not.toContain('ANA')
  // Two databases are left, though three businesses have been open on this machine.
  expect(await bases.listar()).toHaveLength(2)
  expect(await volcarNegocio(maquina)).not.toMatch(/BETO|ANA/)
}, 60_000)
