import { observer } from 'mobx-react-lite'
import {
  type AbonoCobrado,
  type AbonoVenta,
  dineroDe,
  estaAnulado,
  METODOS,
} from '#business/document/AbonoVenta'
import {
  type DetalleVenta,
  estaTimbrada,
  folioCfdiTexto,
  type ResumenVenta,
  seDebe,
  seFio,
} from '#business/document/DocumentoVenta'
import { llevaCuentas } from '#business/drawer/puedeCobrar'
import { fallaDeComplemento } from '#business/invoice/fallaDeComplemento'
import { leerCfdiXml } from '#business/invoice/leerCfdiXml'
import { type ClaveSat, formasPagoCobro } from '#business/sat/CatalogosSat'
import { ClaveIntento } from '#data/cloud/ClaveIntento'
import { exigirBase } from '#data/database/BaseLocal'
import { redondear2 } from '#data/database/valores'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { apurarCola } from '#data/sync/cuidarCola'
import { complementoTimbrado, ivaDebido } from '#features/sales/changes/puertas'
import { registrarAbono } from '#features/sales/registrarAbono'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { avisarHecho, avisoAdvertencia, avisoError } from '#ui/dialogs/avisos'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo, confirmar, ejecutarConProgreso, elegirOpcion } from '#ui/dialogs/dialogos'
import { Desplegable } from '#ui/fields/Desplegable'
import { Campo } from '#ui/forms/Campo'
import { Formulario } from '#ui/forms/Formulario'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { formatearDinero, leerDinero } from '#ui/text/formato'
import { ApiFacturacion, type ResultadoFactura } from '../ApiFacturacion'
import { cubiertoConComplementos } from '../cubiertoConComplementos'
import { mensajeFalla } from '../mensajeErrorFacturacion'
import { obtenerXmlFactura } from '../xmlFactura'
import type { EleccionFactura } from './ControladorFactura'

/** The method of collecting that a payment form of the tax authority stands for. */
const METODO_DE_FORMA: Readonly<Record<string, string>> = {
  '01': 'EFECTIVO',
  '03': 'TRANSFERENCIA',
  '04': 'TARJETA',
  '28': 'TARJETA',
}

interface Cobro {
  monto: number
  metodoPago: string
}

interface PropsLiquidar {
  folio: string
  saldo: number
  /** What the invoice is for. */
  facturado: number
  eleccion: EleccionFactura
  cerrar: (cobro?: Cobro) => void
}

/** How it was paid is asked where the invoice doesn't say: whoever presses Enter once more than he meant to has collected nothing. */
const nuevoFormularioCobro = ({ saldo, facturado, eleccion }: Omit<PropsLiquidar, 'cerrar'>) =>
  new Formulario<Record<keyof Cobro, string>, Cobro>(
    {
      monto: Math.min(facturado, saldo).toFixed(2),
      metodoPago: METODO_DE_FORMA[eleccion.formaPago] ?? '',
    },
    {
      revisar({ monto: texto, metodoPago }) {
        const monto = leerDinero(texto) ?? 0
        if (!(monto > 0)) return { campo: 'monto', mensaje: 'Escribe cuánto se cobra' }
        if (monto > saldo + 0.009)
          return { campo: 'monto', mensaje: `Esta venta sólo debe ${formatearDinero(saldo)}` }
        return metodoPago ? undefined : { campo: 'metodoPago', mensaje: 'Elige cómo pagó' }
      },
      guardar: async ({ monto, metodoPago }) => ({ monto: leerDinero(monto)!, metodoPago }),
    },
  )

