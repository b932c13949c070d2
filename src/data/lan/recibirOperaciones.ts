import { uuidONulo } from '#data/database/ids'
import { leerObjeto, leerObjetos, leerTexto } from '#data/database/valores'
import type { BaseAbierta, Sentencia } from '#platform/BaseSqlite'
import type { Cambios } from '../sync/Cambios'
import { EDICION, mismo } from '../sync/disputas'
import { ponerAlDiaLoPendiente } from '../sync/entradasCola'
import { type CambioFila, claveDeFila, soloCambios, unirFilas } from '../sync/filasPendientes'
import { esFilaUnica } from '../sync/filasUnicas'
import { guardarDeNube } from '../sync/operaciones'
import { escribirFilas, leerDeAqui, type Receptores, terminarRecepcion } from '../sync/Receptor'
import { tablasDeSync } from '../sync/tablas'
import { cargaDe, type OperacionLan } from './diario'
import { EQUIPO_CON_CUENTA, negocioDeAqui } from './negocioRed'

/** Only rows that the cloud might bring as well: it knows them by UUIDs alone. */
export const filasDe = (operacion: OperacionLan): CambioFila[] => {
  const { filas } = cargaDe(operacion)
  return leerObjetos(filas).flatMap(({ tabla, id, campos, antes, nueva, sola }) => {
    const clave = uuidONulo(id)
    return clave && tablasDeSync.includes(leerTexto(tabla))
      ? {
          tabla: leerTexto(tabla),
          id: clave,
          campos: leerObjeto(campos),
          ...(antes ? { antes: leerObjeto(antes) } : {}),
          ...(nueva === true && { nueva }),
          ...(sola === true && { sola }),
        }
      : []
  })
}

/**
 * A till tells late what it did: columns that somebody has changed since stay as they are, so that all end up alike. But how a
 * shop without an account sells its server says, whatever another till was set up with.
 */
export async function sinLoSuperado(base: BaseAbierta, operacion: OperacionLan): Promise<OperacionLan> {
  const filas = filasDe(operacion)
  const ajustes = await ajustesDelServidor(base, filas)
  const editadas = filas.filter(({ id, antes }) => antes && !ajustes.has(id)).map(({ id }) => id)
  if (!editadas.length) return operacion
  const posteriores = await base.consultar<{ fila: string }>(
    `SELECT f.value fila FROM lan_operaciones l,
       json_each(iif(json_valid(l.payloadJson), l.payloadJson, '{}'), '$.filas') f
     WHERE l.createdAt > ? AND f.value ->> 'id' IN (SELECT value FROM json_each(?))`,
    [operacion.createdAt, JSON.stringify(editadas)],
  )
  if (!posteriores.length) return operacion
  const cambios = posteriores.map(({ fila }) => JSON.parse(fila) as CambioFila)
  const quedan = filas.flatMap(fila => {
    const suyos = cambios.filter(otra => claveDeFila(otra) === claveDeFila(fila)).map(soloCambios)
    // What both tell alike stays: without it nobody would know whose entry it is.
    const otro = (campos: CambioFila['campos'], columna: string) =>
      columna in campos && JSON.stringify(campos[columna]) !== JSON.stringify(fila.campos[columna])
    const superada = (columna: string) =>
      fila.antes !== undefined && !ajustes.has(fila.id) && suyos.some(campos => otro(campos, columna))
    const campos = Object.entries(fila.campos).filter(
      ([columna]) => !superada(columna) && !(EDICION in fila.campos && superada(EDICION)),
    )
    return campos.length ? [{ ...fila, campos: Object.fromEntries(campos) }] : []
  })
  return { ...operacion, payloadJson: JSON.stringify({ ...cargaDe(operacion), filas: quedan }) }
}

