/*
 * Leads the user from a selection of documents to one joined document: check, question, fresh
 * reading, joining, notice. Every refusal ends in `undefined` before anything is written. The
 * check runs on the summaries that were marked, but the joining gets whole documents read after
 * the consent.
 */
import { type DetalleVenta, esVenta, type ResumenVenta } from '#business/document/DocumentoVenta'
import { buscar } from '#registry'
import { avisarHecho, mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { fallaAlUnir, unirNotas } from './unirNotas'

/** Asks, and makes one document of these; nothing where that can't be, or isn't wanted. */
export async function unirMarcados(documentos: readonly ResumenVenta[]): Promise<DetalleVenta | undefined> {
  const falla = fallaAlUnir(documentos)
  if (falla) {
    mostrarAviso('Unir', falla)
    return undefined
  }
  // The check has refused fewer than two documents and any mix of kinds, so the first exists and
  // speaks for all.
  const [deVentas, folios] = [esVenta(documentos[0]!), documentos.map(({ folio }) => folio).join(', ')]
  const cuantas = documentos.length
  const acepta = deVentas
    ? await confirmar(
        'Unir ventas',
        `Se unirán ${cuantas} ventas (${folios}) en una sola venta a crédito.\nEl nuevo documento llevará en el concepto: «Unión de ventas folios ${folios}».\n¿Continuar?`,
        { confirmar: 'Unir' },
      )
    : await confirmar(
        'Unir cotizaciones',
        `Se unirán ${cuantas} cotizaciones (${folios}) en una sola cotización abierta.\nLas originales se cancelan. Luego podrás confirmar la venta.\n¿Continuar?`,
        { confirmar: 'Unir' },
      )
  if (!acepta) return undefined
  const ventas = buscar('ServicioVentas')
  // Read only after the answer, since the dialog may have stood open for long.
  const cargados = await Promise.all(documentos.map(({ idUuid }) => ventas.cargarVentaLocal(idUuid)))
  const completos = cargados.filter(documento => documento !== undefined)
  // Ended at another device since it was marked: he has agreed to all of them.
  if (completos.length < documentos.length) {
    mostrarAviso('Unir', 'Algún documento ya no está disponible')
    return undefined
  }
  // Checks everything again by itself; its `ErrorExplicado` isn't caught here and reaches the
  // caller.
  const unido = await unirNotas(completos)
  const { folio, descripcion } = unido
  avisarHecho(
    deVentas
      ? `Ventas unidas en folio ${folio}. ${descripcion}`
      : `Cotizaciones unidas en folio ${folio}. Ya puedes confirmar la venta.`,
    'OK',
  )
  return unido
}