const DialogoLiquidar = observer(({ cerrar, ...cobro }: PropsLiquidar) => {
  const { folio, saldo, facturado, eleccion } = cobro
  const de = useControlador('FormularioCobroFactura', () => nuevoFormularioCobro(cobro))
  const enParte = (leerDinero(de.datos.monto) ?? 0) < saldo - 0.009
  return (
    <DialogoFormulario
      de={de}
      titulo={`Factura ${folio} timbrada`}
      subtitulo="¿Deseas liquidar el monto de la factura o dejarlo para después?"
      icono="payments_outlined"
      etiqueta={enParte ? 'Abonar ahora' : 'Liquidar ahora'}
      cancelar="Dejar para después"
      cerrar={cerrar}
    >
      <Campo
        de={de}
        campo="monto"
        etiqueta="Monto"
        tipo="dinero"
        ayuda={[
          `Monto de la factura ${formatearDinero(facturado)}`,
          facturado > saldo + 0.009 && `Ya abonado ${formatearDinero(facturado - saldo)}`,
          `Debe ${formatearDinero(saldo)}`,
        ]
          .filter(Boolean)
          .join(' · ')}
        requerido
        autoFocus
      />
      <MarcoDeCampo de={de} campo="metodoPago">
        {campo => (
          <Desplegable
            {...campo}
            etiqueta="Método de cobro"
            requerido
            opciones={METODOS}
            ayuda={
              eleccion.metodoPago === 'PUE'
                ? 'Con PUE el SAT considera la factura pagada; si cobrarás después conviene PPD.'
                : undefined
            }
          />
        )}
      </MarcoDeCampo>
    </DialogoFormulario>
  )
})

/** What an invoice comes to: VAT that it has put on top of a sale is owed beside it. */
export const loFacturado = (
  { total, saldoPendiente }: ResumenVenta,
  { modoIva }: Pick<EleccionFactura, 'modoIva'>,
  { uuid }: Pick<ResultadoFactura, 'uuid'>,
): number =>
  modoIva?.endsWith('_SALDO')
    ? saldoPendiente
    : redondear2(total + (ivaDebido({ uuidCfdi: uuid })?.montoAbono ?? 0))

/**
 * Offers to collect a credit sale that was just invoiced, to whoever may take such payments; an invoice to be paid later then gets its
 * complement.
 */
export async function liquidarTrasFactura(
  venta: DetalleVenta,
  eleccion: EleccionFactura,
  resultado: ResultadoFactura,
): Promise<void> {
  const { serie, folio } = resultado
  const actual = buscar('ListaVentas').porUuid(venta.idUuid) ?? venta
  if (!seFio(actual) || !seDebe(actual) || !llevaCuentas()) return
  const cfdi = folioCfdiTexto({ ...actual, serieFactura: serie, folioCfdi: folio }) || actual.folio
  const cobro = await abrirDialogo<Cobro>(cerrar => (
    <DialogoLiquidar
      folio={cfdi}
      saldo={actual.saldoPendiente}
      facturado={loFacturado(actual, eleccion, resultado)}
      eleccion={eleccion}
      cerrar={cerrar}
    />
  ))
  if (!cobro) return
  const liquida = actual.saldoPendiente - cobro.monto < 0.01
  try {
    const nota = `${liquida ? 'Liquidación' : 'Abono'} tras CFDI ${cfdi}`
    const abono = await registrarAbono(actual, { ...cobro, nota })
    const monto = formatearDinero(cobro.monto)
    avisarHecho(
      liquida ? `Venta ${actual.folio} liquidada (${monto})` : `Abono de ${monto} a la venta ${actual.folio}`,
      'Cobro registrado',
    )
    await ofrecerComplementos([abono])
  } catch (error) {
    await avisoError('No se pudo registrar el cobro.', { titulo: 'Liquidar', error })
  }
}

/** What the tax authority calls the way in which it was paid; of a card only the customer knows whose money it was. */
const formaDe = ({ metodoPago }: AbonoVenta) => {
  const posibles = formasPagoCobro.filter(({ clave }) => METODO_DE_FORMA[clave] === metodoPago)
  return posibles.length === 1 ? posibles[0] : undefined
}

const nombrarForma = ({ clave, descripcion }: ClaveSat) => `${clave} — ${descripcion}`

const fallaSegun = (xml: string, venta: ResumenVenta, abono: AbonoVenta) =>
  fallaDeComplemento(leerCfdiXml(xml), venta, abono, cubiertoConComplementos(venta))

/** Whether its invoice waits to hear of this payment: as it says itself, else as the cloud told of the sale. */
async function esperaComplemento(venta: ResumenVenta, abono: AbonoVenta): Promise<boolean> {
  const xml = await obtenerXmlFactura(venta).catch(() => '')
  if (xml) return !fallaSegun(xml, venta, abono)
  const [fila] = await exigirBase().consultar(
    "SELECT json ->> '$.metodo_pago_sat' metodo FROM sync_hecho WHERE tabla = 'ventas' AND id = ?",
    [venta.idUuid],
  )
  return fila?.metodo === 'PPD'
}

