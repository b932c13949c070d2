import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { debeEnCinta } from '#features/accounts/enCinta'
import { listasLeidas } from '#features/sales/listasLeidas'
import { navegador } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { avisoAdvertencia } from '#ui/dialogs/avisos'
import { conceptosPendientes } from '../revisarFacturacion'
import { ControladorFactura } from './ControladorFactura'
import type { Receptor } from './elegirReceptor'
import { formaPropuesta } from './formaPropuesta'
import { verPrevia } from './verPrevia'

const NOMBRADOS = 3

/** Shows what the invoice of a sale or quote would say, and names what is still missing for it. */
export async function previaFactura(
  venta: DetalleVenta,
  receptor?: Receptor,
  /** Left out where that list stands behind the preview. */
  { conFaltantes = true } = {},
): Promise<void> {
  await listasLeidas()
  const deVenta = venta.idCliente ? buscar('ListaClientes').porNumero(venta.idCliente) : undefined
  const { cliente } = receptor ?? { cliente: deVenta }
  const [emisor, enCinta, formaPagoSat] = await Promise.all([
    buscar('EmisorFacturas').leer(),
    debeEnCinta(venta),
    formaPropuesta(venta),
  ])
  const factura = new ControladorFactura({ venta, cliente, emisor, enCinta, preajuste: { formaPagoSat } })
  const { revision } = factura
  const faltan = [
    ...revision.faltantes.filter(falta => !falta.startsWith('Documento')),
    ...conceptosPendientes(revision).map(({ titulo, faltantes }) => `${titulo}: ${faltantes.join(', ')}`),
  ]
  const { pagina } = navegador
  const vista = await verPrevia(factura)
  // Behind the preview nobody would read it; whoever went on to another page has other things to do.
  if (!vista || !conFaltantes || !faltan.length || navegador.pagina !== pagina) return
  const nombrados = faltan.slice(0, NOMBRADOS)
  const mas = faltan.length - nombrados.length
  await avisoAdvertencia([...nombrados, ...(mas > 0 ? [`… y ${mas} más`] : [])].join('\n'), {
    titulo: `Previa: faltan ${faltan.length} dato(s) para timbrar`,
  })
}
