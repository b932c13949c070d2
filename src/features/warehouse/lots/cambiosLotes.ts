import type { Articulo } from '#business/article/Articulo'
import { conCostoDeHoy } from '#business/goods/costoConsignado'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { type Lote, TOLERANCIA } from '#business/goods/Lote'
import { moverMercancia } from '#business/goods/moverMercancia'
import { cargarLotes } from '#business/goods/tomarDeLotes'
import { nuevoUuid } from '#data/database/ids'
import { deUnoEnUno } from '#data/records/deUnoEnUno'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { unirPartes } from '#data/records/Registros'
import { registrarOperacion } from '#data/sync/operaciones'
import { fechaCorta } from '#ui/text/formato'
import type { PermisoAjuste } from '../permisoAjuste'

export const CALIDADES = ['primera', 'segunda', 'tercera', 'remate'] as const

function exigirCalidad(calidad: string) {
  if (!(CALIDADES as readonly string[]).includes(calidad)) throw new Error('Calidad no válida')
}

/** As it stands by now: another till may have taken some out of it. */
function exigirExistencia({ idUuid }: Lote, kilos: number): void {
  const hay = obtenerLotes().porUuid(idUuid)?.existencia ?? 0
  if (kilos > hay + TOLERANCIA) throw new ErrorExplicado('No hay tanta existencia en el lote')
}

/** Takes spoilt kilos out of the batch and out of the stock. */
export const registrarMermaLote = deUnoEnUno(
  async (lote: Lote, articulo: Articulo, kilos: number, _permiso: PermisoAjuste): Promise<void> => {
    if (!(kilos > 0)) throw new ErrorExplicado('Escribe kilos mayores a cero')
    exigirExistencia(lote, kilos)
    await cargarLotes()
    const documento = nuevoUuid()
    const merma = {
      articulo: articulo.idUuid,
      variante: lote.variante,
      cantidad: -kilos,
      lote: lote.idUuid,
      costo: conCostoDeHoy(lote).costoUnitario || undefined,
    }
    await registrarOperacion({
      uuid: documento,
      tipo: 'lote.sync',
      descripcion: `Merma ${articulo.nombre}`,
      ...(await moverMercancia([merma], {
        documento,
        motivo: 'MERMA',
        nota: `Lote del ${fechaCorta(lote.fechaEntrada)}`,
      })),
    })
  },
)

const cambiar = ({ idUuid }: Lote, cambios: Partial<Lote>) => {
  const actual = obtenerLotes().porUuid(idUuid)
  return actual && obtenerLotes().guardar({ ...actual, ...cambios }, actual)
}

export async function cambiarCalidadLote(lote: Lote, calidad: string) {
  exigirCalidad(calidad)
  await cambiar(lote, { calidad })
}

/** The last day on which it may be sold, as its boxes say. */
export const cambiarCaducidadLote = (lote: Lote, caducaEn: Date) => cambiar(lote, { caducaEn })

/**
 * A part of the batch is worth less from now on: it becomes a batch of its own, as old as it was and from the same receipt, and the
 * stock stays what it was.
 */
export const reclasificarLote = deUnoEnUno(
  async (lote: Lote, articulo: Articulo, calidad: string, kilos: number): Promise<void> => {
    exigirCalidad(calidad)
    if (!(kilos > 0)) throw new ErrorExplicado('Kilos de reclasificación inválidos')
    exigirExistencia(lote, kilos)
    const documento = nuevoUuid()
    const { variante, costoUnitario, fechaEntrada, caducaEn, idIngreso, idConsignacion } = lote
    const nuevo = obtenerLotes().nuevo({
      articulo: articulo.idUuid,
      cantidadEntrada: kilos,
      variante,
      costoUnitario,
      fechaEntrada,
      caducaEn,
      idIngreso,
      idConsignacion,
      calidad,
    })
    const mover = (cantidad: number, { idUuid }: Lote, nota: string) =>
      moverMercancia(
        [{ articulo: articulo.idUuid, variante, cantidad, lote: idUuid, costo: costoUnitario || undefined }],
        { documento, motivo: 'RECLASIFICACION', nota },
      )
    const partes = [
      obtenerLotes().cambio(nuevo) ?? [],
      await mover(-kilos, lote, `Sale a ${calidad}`),
      await mover(kilos, nuevo, `Entra a ${calidad}`),
    ].flat()
    await registrarOperacion({
      uuid: documento,
      tipo: 'lote.sync',
      descripcion: `Reclasificar ${articulo.nombre}`,
      ...unirPartes(partes),
    })
  },
)
