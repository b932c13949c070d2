import { obtenerUniones } from '#business/article/ListaUniones'
import type { Permiso } from '#business/consent/pedirPermiso'
import { estaCancelada, type ResumenVenta } from '#business/document/DocumentoVenta'
import { sucursalDeLinea } from '#business/document/sucursalDeLineas'
import { idDeRegreso } from '#business/drawer/anticipos'
import { type CobroSinVenta, idDeCobro } from '#business/drawer/cobroSinVenta'
import { idDeCambioAnulado } from '#business/drawer/dineroQuitado'
import { moverCaja } from '#business/drawer/moverCaja'
import { obtenerSeries } from '#business/goods/ListaSeries'
import { regresarMercancia } from '#business/goods/moverMercancia'
import { exigirBase } from '#data/database/BaseLocal'
import { leerCantidad, leerJson, leerObjeto } from '#data/database/valores'
import { deUnoEnUno } from '#data/records/deUnoEnUno'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { type Parte, unirPartes } from '#data/records/Registros'
import { registrarOperacion } from '#data/sync/operaciones'
import { quitarSaldoFavor } from '#features/accounts/saldoFavor'
import { buscar } from '#registry'
import { diferenciaDe } from './diferenciaDe'
import { type Cambio, documentosDe, obtenerCambios } from './ListaCambios'

/** How the difference was paid or given back: that is how it goes the other way. */
async function dineroDe({ idUuid }: Cambio) {
  const ids = JSON.stringify([idDeCobro(idUuid), idDeRegreso(idUuid)])
  const [fila] = await exigirBase().consultar<{ json: string }>(
    `SELECT payloadJson json FROM caja_mov_local WHERE uuid IN (SELECT value FROM json_each(?))
     UNION ALL SELECT json FROM sync_hecho
       WHERE tabla = 'movimientos_caja' AND borradoEn IS NULL AND id IN (SELECT value FROM json_each(?)) LIMIT 1`,
    [ids, ids],
  )
  if (!fila) throw new ErrorExplicado('Su dinero aún no llega a este equipo. Inténtalo en un momento.')
  const { monto, tarjeta, transferencia } = leerObjeto(leerJson(fila.json))
  return {
    monto: leerCantidad(monto),
    tarjeta: -leerCantidad(tarjeta),
    transferencia: -leerCantidad(transferencia),
  }
}

async function dinero(cambio: Cambio, deOtraCaja?: CobroSinVenta): Promise<Parte> {
  const { idUuid, folio, cliente, entro, salio, forma } = cambio
  const diferencia = diferenciaDe(entro[0], salio[0])
  if (diferencia === 0) return undefined
  if (diferencia < 0 && forma === 'abono_cuenta_taller') {
    if (-diferencia > (buscar('ListaClientes').porUuid(cliente)?.saldoFavor ?? 0) + 0.005)
      throw new ErrorExplicado('El cliente ya usó ese saldo a favor.')
    return { enEquipo: () => {}, filas: [quitarSaldoFavor(idUuid)] }
  }
  return moverCaja(
    idDeCambioAnulado(idUuid),
    {
      tipo: diferencia > 0 ? 'salida' : 'entrada',
      ...(await dineroDe(cambio)),
      concepto: `Cambio anulado ${folio}`,
      categoria: 'Cambios',
    },
    deOtraCaja,
  )
}

/** Whether goods moved with it; a free line or a service moved none. */
async function seMovio({ movio, ...cambio }: Cambio, lado: 'entrada' | 'salida'): Promise<boolean> {
  if (movio) return movio.includes(lado)
  const linea = (lado === 'entrada' ? cambio.entro : cambio.salio)[0]
  if (!linea || (lado === 'entrada' && cambio.danada)) return false
  const { articulo, lotes } = linea
  if (lotes.length || (articulo && !buscar('ListaArticulos').porUuid(articulo)?.esServicio)) return true
  const movidas = await exigirBase().consultar('SELECT 1 FROM libro WHERE documento = ? LIMIT 1', [
    documentosDe(cambio)[lado],
  ])
  return movidas.length > 0
}

async function regresar(cambio: Cambio, lado: 'entrada' | 'salida', nota: string): Promise<Parte> {
  return (
    (await seMovio(cambio, lado)) && regresarMercancia(documentosDe(cambio)[lado], { nota, conSeries: false })
  )
}