/** Right after they were taken, for those whose invoice waits for it, one after the other. */
export async function ofrecerComplementos(cobros: readonly AbonoCobrado[]): Promise<void> {
  for (const { abono, uuidVenta } of cobros) {
    const venta = buscar('ListaVentas').porUuid(uuidVenta)
    if (!venta || !estaTimbrada(venta) || !(dineroDe(abono) > 0) || complementoTimbrado(abono)) continue
    if (await esperaComplemento(venta, abono)) await ofrecerComplemento(abono.idUuid)
  }
}

export async function ofrecerComplemento(idAbono: string): Promise<void> {
  const cobrado = buscar('ListaVentas').abono(idAbono)
  const forma = cobrado && formaDe(cobrado.abono)
  const si = await confirmar(
    'Complemento de pago',
    [
      'La venta ya tiene CFDI PPD. ¿Timbrar complemento de pago (CFDI tipo P) de este cobro?',
      forma && `Forma de pago: ${nombrarForma(forma)}`,
    ]
      .filter(Boolean)
      .join('\n\n'),
    { confirmar: 'Timbrar', cancelar: 'Después', icono: 'receipt_long_outlined' },
  )
  if (si) await timbrarComplementoPago(idAbono, forma?.clave)
}

const complementoDe = (idAbono: string) => {
  const abono = buscar('ListaVentas').abono(idAbono)?.abono
  return abono && complementoTimbrado(abono) ? abono.uuidCfdiPago : ''
}

const contarComplemento = (uuid: string) =>
  avisarHecho(uuid ? `Folio fiscal: ${uuid}` : 'Complemento de pago listo', 'CFDI P timbrado')

/** Has the complement of a payment stamped: one, however often the answer is lost. `sabida` is how it was paid, where that was said just now. */
export async function timbrarComplementoPago(idAbono: string, sabida?: string): Promise<void> {
  const cobrado = buscar('ListaVentas').abono(idAbono)
  if (!cobrado || estaAnulado(cobrado.abono) || complementoTimbrado(cobrado.abono)) return
  const venta = buscar('ListaVentas').porUuid(cobrado.factura ?? cobrado.uuidVenta)
  const xml = venta && (await obtenerXmlFactura(venta).catch(() => ''))
  const falla = xml && fallaSegun(xml, venta, cobrado.abono)
  if (falla) return avisoAdvertencia(falla, { titulo: 'Complemento de pago' })
  const { metodoPago, uuidCfdiPago: cancelado } = cobrado.abono
  const forma =
    sabida ??
    (await elegirOpcion(
      'Forma de pago del cobro (SAT)',
      formasPagoCobro.map(una => ({ valor: una.clave, etiqueta: nombrarForma(una) })),
      Object.keys(METODO_DE_FORMA).find(clave => METODO_DE_FORMA[clave] === metodoPago),
    ))
  if (!forma) return
  // One that was cancelled may be made anew; its answer isn't that of the new one.
  const intento = new ClaveIntento('abono-cfdi-p', idAbono, cancelado)
  const sincronizacion = buscar('ServicioSincronizacion')
  try {
    const uuid = await ejecutarConProgreso('Timbrando complemento…', async () => {
      // Another till may have been first; and of what waits for its next try the cloud knows nothing.
      await apurarCola()
      await sincronizacion.sincronizar({ forzar: true })
      const hecho = complementoDe(idAbono)
      if (hecho) return hecho
      const yaNo = xml && fallaSegun(xml, venta, cobrado.abono)
      if (yaNo) throw new ErrorExplicado(yaNo)
      return intento.usar(clave => ApiFacturacion.timbrarComplemento(idAbono, forma, clave))
    })
    void sincronizacion.sincronizar({ forzar: true })
    contarComplemento(uuid)
  } catch (error) {
    // The answer may have been lost, now or before: then it is there.
    await ejecutarConProgreso('Revisando el complemento…', () => sincronizacion.sincronizar({ forzar: true }))
    const uuid = complementoDe(idAbono)
    if (uuid) contarComplemento(uuid)
    else await avisoError(mensajeFalla(error), { titulo: 'Complemento de pago', error })
  }
}
