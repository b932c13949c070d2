import type { AbonoCobrado } from '#business/document/AbonoVenta'
import { conPagos, type ResumenVenta, seFio } from '#business/document/DocumentoVenta'
import { buscarLocalId } from '#data/database/ids'
import { leerDocumento } from '#data/database/leerDocumento'
import { leerTexto } from '#data/database/valores'
import type { Coleccion } from '#data/sync/Coleccion'
import { seRecuerda } from './filasAbono'
import { ListaPagosVentas } from './ListaPagosVentas'
import { unirConNube } from './resumenNube'

/** What `ListaVentas` knows besides its sales. */
export class Complementos {
  readonly pagos = new ListaPagosVentas()
  /** What the cloud tells of sales that are kept here. */
  readonly deNube = new Map<string, ResumenVenta>()

  /** The sale with what was paid on it. */
  cobrar = (venta: ResumenVenta | undefined) =>
    venta && seFio(venta) ? conPagos(venta, this.pagos.pagado(venta)) : venta

  /** The sales that these payments belong to, as they stand now. */
  ventasDe = (pagos: readonly AbonoCobrado[], ventas: Coleccion<ResumenVenta>) =>
    pagos.flatMap(pago => this.cobrar(ventaDePago(pago, ventas)) ?? [])

  /** What the cloud tells, together with what is known here of the same sale. */
  unir(nube: ResumenVenta | undefined, conocidas: Coleccion<ResumenVenta>): ResumenVenta | undefined {
    if (!nube) return undefined
    const conocida = conocidas.porUuid(nube.idUuid)
    if (conocida?.guardadaAqui) {
      this.deNube.set(nube.idUuid, nube)
      return unirConNube(conocida, nube)
    }
    // A sale of this device that came back under another identity is no second one.
    const folio = nube.folio.trim().toUpperCase()
    return folio && conocidas.por('codigo', folio).some(venta => venta.guardadaAqui) ? undefined : nube
  }

  anotarPago(tabla: unknown, id: unknown, json: unknown): string | [] {
    const fila = leerDocumento('sync_hecho', id, json)
    if (!fila) return []
    if (tabla !== 'abonos') return this.pagos.anotarComplemento(fila)
    return seRecuerda(fila) ? this.pagos.anotarDeNube(fila) : this.pagos.olvidarDeNube(leerTexto(id))
  }
}

const ventaDePago = ({ abono, folioVenta }: AbonoCobrado, ventas: Coleccion<ResumenVenta>) =>
  abono.idVenta
    ? ventas.porUuid(buscarLocalId('venta', abono.idVenta) ?? '')
    : ventas.por('codigo', folioVenta.trim().toUpperCase())[0]