/** The branch where the customer got what he had brought back: there it belongs, should its sale be cancelled some day. */
async function deDondeSalio({ idVenta, entro: [linea] }: Cambio): Promise<string | undefined> {
  if (!linea?.de) return undefined
  const [anterior = '', deCambio] = linea.de.split(':')
  if (deCambio !== undefined) {
    const [fila] = await exigirBase().consultar<{ sucursal: string }>(
      "SELECT sucursal FROM libro WHERE documento = ? AND cuenta = 'articulo' LIMIT 1",
      [documentosDe({ idUuid: anterior }).salida],
    )
    return fila?.sucursal
  }
  const venta = await buscar('ServicioVentas').cargarVentaLocal(idVenta)
  const vendida = venta?.items[Number(linea.de)]
  return vendida && sucursalDeLinea(vendida, venta)
}

/** Another till has given him the money for all that was in that sale: what came back stays. What an earlier exchange gave him isn't in it. */
export const dejaLoQueEntro = ({ entro }: Cambio, venta: ResumenVenta | undefined) =>
  venta !== undefined && estaCancelada(venta) && !venta.folioUnion && !entro[0]?.de.includes(':')

/** Pieces with a number are with whom they were before. */
async function series(cambio: Cambio): Promise<Parte[]> {
  const { idVenta, folioVenta, entro, salio, seriesQueEntraron } = cambio
  const { entrada, salida } = documentosDe(cambio)
  const lista = obtenerSeries()
  const uniones = obtenerUniones()
  await Promise.all([lista.carga, uniones.carga])
  /** The product may be joined to another one since, and its numbers with it. */
  const articuloDe = ([linea]: Cambio['entro']) => (linea ? uniones.quedaDe(linea.articulo) : '')
  const de = (documento: string) => lista.por('documento', documento).map(({ serie }) => serie)
  const venta = await buscar('ListaVentas').traerUna(idVenta)
  const fechaVenta = venta?.fechaDocumento
  const articulo = articuloDe(entro)
  const sigueAqui = (serie: string) => lista.buscarSerie({ idUuid: articulo }, serie)?.estado === 'EN_STOCK'
  // Since it came back it may have gone to another branch, or out of the shop and back.
  const deAntes = [...new Set([...de(entrada), ...seriesQueEntraron.split('\n').filter(sigueAqui)])]
  const entraron = dejaLoQueEntro(cambio, venta) ? [] : deAntes
  return [
    ...lista.mover(articulo, entraron, {
      documento: idVenta || entrada,
      sucursal: entraron.length ? await deDondeSalio(cambio) : undefined,
      estado: 'VENDIDA',
      datos: { idVenta, folioVenta, fechaVenta },
    }),
    ...lista.mover(articuloDe(salio), de(salida), { documento: salida, estado: 'EN_STOCK' }),
  ]
}

/**
 * As if it had never been: the customer has what he had bought, and the money is where it was. Then his sale can be changed or
 * cancelled like any other.
 */
export const anularCambio = deUnoEnUno(
  async (
    visto: Cambio,
    _permiso: Permiso<'acc.ventas.cancelar'>,
    /** What was paid at another till: that one gives it back, or has it again. */
    deOtraCaja?: CobroSinVenta,
  ): Promise<void> => {
    const lista = obtenerCambios()
    await Promise.all([lista.carga, buscar('ListaArticulos').carga])
    const cambio = lista.comoSeVio(visto, 'idUuid')
    const { idUuid, folio, idVenta } = cambio
    const siguiente = lista
      .por('venta', idVenta)
      .find(otro => otro.entro.some(({ de }) => de.startsWith(`${idUuid}:`)))
    if (siguiente)
      throw new ErrorExplicado(`Lo que se llevó ya se cambió otra vez: anula antes ${siguiente.folio}.`)
    const nota = `Anulado ${folio}`
    await registrarOperacion({
      tipo: 'cambio.borrar',
      titulo: 'Cambio o devolución',
      descripcion: nota,
      registro: idUuid,
      ...unirPartes([
        lista.baja([cambio]),
        await regresar(cambio, 'entrada', nota),
        await regresar(cambio, 'salida', nota),
        ...(await series(cambio)),
        await dinero(cambio, deOtraCaja),
      ]),
    })
  },
)
