import { ErrorApi } from '#data/cloud/errores'
import { seLeOfrece } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { mensajeErrorFacturacion } from '../mensajeErrorFacturacion'
import { elegirDelCatalogo, type Receptor } from './elegirReceptor'
import type { DondeSeCorrige, SalidaFaltantes } from './PanelFaltantes'

const PAGINAS = { cliente: '/actualizar-cliente', emisor: '/configuracion-sat' } as const

/** Only what whoever works here may correct: a cashier has no way to the shop's certificate. */
export const queSePuedenAbrir = (salidas: readonly DondeSeCorrige[]): readonly DondeSeCorrige[] =>
  salidas.filter(salida => salida === 'revision' || seLeOfrece(PAGINAS[salida]))

/** Leads to where it is corrected; the answer is the receiver with whom the invoice goes on, if it does. */
export async function corregir(
  salida: SalidaFaltantes | undefined,
  { cliente }: Receptor,
  /** Of the customer's form; his tax data begin with the name. */
  campo = 'nombreFacturacion',
): Promise<Receptor | undefined> {
  switch (salida) {
    case 'publico':
      return {}
    case 'catalogo':
      return elegirDelCatalogo()
    case 'revision':
      return { cliente }
    case 'emisor':
      await abrirRuta(PAGINAS.emisor)
      return buscar('EmisorFacturas').configuracion?.configurada ? { cliente } : undefined
    case 'cliente': {
      const guardado = cliente && (await abrirRegistro(PAGINAS.cliente, cliente, campo))
      return guardado ? { cliente: buscar('ListaClientes').porUuid(cliente.idUuid) } : undefined
    }
    default:
      return undefined
  }
}

/** Where that is corrected for which the cloud refused an invoice; nowhere, if only waiting helps. */
export function dondeSeCorrige(error: unknown, { cliente }: Receptor): readonly DondeSeCorrige[] {
  if (!(error instanceof ErrorApi)) return []
  const { codigo } = error
  if (codigo.startsWith('csd_')) return ['emisor']
  if (codigo !== 'sat_validation') return []
  const dicho = mensajeErrorFacturacion(error)
  if (/emisor/i.test(dicho)) return ['emisor']
  return cliente && !/clave|concepto|pago/i.test(dicho) ? ['cliente', 'revision'] : ['revision']
}
