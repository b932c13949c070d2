import { makeAutoObservable } from 'mobx'
import { type Cliente, estaOculto } from '#business/customer/Cliente'
import { esPublicoEnGeneral } from '#business/customer/datosFiscales'
import { esRfcGenerico } from '#business/customer/publicoGeneral'
import { nombreVisible } from '#business/customer/textosCliente'
import { mismoMonto } from '#data/database/valores'
import { reemplazarRuta } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import type { Progreso } from '#ui/dialogs/Progreso'
import { soloDigitos } from '#ui/fields/textoCampo'
import { contarHechos, type Importacion } from '#ui/files/importacion'
import { porPorciones } from '#ui/files/porPorciones'
import { contar } from '#ui/lists/NombreRegistros'
import { diarioClientes } from '../diarioImportacion'
import {
  autorizarCreditos,
  type CambioCliente,
  obtenerServicioClientes,
  porDeshacer,
} from '../ServicioClientes'
import { type FilaImportacionCliente, HOJAS_PLANTILLA, leerFilasClientes } from './leerClientes'

/** Customers out of a spreadsheet; those who are there already are known by telephone or RFC. */
export class ImportacionClientes implements Importacion<FilaImportacionCliente> {
  readonly titulo = 'Importar clientes'
  readonly ayuda =
    'Descarga la plantilla, llénala con tus clientes y súbela. Primero ves una vista previa; nada se guarda hasta que importes. Se reconoce por teléfono o RFC si ya existen.'
  readonly plantilla = { nombreArchivo: 'plantilla_clientes_tiendora', hojas: HOJAS_PLANTILLA }
  readonly leer: Importacion<FilaImportacionCliente>['leer'] = async (tabla, elegidas) => {
    const lectura = await leerFilasClientes(tabla, elegidas)
    await buscar('ListaClientes').carga
    return { ...lectura, avisos: avisoDeAjenos(quienEsQuien(lectura.filas, buscar('ListaClientes').todos)) }
  }

  constructor() {
    makeAutoObservable(
      this,
      { titulo: false, ayuda: false, plantilla: false, leer: false },
      { autoBind: true },
    )
    void diarioClientes.revisar()
  }

  get hayUltima(): boolean {
    return diarioClientes.hayUltima
  }

  describir({
    nombreCliente,
    aliasCliente,
    telefonoCliente,
    rfcCliente,
    emailCliente,
  }: FilaImportacionCliente) {
    const datos = [aliasCliente, telefonoCliente, rfcCliente, emailCliente]
    return { titulo: nombreCliente, detalle: datos.filter(Boolean).join(' · ') }
  }

  async importar(filas: readonly FilaImportacionCliente[], progreso: Progreso) {
    await buscar('ListaClientes').carga
    let cambios = reconocer(filas, buscar('ListaClientes').todos)
    const conCredito = cambios.filter(cambiaCredito).length
    const permiso = conCredito ? await autorizarCreditos(conCredito) : undefined
    if (conCredito && !permiso) {
      cambios = cambios.map(({ visto, datos: { creditoCliente, ...datos } }) => ({ visto, datos }))
      mostrarAviso('Crédito', 'Sin autorización del dueño los límites de crédito se quedan como estaban.')
    }
    const anotar = diarioClientes.empezar(filas)
    const hechos = await porPorciones(cambios, progreso, porcion =>
      obtenerServicioClientes().importarClientes(porcion, anotar, permiso),
    ).finally(() => diarioClientes.revisar())
    return contarHechos(cambios.slice(0, hechos), uuid => diarioClientes.haCambiado(uuid))
  }

  /** Weeks later, people may buy on the account of who came with it. */
  async contarUltima(): Promise<string> {
    let [seVan, seOcultan, vuelven] = [0, 0, 0]
    for (const parte of await diarioClientes.leerUltima()) {
      const hecho = await porDeshacer(parte)
      seVan += hecho.seVan.length
      seOcultan += hecho.seOcultan.length
      vuelven += hecho.vuelven.length
    }
    return [
      seVan > 0 && `${contar(seVan, ['cliente se elimina', 'clientes se eliminan'])} en todas las cajas.`,
      seOcultan > 0 && `${contar(seOcultan, ['se oculta', 'se ocultan'])}, por sus compras o su saldo.`,
      vuelven > 0 && `${contar(vuelven, ['vuelve', 'vuelven'])} a como estaba antes.`,
    ]
      .filter(Boolean)
      .join(' ')
  }

  deshacerUltima(progreso: Progreso): Promise<number> {
    return obtenerServicioClientes().deshacerImportacion(progreso)
  }

  alTerminar() {
    void reemplazarRuta('/listar-clientes')
  }
}

const cambiaCredito = ({ visto, datos: { creditoCliente } }: CambioCliente) =>
  creditoCliente !== undefined && !mismoMonto(creditoCliente, visto?.creditoCliente ?? 0)

const rfcPropio = (rfc = '') => (esRfcGenerico(rfc) ? '' : rfc.trim().toUpperCase())

