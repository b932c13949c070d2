/*
 * Answers a typed question about the business in plain text. The text is turned into a topic, days
 * and words; the topic picks one entry of a table, which holds the permission needed and the
 * function that writes the answer. The permission is checked first, then the shared lists are
 * awaited, and only then does the function run, so the answering functions can read those lists
 * directly. The table is typed by topic, so a new topic doesn't compile until it has an entry.
 */
import { sumarDias } from '#data/database/tiempo'
import { tienePermiso } from '#nav/access/permisos'
import { buscar } from '#registry'
import { formatearHora } from '#ui/text/formato'
import { entenderPregunta, type PreguntaEntendida, type TemaPregunta } from './entenderPregunta'
import { NO_SE_VE, textoDias } from './redactar'
import { aCredito, conTarjeta, enEfectivo, facturado, porTransferencia } from './respuestasCobros'
import { cobrar, enCaja, gastos, iva, pagar, utilidad } from './respuestasCuentas'
import { caducidades, compras, existencia, pedidos, reorden } from './respuestasMercancia'
import {
  bajoCosto,
  masGanancia,
  masVendido,
  mejorDia,
  menosVendido,
  quienVendio,
  vendidas,
  ventas,
} from './respuestasVentas'

/** What can be asked, for whoever asked something else. */
export const NO_ENTENDIDA =
  'No entendí la pregunta. Puedes preguntar por ventas, utilidad, IVA, gastos, lo que te deben o debes, stock, lo más y lo menos vendido, el mejor día, formas de pago, facturas, compras, pedidos, qué pedir, qué caduca o quién vino; de hoy, ayer, la semana, el mes o un mes por su nombre.'

/** Who came in these days, and whether he has gone. */
async function quienVino({ dias: { desde, hasta } }: PreguntaEntendida): Promise<string> {
  // The clock isn't among the lists that `responderPreguntaLocal` awaits, so it is loaded here
  // before its staff and shifts are read.
  const reloj = buscar('RelojChecador')
  await reloj.carga
  // With no staff, the text below could only say that nobody came, so this tells where to add them
  // instead.
  if (!reloj.plantilla.length)
    return 'Aún no hay empleados en «Registro de jornada»: agrégalos ahí para saber quién vino.'
  // The end is exclusive: with `hasta` at midnight of 5 March, `fin` is 6 March, and an arrival on
  // the 5th at 18:00 still counts.
  const fin = sumarDias(hasta, 1)
  const turnos = reloj.turnos.filter(({ entrada: { horaEquipo } }) => {
    // Only the arrival decides. A shift begun the evening before `desde` is left out even if it
    // ended within these days, and so is one without an arrival time.
    return horaEquipo && horaEquipo >= desde && horaEquipo < fin
  })
  // One shift in the whole period is enough not to be missing: asked about a week, whoever came on
  // Monday alone isn't named here.
  const faltan = reloj.plantilla.filter(
    ({ idUuid }) => !turnos.some(({ idEmpleado }) => idEmpleado === idUuid),
  )
  // One line for each shift, so somebody who came in twice appears twice.
  const vinieron = turnos.map(({ idEmpleado, entrada, salida }) => {
    // A shift can outlast its employee's record; it is still listed, under a general name.
    const nombre = reloj.empleados.porUuid(idEmpleado)?.nombre ?? 'Empleado dado de baja'
    const hora = salida ? `salió ${formatearHora(salida.horaEquipo)}` : 'sin salida'
    return `• ${nombre}: llegó ${formatearHora(entrada.horaEquipo)}, ${hora}`
  })
  // Those without a shift are named even when nobody came at all.
  return [
    vinieron.length
      ? `Checaron ${textoDias({ desde, hasta })}:`
      : `Nadie ha checado ${textoDias({ desde, hasta })}.`,
    ...vinieron,
    ...(faltan.length ? [`Sin registro: ${faltan.map(({ nombre }) => nombre).join(', ')}.`] : []),
  ].join('\n')
}

/** What each takes, and how it is answered. */
const RESPUESTAS: Readonly<
  Record<
    TemaPregunta,
    { clave?: string; responder: (pregunta: PreguntaEntendida) => string | Promise<string> }
  >
> = {
  enCaja: { clave: 'acc.reportes.ventas', responder: enCaja },
  masGanancia: { clave: 'acc.reportes.utilidad', responder: masGanancia },
  masVendido: { clave: 'acc.reportes.mas_vendidos', responder: masVendido },
  menosVendido: { clave: 'acc.reportes.mas_vendidos', responder: menosVendido },
  utilidad: { clave: 'acc.reportes.utilidad', responder: utilidad },
  porCobrar: { clave: 'acc.reportes.cxc', responder: cobrar },
  porPagar: { clave: 'acc.reportes.deuda_proveedores', responder: pagar },
  gastos: { clave: 'acc.reportes.utilidad', responder: gastos },
  pedidos: { responder: pedidos },
  reorden: { clave: 'acc.reportes.proyecciones', responder: reorden },
  existencia: { responder: existencia },
  iva: { clave: 'acc.reportes.utilidad', responder: iva },
  ventas: { clave: 'acc.reportes.ventas', responder: ventas },
  vendidas: { clave: 'acc.reportes.ventas', responder: vendidas },
  mejorDia: { clave: 'acc.reportes.ventas', responder: mejorDia },
  bajoCosto: { clave: 'acc.reportes.anomalias', responder: bajoCosto },
  quienVendio: { clave: 'acc.reportes.ventas', responder: quienVendio },
  quienVino: { clave: 'acc.usuarios.admin', responder: quienVino },
  enEfectivo: { clave: 'acc.reportes.ventas', responder: enEfectivo },
  conTarjeta: { clave: 'acc.reportes.ventas', responder: conTarjeta },
  porTransferencia: { clave: 'acc.reportes.ventas', responder: porTransferencia },
  aCredito: { clave: 'acc.reportes.ventas', responder: aCredito },
  facturado: { clave: 'acc.reportes.ventas', responder: facturado },
  compras: { responder: compras },
  caducidades: { responder: caducidades },
}

/** The answer to a question about the business, from the figures that its reports show too; `antes` as it takes it. */
export async function responderPreguntaLocal(texto: string, antes?: readonly string[]): Promise<string> {
  const pregunta = entenderPregunta(texto, antes)
  // Nothing understood means no topic to look up, so the reply lists what can be asked.
  if (!pregunta) return NO_ENTENDIDA
  const { clave, responder } = RESPUESTAS[pregunta.tema]
  // Checked before anything is loaded or added up. An entry without `clave` passes here for
  // everybody.
  if (clave && !tienePermiso(clave)) return NO_SE_VE
  await Promise.all([
    buscar('ListaArticulos').carga,
    buscar('ListaClientes').carga,
    buscar('ListaProveedores').carga,
    buscar('ListaSucursales').carga,
  ])
  // Some answers are plain strings and others promises; being async, this gives the caller a
  // promise either way, and an error thrown by `enCaja` becomes a rejection.
  return responder(pregunta)
}
