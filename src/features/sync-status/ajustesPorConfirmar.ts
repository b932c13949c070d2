import { acceso } from '#data/access/acceso'
import { ajustesEntre, avalarAjustes } from '#data/access/avalarAjustes'
import { clavePermisos, loQueDice } from '#data/access/quienDecide'
import { mismaClaveEmpresa } from '#data/database/archivosBase'
import { exigirBase } from '#data/database/BaseLocal'
import { CON_CARGA } from '#data/database/empacado'
import { uuidDerivado } from '#data/database/ids'
import { claveDeConfiguracion } from '#data/database/indices'
import { leerDocumento } from '#data/database/leerDocumento'
import { leerJson, leerObjeto, leerTexto } from '#data/database/valores'
import { leerEntrada } from '#data/records/leerEntrada'
import { descartarRegistro, reintentarEntrada } from '#data/sync/cuidarCola'
import { type CargaOperacion, type EntradaOutbox, leerEntradaOutbox } from '#data/sync/EntradaOutbox'
import { abrirEnEspejo } from '#data/sync/espejo'
import { type CambioFila, unirFilas } from '#data/sync/filasPendientes'
import { registrarOperacion } from '#data/sync/operaciones'
import { textoPermisos } from '#features/access/rights/puertas'
import { decideAjuste, esAdministrador, perfilActual } from '#nav/access/permisos'
import { buscar } from '#registry'
import { textoAjustes, tituloEntrada } from './textosCola'

/** A change of how the shop works that waits for somebody who decides that to say that he wants it. */
export interface AjustePorConfirmar {
  readonly id: string
  readonly titulo: string
  /** "Permitir vender sin existencia (stock negativo): sí" */
  readonly dice: string
  readonly confirmar: () => Promise<void>
  readonly descartar: () => Promise<void>
}

/** What an employee asks for at a device on which nobody who runs the shop has a session: each a record of its own. */
const PEDIDO = 'ajuste_pedido'

const PERMISOS = clavePermisos('')

const filasDe = ({ id, payloadJson }: EntradaOutbox) =>
  leerDocumento<Partial<CargaOperacion>>('outbox', id, payloadJson)?.filas ?? []

/** What these rows say, where whoever works here decides all of it. */
async function loQueDecide(filas: readonly CambioFila[]): Promise<string | undefined> {
  const ajustes = await ajustesEntre(exigirBase(), filas)
  if (!ajustes.length || !ajustes.every(({ clave }) => decideAjuste(clave))) return undefined
  const partes = await Promise.all(
    ajustes.map(({ clave, campos }) =>
      clave.startsWith(PERMISOS)
        ? textoPermisos(clave.slice(PERMISOS.length), campos.permisos)
        : textoAjustes(loQueDice(campos, clave)),
    ),
  )
  return partes.filter(Boolean).join(' · ')
}

async function leerNegadas(): Promise<{ entrada: EntradaOutbox; dice: string }[]> {
  const negadas = await exigirBase().consultar(
    `SELECT ${CON_CARGA} FROM outbox WHERE estado IN ('conflicto', 'error') AND error LIKE '%(sin_permiso)%' ORDER BY id`,
  )
  const suyas: { entrada: EntradaOutbox; dice: string }[] = []
  for (const entrada of negadas.map(leerEntradaOutbox)) {
    const dice = await loQueDecide(filasDe(entrada))
    if (dice !== undefined) suyas.push({ entrada, dice })
  }
  return suyas
}

/**
 * Those that an older program queued without noting who had decided them, or somebody did who may not; and what employees ask for from
 * their own devices.
 */
export async function leerPorConfirmar(): Promise<AjustePorConfirmar[]> {
  const deAqui = (await leerNegadas()).map(({ entrada, dice }) => ({
    id: String(entrada.id),
    titulo: tituloEntrada(entrada),
    dice,
    confirmar: async () => {
      await avalarAjustes(exigirBase(), filasDe(entrada))
      await reintentarEntrada(entrada.id)
    },
    descartar: async () => void (await descartarRegistro(entrada)),
  }))
  return esAdministrador() ? [...deAqui, ...(await leerPedidos())] : deAqui
}

