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
  readonly leer = leerFilasClientes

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

/**
 * Whom each row means. One without telephone and RFC means the customer of that name who has neither, or the same list
 * would bring him in again. Two rows that mean the same customer are one change of him.
 */
function reconocer(filas: readonly FilaImportacionCliente[], clientes: readonly Cliente[]): CambioCliente[] {
  const visibles = clientes.filter(cliente => !estaOculto(cliente))
  const porTelefono = new Map(visibles.map(c => [soloDigitos(c.telefonoCliente), c]))
  const porRfc = new Map(visibles.map(c => [rfcPropio(c.rfcCliente), c]))
  const sinDatos = visibles.filter(c => !soloDigitos(c.telefonoCliente) && !rfcPropio(c.rfcCliente))
  const porNombre = new Map(
    sinDatos.flatMap(c => [nombreVisible(c), c.nombreCliente].map(nombre => [nombre.toUpperCase(), c])),
  )
  const cambios = new Map<unknown, CambioCliente>()
  for (const fila of filas) {
    const { telefonoCliente = '', nombreCliente } = fila
    const rfc = rfcPropio(fila.rfcCliente ?? '')
    const visto =
      telefonoCliente || rfc
        ? (telefonoCliente && porTelefono.get(telefonoCliente)) || (rfc && porRfc.get(rfc)) || undefined
        : porNombre.get(nombreCliente)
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
    cambios.set(visto?.idUuid ?? fila, { visto, datos: { ...antes?.datos, ...datos } })
  }
  return [...cambios.values()]
}
