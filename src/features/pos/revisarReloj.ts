import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { leerLista } from '#data/database/valores'
import { plataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional } from '#registry'
import { confirmar } from '#ui/dialogs/dialogos'
import { fechaCorta, formatearHora } from '#ui/text/formato'

/** A clock that is put right by the network moves this much. */
const TOLERANCIA_MS = 5 * 60_000

/** Sales that are wrong about their time, and not the clock: the user has said so. */
const CLAVE_ACLARADAS = 'caja.ventas_adelantadas'

/** By how much this clock differs from the others, where the user has said that it is right all the same. */
const CLAVE_DESFASE = 'caja.desfase_aclarado'

const leerAclaradas = () => leerLista(plataforma().preferencias.leer(CLAVE_ACLARADAS))

/** The sales of this device that the clock hasn't come to yet, the newest last. */
function ventasDelFuturo(ahora: Date): ResumenVenta[] {
  const limite = ahora.getTime() + TOLERANCIA_MS
  const hora = ({ fechaDocumento }: ResumenVenta) => fechaDocumento?.getTime() ?? 0
  return buscar('ListaVentas')
    .todos.filter(venta => venta.guardadaAqui && hora(venta) > limite)
    .sort((a, b) => hora(a) - hora(b))
}

/** How far the clocks of cloud or server till are ahead of this one, by what they have just said. */
async function desfaseReloj(): Promise<number> {
  const [monitor, enlace] = [buscarOpcional('MonitorConexion'), buscarOpcional('EnlaceLan')]
  const lejos = (ms = 0) => Math.abs(ms) > TOLERANCIA_MS
  // It may have been put right since.
  if (lejos(monitor?.desfaseReloj) && (await monitor!.comprobar())) return monitor!.desfaseReloj
  if (!monitor?.enLinea && enlace?.conectado && lejos(enlace.desfaseReloj)) {
    await enlace.intercambiar()
    return enlace.desfaseReloj
  }
  return 0
}

const momento = (fecha: Date | undefined) => `${fechaCorta(fecha)}, ${formatearHora(fecha)}`

const preguntar = (mensaje: string) =>
  confirmar('¿Es correcta la hora de este equipo?', mensaje, {
    confirmar: 'La hora es correcta',
    cancelar: 'La voy a corregir',
    icono: 'schedule',
  })

const recordar = (clave: string, valor: number | string[]) =>
  void plataforma()
    .preferencias.guardar(clave, valor)
    .catch(() => {})

/**
 * What is sold by a wrong clock falls into another day: into one that was cut already, or one that nobody looks at for months.
 * True when the clock is right, or the user says so.
 */
export async function revisarReloj(): Promise<boolean> {
  return (await coincideConOtros()) && (await sigueALoVendido())
}

async function coincideConOtros(): Promise<boolean> {
  const desfase = await desfaseReloj()
  const aclarado = Number(plataforma().preferencias.leer(CLAVE_DESFASE) ?? 0)
  if (Math.abs(desfase) <= TOLERANCIA_MS || Math.abs(desfase - aclarado) <= TOLERANCIA_MS) return true
  const ahora = Date.now()
  const correcta = await preguntar(
    `El reloj marca ${momento(new Date(ahora))}, pero para los demás son las ${momento(new Date(ahora + desfase))}\n\nLo que vendas así quedaría en otro día, y la caja de hoy no lo contaría: corrige primero la fecha y la hora del equipo.`,
  )
  if (correcta) recordar(CLAVE_DESFASE, desfase)
  return correcta
}

async function sigueALoVendido(): Promise<boolean> {
  const ahora = new Date()
  const futuras = ventasDelFuturo(ahora)
  const aclaradas = leerAclaradas()
  const ultima = futuras.findLast(({ idUuid }) => !aclaradas.includes(idUuid))
  if (!ultima) return true
  const correcta = await preguntar(
    `La última venta (${ultima.folio}) se cobró el ${momento(ultima.fechaDocumento)}, pero el reloj marca apenas ${momento(ahora)}\n\nSi el reloj está atrasado, lo que vendas no aparecerá en la caja de hoy: corrige primero la fecha y la hora del equipo.`,
  )
  if (correcta)
    recordar(
      CLAVE_ACLARADAS,
      futuras.map(({ idUuid }) => idUuid),
    )
  return correcta
}