async function leerPedidos(): Promise<AjustePorConfirmar[]> {
  const pedidos = await exigirBase().consultar<{ id: string; json: string }>(
    `SELECT id, json FROM sync_hecho WHERE tabla = 'configuracion' AND borradoEn IS NULL
       AND ${claveDeConfiguracion} > '${PEDIDO}.' AND ${claveDeConfiguracion} < '${PEDIDO}/' ORDER BY id`,
  )
  const suyos: AjustePorConfirmar[] = []
  for (const { id, json } of pedidos) {
    const { titulo, ...pedido } = leerEntrada(leerObjeto(leerJson(json)))
    const fila = {
      tabla: leerTexto(pedido.tabla),
      id: leerTexto(pedido.fila),
      campos: leerObjeto(pedido.campos) as CambioFila['campos'],
    }
    const dice = await loQueDecide([fila])
    if (dice === undefined) continue
    const terminar = (...filas: CambioFila[]) => {
      const visto = { tabla: 'configuracion', id, campos: { borrado_en: new Date().toISOString() } }
      return registrarOperacion({
        tipo: 'configuracion.guardar',
        titulo: 'Ajustes',
        descripcion: leerTexto(titulo),
        enEquipo: tx => abrirEnEspejo(tx, filas),
        filas: [...filas, visto],
      })
    }
    suyos.push({
      id,
      titulo: `${leerTexto(titulo)} · pedido desde otro equipo`,
      dice,
      confirmar: async () => void (await terminar(fila)),
      descartar: async () => void (await terminar()),
    })
  }
  return suyos
}

/** What still waits for his answer. */
async function yaPedido(pedido: string): Promise<CambioFila['campos']> {
  const [fila] = await exigirBase().consultar<{ json: string }>(
    "SELECT json FROM sync_hecho WHERE tabla = 'configuracion' AND id = ? AND borradoEn IS NULL",
    [pedido],
  )
  return leerObjeto(leerEntrada(leerObjeto(leerJson(fila?.json))).campos)
}

/**
 * The cloud takes settings only from whoever runs the shop. Where he has no session on this device, what an employee decides there asks
 * him for it on his own; until he agrees all devices go on alike, this one too. The answer is what was asked for.
 */
export async function pedirAlDueno(): Promise<string[]> {
  const { rol } = perfilActual()
  if (rol === 'ADMINISTRADOR' || !buscar('EstadoSesion').token) return []
  const negadas = await leerNegadas()
  if (!negadas.length) return []
  const aqui = buscar('BaseLocal').claveEmpresa ?? ''
  const conDueno = (await acceso().cuentas()).some(
    cuenta => cuenta.rol === 'ADMINISTRADOR' && cuenta.conSesion && mismaClaveEmpresa(cuenta.idTenant, aqui),
  )
  if (conDueno) return []
  const pedidos = new Map<string, (typeof negadas)[number][]>()
  for (const una of negadas)
    pedidos.set(una.entrada.localId, [...(pedidos.get(una.entrada.localId) ?? []), una])
  for (const suyas of pedidos.values()) {
    const { entrada } = suyas.at(-1)!
    const deseadas = unirFilas(
      [],
      suyas.flatMap(una => filasDe(una.entrada)),
    )
    const filas: CambioFila[] = []
    for (const { tabla, id, campos } of deseadas) {
      const pedido = uuidDerivado(PEDIDO, tabla, id)
      const columnas = {
        clave: `${PEDIDO}.${pedido}`,
        tabla,
        fila: id,
        titulo: tituloEntrada(entrada),
        campos: { ...(await yaPedido(pedido)), ...campos },
        borrado_en: null,
      }
      filas.push({ tabla: 'configuracion', id: pedido, campos: columnas })
    }
    await registrarOperacion({
      tipo: PEDIDO,
      titulo: 'Ajuste pedido',
      descripcion: '',
      enEquipo: tx => abrirEnEspejo(tx, filas),
      filas,
    })
    await descartarRegistro(entrada)
  }
  return [...pedidos.values()].flat().map(({ dice }) => dice)
}