/** With the RFC of the general public nobody is named: his record would be refused whenever somebody changes it. */
const nombreParaFacturar = ({ rfcCliente: rfc = '', nombreCliente }: FilaImportacionCliente) =>
  esPublicoEnGeneral({ rfc }) ? '' : nombreCliente

/** Whom a row means. */
interface Quien {
  readonly fila: FilaImportacionCliente
  readonly visto?: Cliente
  /** Who has the telephone or RFC that stands there, and keeps it. */
  readonly ajeno?: Cliente
}

const nombresDe = ({ nombreCliente, aliasCliente = '' }: Pick<Cliente, 'nombreCliente'> & Partial<Cliente>) =>
  [aliasCliente, nombreCliente].map(nombre => nombre.trim().toUpperCase()).filter(Boolean)

/**
 * By telephone or RFC. One without them means the customer of that name who has neither, or the same list would bring him in again.
 * Where a list tells of two customers, and has the telephone of one in the row of the other, its column has slipped: each is who he
 * is called, or he would owe what his neighbour does.
 */
function quienEsQuien(filas: readonly FilaImportacionCliente[], clientes: readonly Cliente[]): Quien[] {
  const visibles = clientes.filter(cliente => !estaOculto(cliente))
  const porTelefono = new Map(visibles.map(c => [soloDigitos(c.telefonoCliente), c]))
  const porRfc = new Map(visibles.map(c => [rfcPropio(c.rfcCliente), c]))
  const sinDatos = visibles.filter(c => !soloDigitos(c.telefonoCliente) && !rfcPropio(c.rfcCliente))
  const porNombre = new Map(sinDatos.flatMap(c => nombresDe(c).map(nombre => [nombre, c])))
  /** Nobody where several are called so. */
  const unicos = new Map<string, Cliente | undefined>()
  for (const cliente of visibles)
    for (const nombre of new Set(nombresDe(cliente)))
      unicos.set(nombre, unicos.has(nombre) ? undefined : cliente)
  const dichos = new Set(filas.flatMap(nombresDe))
  const vistas = filas.map(fila => {
    const { telefonoCliente = '', rfcCliente = '', nombreCliente } = fila
    const rfc = rfcPropio(rfcCliente)
    const sinSenas = !telefonoCliente && !rfc
    const dueno =
      (telefonoCliente && porTelefono.get(telefonoCliente)) || (rfc && porRfc.get(rfc)) || undefined
    const otro = dueno && !nombresDe(dueno).some(nombre => nombresDe(fila).includes(nombre))
    const llamado = unicos.get(nombreCliente)
    const esAjeno = otro && llamado && nombresDe(dueno).some(nombre => dichos.has(nombre))
    return { fila, sinSenas, dueno, otro, llamado, esAjeno }
  })
  const desplazados = new Set(
    vistas.flatMap(({ esAjeno, dueno, llamado }) => (esAjeno ? [dueno, llamado] : [])),
  )
  return vistas.map(({ fila, sinSenas, dueno, otro, llamado, esAjeno }) => {
    if (esAjeno) return { fila, visto: llamado, ajeno: dueno }
    // Somebody new, below those whose telephones have slipped.
    if (otro && desplazados.has(dueno)) return { fila, ajeno: dueno }
    if (!sinSenas) return { fila, visto: dueno }
    return {
      fila,
      visto: porNombre.get(fila.nombreCliente) ?? (desplazados.has(llamado) ? llamado : undefined),
    }
  })
}

function avisoDeAjenos(quienes: readonly Quien[]): string[] {
  const ajenos = quienes.filter(({ ajeno }) => ajeno)
  const [primero] = ajenos
  if (!primero?.ajeno) return []
  const cuantos = contar(ajenos.length, ['cliente no toma', 'clientes no toman'])
  return [
    `${cuantos} el teléfono o RFC del archivo, como ${primero.fila.nombreCliente}: ya es de ${nombreVisible(primero.ajeno)}.`,
  ]
}

/** Two rows that mean the same customer are one change of him. */
function reconocer(filas: readonly FilaImportacionCliente[], clientes: readonly Cliente[]): CambioCliente[] {
  const cambios = new Map<unknown, CambioCliente>()
  for (const { fila: leida, visto, ajeno } of quienEsQuien(filas, clientes)) {
    const { telefonoCliente, rfcCliente, ...sinSenas } = leida
    const fila = ajeno ? sinSenas : leida
    const { nombreCliente } = fila
    const datos = visto
      ? // The exported list calls him by his alias, which isn't his name; nor is it where a row has nothing else.
        {
          ...fila,
          ...([nombreVisible(visto), fila.aliasCliente].includes(nombreCliente) && {
            nombreCliente: visto.nombreCliente,
          }),
        }
      : { ...fila, nombreFacturacion: fila.nombreFacturacion ?? nombreParaFacturar(fila) }
    const antes = visto && cambios.get(visto.idUuid)
    cambios.set(visto?.idUuid ?? leida, { visto, datos: { ...antes?.datos, ...datos } })
  }
  return [...cambios.values()]
}
