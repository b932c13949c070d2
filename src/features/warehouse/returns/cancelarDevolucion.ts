import { elegirCajaAlAnular } from '#business/drawer/cajaDeCobro'
import { leerMovimientoDeCaja } from '#business/drawer/cobroSinVenta'
import { descartarRegistro, registrosAbiertos } from '#data/sync/cuidarCola'
import { avisarHecho } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { contar } from '#ui/lists/NombreRegistros'
import { pedirAjuste } from '../permisoAjuste'
import { type Devolucion, dineroAlCancelar } from './Devolucion'
import { idDeDinero, obtenerDevoluciones } from './ServicioDevoluciones'

/** Asks before the goods are here again, and answers what whoever may has said, and which drawer gives his money back. */
async function pedirCancelar(devolucion: Devolucion, motivo = '') {
  const { idUuid, totalPiezas, enEfectivo } = devolucion
  const cobro = await leerMovimientoDeCaja(idDeDinero(idUuid))
  const piezas = contar(totalPiezas, ['pieza', 'piezas'])
  const consecuencias = [
    `${totalPiezas === 1 ? 'Vuelve' : 'Vuelven'} ${piezas} a tus existencias.`,
    ...dineroAlCancelar(devolucion, cobro),
  ]
  const seguro = await confirmar('Cancelar devolución', motivo + consecuencias.join('\n'), {
    confirmar: 'Cancelar devolución',
    cancelar: 'Volver',
    destructiva: true,
  })
  if (!seguro) return undefined
  const caja = await elegirCajaAlAnular(cobro, enEfectivo, 'al proveedor')
  if (!caja) return undefined
  const permiso = await pedirAjuste([`${piezas} que no se devolvieron`], 'Cancelar devolución')
  return permiso && { permiso, ...caja }
}

export async function cancelar(devolucion: Devolucion): Promise<void> {
  const pedido = await pedirCancelar(devolucion)
  if (!pedido) return
  const { permiso, deOtraCaja } = pedido
  await obtenerDevoluciones().cancelar(devolucion, permiso, { deOtraCaja })
  avisarHecho('Devolución cancelada')
}

/**
 * The cloud refuses this return, or a line of it, and nobody sends it again: then nothing went back, and nobody paid for it. Nothing
 * where `id` is of none that counts.
 */
export async function retirarDevolucion(id: string): Promise<'descartada' | false | undefined> {
  const devoluciones = obtenerDevoluciones()
  await devoluciones.lineas.carga
  const devolucion = devoluciones.todas.find(
    ({ idUuid, lineas }) => idUuid === id || lineas.some(linea => linea.idUuid === id),
  )
  if (!devolucion || devolucion.canceladaEn) return undefined
  const motivo = 'La nube no la acepta. Si no se vuelve a enviar, se cancela aquí.\n\n'
  const pedido = await pedirCancelar(devolucion, motivo)
  if (!pedido) return false
  const { idUuid, lineas } = devolucion
  const sinSubir = await registrosAbiertos([idUuid, ...lineas.map(linea => linea.idUuid)])
  const descartar = async (registros: readonly string[]) => {
    for (const localId of registros) await descartarRegistro({ localId })
  }
  // What the cloud has of it is taken back there, too; of the rest it never hears.
  await descartar(sinSubir)
  await devoluciones.cancelar(devolucion, pedido.permiso, { sinSubir })
  await descartar(sinSubir.filter(uuid => uuid !== idUuid))
  return 'descartada'
}