async function ajustesDelServidor(base: BaseAbierta, filas: readonly CambioFila[]): Promise<Set<string>> {
  const suyas = negocioDeAqui() ? [] : filas.filter(({ tabla }) => tabla === 'configuracion')
  const deAqui = suyas.length ? await leerDeAqui(base, suyas, {}) : []
  const unicas = suyas.filter((fila, i) => esFilaUnica({ ...fila, campos: { ...deAqui[i], ...fila.campos } }))
  return new Set(unicas.map(({ id }) => id))
}

/**
 * Whoever has the key of the network may sell, and not say how the shop sells, nor have the owner's codes sent to himself.
 * Settings come from the cloud, which knows who may write them; without an account from the server alone. So do the branches
 * of a business with an account.
 */
export async function sinAjustes(
  base: BaseAbierta,
  operacion: OperacionLan,
  receptores: Receptores,
): Promise<OperacionLan> {
  const filas = filasDe(operacion)
  const conCuenta = negocioDeAqui() !== ''
  const deNadie = ({ tabla }: CambioFila) => conCuenta && tabla === 'sucursales'
  if (!filas.some(fila => fila.tabla === 'configuracion' || deNadie(fila))) return operacion
  const deAqui = await leerDeAqui(base, filas, receptores)
  const quedan = filas.filter(
    (fila, i) =>
      !deNadie(fila) &&
      [deAqui[i], fila.campos].every(
        campos =>
          !campos ||
          (!esFilaUnica({ ...fila, campos }) && !leerTexto(campos.clave).startsWith(EQUIPO_CON_CUENTA)),
      ),
  )
  return { ...operacion, payloadJson: JSON.stringify({ ...cargaDe(operacion), filas: quedan }) }
}

/** The cloud may refuse it, and nobody would tell the others: whether a branch of an account ends, it says itself. */
function sinFinDeSucursal(fila: CambioFila): CambioFila | [] {
  if (fila.tabla !== 'sucursales' || !negocioDeAqui() || !fila.campos.borrado_en) return fila
  const { borrado_en: _, ...campos } = fila.campos
  return Object.keys(campos).length ? { ...fila, campos } : []
}

/**
 * Carries out here what other stations did, through the door by which rows of the cloud come in. `ademas` is written
 * in the same transaction, and so is what `encolar` puts into the queue. What they changed later than we did holds, also
 * where ours still waits for its upload.
 */
export async function recibirOperaciones(
  base: BaseAbierta,
  operaciones: readonly OperacionLan[],
  receptores: Receptores,
  ademas: (tx: Cambios) => void,
  encolar: () => Promise<readonly Sentencia[]> = async () => [],
): Promise<void> {
  const cambios = unirFilas([], operaciones.flatMap(filasDe)).flatMap(sinFinDeSucursal)
  await ponerAlDiaLoPendiente(base, cambios)
  const completas = await completar(base, cambios, receptores)
  await guardarDeNube(
    completas,
    (tx, actuales) => {
      escribirFilas(tx, actuales, receptores)
      ademas(tx)
    },
    { base, encolar },
  )
  await terminarRecepcion(receptores)
}

/**
 * An operation tells only what it changed; the cloud would bring the whole row. Where the cloud itself had no more than a
 * part of it (a sale's cancellation got there before the sale), the row isn't one that the cloud has told.
 */
async function completar(
  base: BaseAbierta,
  cambios: readonly CambioFila[],
  receptores: Receptores,
): Promise<CambioFila[]> {
  const deAqui = await leerDeAqui(base, cambios, receptores)
  return cambios.map((fila, i) => {
    const deFila = deAqui[i] ?? {}
    // Empty columns of a new row are rather those that nobody has told yet.
    const conocidos = fila.nueva
      ? Object.fromEntries(Object.entries(deFila).filter(([, valor]) => valor !== null))
      : deFila
    const campos = { ...deFila, ...fila.campos, ...conocidos, ...soloCambios(fila) }
    const enParte = Object.keys(fila.campos).some(c => !(c in conocidos) && !mismo(fila.campos[c], ''))
    if (fila.nueva && enParte) delete campos.actualizado_en
    return { ...fila, campos }
  })
}
