import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { nombreVisible } from '#business/customer/textosCliente'
import { llevaCuentas } from '#business/drawer/puedeCobrar'
import { isoUtc } from '#data/database/tiempo'
import { redondear2 } from '#data/database/valores'
import { abrirRuta } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { avisarHecho, mostrarAviso } from '#ui/dialogs/avisos'
import { abrirDialogo, confirmar, elegirOpcion, ingresarTexto } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { type AccionEncabezado, type Acciones, accionesDe } from '#ui/pages/accionesEncabezado'
import { fechaDiaMesAnio, fechaIso, formatearDinero } from '#ui/text/formato'
import { useLeido } from '#ui/useLeido'
import { mismoNombre, obtenerSubgrupos } from '../ListaSubgrupos'
import { fallaDeNombre } from '../tape/CintaCliente'
import { leerCargoCapturado, sinPiezas } from '../tape/leerCargo'
import { gruposDe, leerRenglones } from '../tape/RenglonCinta'
import { diasHasta, textoDias } from './AgendaCargos'
import { cobrarYAvisar } from './cobrarCadaDia'
import {
  type CargoAuto,
  cobrarFechas,
  desdeHoy,
  deshacerAdelanto,
  esperaSubgrupo,
  importeDeCargo,
  leerAdelanto,
  leerAgenda,
  llevaIvaEncima,
  MAXIMO_ADELANTO,
  obtenerCargosAuto,
  proximoCargo,
  textoFrecuencia,
} from './ListaCargosAuto'

export const clienteDe = ({ cliente }: Pick<CargoAuto, 'cliente'>) => {
  const suyo = buscar('ListaClientes').guardado(cliente)
  return suyo ? nombreVisible(suyo) : 'Cliente'
}

/** "renta" of "3*150 renta": how much that is stands beside it. */
export const nombreCargo = ({ concepto }: Pick<CargoAuto, 'concepto'>): string =>
  sinPiezas(concepto) || 'Cargo automático'

/** As it will stand on the tape. */
const importeEnTexto = async (cargo: CargoAuto) => formatearDinero(await importeDeCargo(cargo))

const permiso = async (cargo: CargoAuto, cambio: string) =>
  pedirPermiso('acc.ventas.ajustar_saldo', {
    titulo: 'Cargo automático',
    lineas: [clienteDe(cargo), `${await importeEnTexto(cargo)} ${cargo.concepto}`, cambio],
  })

const sinFechas = () => mostrarAviso('Cargos automáticos', 'Ya no tiene fechas por cobrar')

export async function cobrarYa(cargo: CargoAuto): Promise<void> {
  const fecha = await proximoCargo(cargo)
  if (!fecha) return sinFechas()
  const cuando = fechaDiaMesAnio(fecha)
  const importe = await importeEnTexto(cargo)
  const acepta = await confirmar(
    'Cobrar ya',
    `Se anota hoy el cargo del ${cuando} de ${clienteDe(cargo)} por ${importe}. Ese día ya no se cobrará.`,
    { confirmar: 'Cobrar ya' },
  )
  if (!acepta) return
  await cobrarFechas(cargo, [fecha])
  avisarHecho(`Se agregó el cargo del ${cuando}`)
}

interface PropsAdelanto {
  cargo: CargoAuto
  cerrar: (fechas?: readonly Date[]) => void
}

/** Sixty periods at most; what they come to is read before they are charged. */
const DialogoAdelanto = observer(({ cargo, cerrar }: PropsAdelanto) => {
  const semanal = cargo.frecuencia === 'SEMANAL'
  const [texto, setTexto] = useState(semanal ? '52' : '12')
  const cuantos = /^\d+$/.test(texto.trim()) ? Number(texto) : 0
  const valido = cuantos >= 1 && cuantos <= MAXIMO_ADELANTO
  const fechas = useLeido(async () => (valido ? (await leerAgenda(cargo, cuantos)).proximos : undefined), {
    de: `${cargo.idUuid} ${cuantos}`,
    falta: ['Cargos automáticos', 'Faltan sus próximas fechas'],
  })
  // However many they are, each comes to the same.
  const importe = useLeido(() => importeDeCargo(cargo), {
    de: cargo.idUuid,
    falta: ['Cargos automáticos', 'Falta saber si lleva IVA'],
  })
  const agregar = () => {
    if (fechas?.length && importe !== undefined) cerrar(fechas)
  }
  const resumen = () => {
    if (!valido) return `Escribe cuántos periodos cobrar, de 1 a ${MAXIMO_ADELANTO}`
    if (!fechas || importe === undefined) return '…'
    if (!fechas.length) return 'Ya no tiene fechas por cobrar'
    const total = `${formatearDinero(redondear2(importe * fechas.length))}${importe > cargo.monto ? ' con IVA' : ''}`
    const rango = [...new Set([fechas[0]!, fechas.at(-1)!])].map(fechaDiaMesAnio).join(' al ')
    return `Se agrega a la cinta: ${total} en ${fechas.length === 1 ? '1 renglón' : `${fechas.length} renglones`}, ${rango}.`
  }
  return (
    <MarcoDialogo
      titulo="Cobrar por adelantado"
      subtitulo={[
        nombreCargo(cargo),
        importe !== undefined && formatearDinero(importe),
        textoFrecuencia(cargo),
      ]
        .filter(Boolean)
        .join(' · ')}
      icono="event_repeat_outlined"
      cerrar={() => cerrar()}
      principal={{ etiqueta: 'Agregar a la cinta', alPresionar: agregar }}
    >
      <CampoTexto
        etiqueta={semanal ? 'Semanas' : 'Meses'}
        ayuda={`De 1 a ${MAXIMO_ADELANTO}`}
        error={texto.trim() && !valido ? `De 1 a ${MAXIMO_ADELANTO}` : undefined}
        tipo="entero"
        valor={texto}
        alCambiar={setTexto}
        alEnviar={agregar}
        autoFocus
      />
      <p role="status">
        {resumen()}
        {fechas && fechas.length > 0 && fechas.length < cuantos && (
          <strong>{` Solo ${fechas.length === 1 ? '1 periodo' : `${fechas.length} periodos`}: el cargo termina antes.`}</strong>
        )}
      </p>
      <small>Los cargos automáticos siguen después del periodo cubierto.</small>
    </MarcoDialogo>
  )
})

export async function adelantar(cargo: CargoAuto): Promise<void> {
  const fechas = await abrirDialogo<readonly Date[]>(cerrar => (
    <DialogoAdelanto cargo={cargo} cerrar={cerrar} />
  ))
  if (!fechas) return
  await cobrarFechas(cargo, fechas)
  avisarHecho(`Adelanto agregado. Pagado hasta ${fechaDiaMesAnio(fechas.at(-1)!)}`)
}

async function deshacer(cargo: CargoAuto): Promise<void> {
  const [{ adelantados }, renglones] = await Promise.all([leerAgenda(cargo), leerAdelanto(cargo)])
  // Another till may have been first, or the day has come.
  if (!renglones.length) return mostrarAviso('Cargos automáticos', 'Ya no hay adelanto que deshacer')
  const total = formatearDinero(renglones.reduce((suma, { monto }) => suma + monto, 0))
  const acepta = await confirmar(
    'Deshacer adelanto',
    `Se quitan ${total} de la cinta y el cargo vuelve a cobrarse desde el ${fechaDiaMesAnio(adelantados[0]!)}.`,
    { confirmar: 'Deshacer', destructiva: true },
  )
  const acuerdo = acepta && (await permiso(cargo, `Deshacer un adelanto de ${total}`))
  if (!acuerdo) return
  await deshacerAdelanto(cargo, acuerdo)
  avisarHecho('Adelanto deshecho')
}

async function saltar(cargo: CargoAuto): Promise<void> {
  const fecha = await proximoCargo(cargo)
  if (!fecha) return sinFechas()
  const acepta = await confirmar(
    'Saltar próxima fecha',
    `No se cobrará el ${fechaDiaMesAnio(fecha)}. Los siguientes siguen normal.`,
    { confirmar: 'Saltar' },
  )
  if (!acepta || !(await permiso(cargo, `Saltar el ${fechaDiaMesAnio(fecha)}`))) return
  await obtenerCargosAuto().guardar(
    { ...cargo, saltados: `${cargo.saltados} ${fechaIso(fecha)}`.trim() },
    cargo,
  )
  avisarHecho(`El ${fechaDiaMesAnio(fecha)} no se cobrará`)
}

async function editar(cargo: CargoAuto): Promise<void> {
  const captura = await ingresarTexto({
    titulo: 'Editar cargo automático',
    etiqueta: 'Monto y concepto',
    ayuda: () => 'Aplica a los próximos cargos',
    inicial: cargo.captura,
    validar: texto =>
      (leerCargoCapturado(texto)?.monto ?? 0) > 0 ? undefined : 'Escribe monto y concepto, ej. 300 renta',
  })
  const leido = captura && leerCargoCapturado(captura)
  if (
    !leido ||
    !(await permiso(cargo, `Ahora ${await importeEnTexto({ ...cargo, ...leido })} ${leido.concepto}`))
  )
    return
  const { monto, concepto, texto } = leido
  await obtenerCargosAuto().guardar({ ...cargo, monto, concepto, captura: texto }, cargo)
}

async function terminar(cargo: CargoAuto, preguntar = true): Promise<void> {
  const acepta =
    !preguntar ||
    (await confirmar(
      cargo.pausado ? 'Terminar cargo automático' : 'Cancelar cargo automático',
      `Ya no se agregará «${nombreCargo(cargo)}» de ${await importeEnTexto(cargo)}. Los renglones que ya están en la cinta se quedan.`,
      { confirmar: cargo.pausado ? 'Terminar' : 'Cancelar cargo', cancelar: 'Dejarlo', destructiva: true },
    ))
  if (acepta && (await permiso(cargo, 'Terminar')))
    await obtenerCargosAuto().guardar({ ...cargo, cancelado: true }, cargo)
}

/** Into an old subgroup or a new one. What fell due while it waited is not charged. */
export async function continuar(cargo: CargoAuto): Promise<string | undefined> {
  const renglones = await leerRenglones({ idUuid: cargo.cliente })
  await obtenerSubgrupos().carga
  const nombres = new Set([
    ...gruposDe(renglones),
    ...obtenerSubgrupos()
      .por('cuenta', cargo.cliente)
      .map(({ nombre }) => nombre),
  ])
  const NUEVO = ''
  const elegido = nombres.size
    ? await elegirOpcion(`¿Dónde sigue «${nombreCargo(cargo)}»?`, [
        ...[...nombres].map(valor => ({ valor, etiqueta: valor, icono: 'folder_outlined' })),
        { valor: NUEVO, etiqueta: 'Nuevo subgrupo…', icono: 'add' },
      ])
    : NUEVO
  const nuevo =
    elegido === NUEVO
      ? await ingresarTexto({
          titulo: 'Continuar en nuevo subgrupo',
          etiqueta: 'Subgrupo',
          inicial: cargo.grupo,
          maximo: 80,
          ayuda: () => 'Si no existe, se crea',
          guardar: 'Continuar',
          validar: fallaDeNombre,
        })
      : elegido
  if (!nuevo) return undefined
  const grupo = [...nombres].find(uno => mismoNombre(uno, nuevo)) ?? nuevo
  await obtenerSubgrupos().apartar(cargo.cliente, grupo)
  const { cliente } = cargo
  // Where others are charged already, it is charged as they are.
  const iva = nombres.has(grupo) && {
    conIva: await llevaIvaEncima({ cliente, grupo }),
    ivaDesde: isoUtc(),
  }
  await obtenerCargosAuto().guardar(
    // One that was to begin some day begins then, wherever it goes on.
    { ...cargo, ...iva, grupo, pausado: false, inicio: fechaIso(desdeHoy(cargo.inicio)) },
    cargo,
  )
  // It may fall due today.
  await cobrarYAvisar()
  avisarHecho(`El cargo sigue en «${grupo}»`)
  return grupo
}

/** Which one it is, and how much it comes to: two rents differ in nothing else. */
export const textoPausa = async (cargo: CargoAuto): Promise<string> =>
  `El subgrupo «${cargo.grupo}» ya no existe. El cargo ${`${sinPiezas(cargo.concepto)} de`.trim()} ${await importeEnTexto(cargo)} (${textoFrecuencia(cargo).toLowerCase()}) quedó en pausa. ¿Sigue agregándose en otro subgrupo o se termina?`

/** Its subgroup is gone: does it go on somewhere else, or end? The answer is where it goes on. */
export async function atenderCargoPausado(cargo: CargoAuto): Promise<string | undefined> {
  const que = await elegirOpcion(
    'Cargo automático en pausa',
    [
      { valor: 'continuar', etiqueta: 'Continuar en otro subgrupo', icono: 'play_arrow' },
      { valor: 'terminar', etiqueta: 'Terminar cargo automático', icono: 'event_busy_outlined' },
      { valor: 'despues', etiqueta: 'Después', icono: 'schedule' },
    ],
    undefined,
    { mensaje: await textoPausa(cargo), inesperada: true },
  )
  if (que === 'continuar') return continuar(cargo)
  if (que === 'terminar') await terminar(cargo, false)
  return undefined
}

interface AccionCargo extends AccionEncabezado {
  /** What comes of it, where there is room to say so. */
  detalle?: string
}

/**
 * What can be done with a charge: `queda`, there are dates to come, the first of them `proximo`; `adelantado`, some of it has been
 * charged ahead.
 */
export function accionesCargo(
  cargo: CargoAuto,
  queda: boolean,
  adelantado: boolean,
  proximo?: Date,
): Acciones<AccionCargo> {
  if (!llevaCuentas()) return []
  return [
    ...(queda
      ? [
          {
            icono: 'bolt_outlined',
            etiqueta: 'Cobrar ya',
            detalle: proximo && `Agrega el de ${fechaDiaMesAnio(proximo)} a la Cinta`,
            alPresionar: () => cobrarYa(cargo),
          },
          {
            icono: 'fast_forward_outlined',
            etiqueta: 'Cobrar por adelantado…',
            detalle: 'Varios periodos de una vez',
            alPresionar: () => adelantar(cargo),
          },
          {
            icono: 'skip_next_outlined',
            etiqueta: 'Saltar próxima fecha',
            detalle: proximo && `No cobra el ${fechaDiaMesAnio(proximo)}`,
            alPresionar: () => saltar(cargo),
          },
        ]
      : []),
    adelantado && {
      icono: 'undo',
      etiqueta: 'Deshacer adelanto',
      detalle: 'Quita sus renglones y regresa las fechas',
      alPresionar: () => deshacer(cargo),
    },
    // One that has ended has nothing left to change.
    ...(cargo.cancelado || !(queda || esperaSubgrupo(cargo))
      ? []
      : [
          cargo.pausado && {
            icono: 'play_arrow',
            etiqueta: 'Continuar en un subgrupo…',
            alPresionar: () => continuar(cargo),
          },
          { icono: 'edit_outlined', etiqueta: 'Editar monto y concepto', alPresionar: () => editar(cargo) },
          {
            icono: 'event_busy_outlined',
            etiqueta: cargo.pausado ? 'Terminar cargo automático' : 'Cancelar cargo automático',
            destructiva: true,
            alPresionar: () => terminar(cargo),
          },
        ]),
  ]
}

export const abrirCintaDeCargo = ({ cliente, grupo, pausado }: CargoAuto) =>
  abrirRuta('/cobranza/cinta', { consulta: { id: cliente, ...(pausado ? {} : { grupo }) } })

const fechasSaltadas = ({ saltados }: CargoAuto) =>
  saltados
    .split(' ')
    .filter(Boolean)
    .map(iso => fechaDiaMesAnio(new Date(`${iso}T00:00`)))

function textoEstado(cargo: CargoAuto, queda: boolean): string {
  if (cargo.cancelado) return 'Cancelado'
  if (esperaSubgrupo(cargo)) return 'En pausa (sin subgrupo)'
  return queda ? 'Activo' : 'Terminado'
}

/** Whose it is, its next date and its last, what is left out, who made it, and what can be done with it. */
export async function abrirCargo(cargo: CargoAuto): Promise<void> {
  const { proximos, adelantados } = await leerAgenda(cargo)
  const [proximo] = proximos
  const datos = [
    clienteDe(cargo),
    cargo.grupo,
    textoEstado(cargo, proximo !== undefined),
    textoFrecuencia(cargo),
    proximo && `Próximo: ${fechaDiaMesAnio(proximo)} (${textoDias(diasHasta(proximo))})`,
    adelantados.length && `Pagado hasta ${fechaDiaMesAnio(adelantados.at(-1)!)}`,
    cargo.fin && `Hasta: ${fechaDiaMesAnio(new Date(`${cargo.fin}T00:00`))}`,
    cargo.saltados && `Saltado: ${fechasSaltadas(cargo).join(', ')}`,
    cargo.creo && `Creó: ${cargo.creo}`,
  ].filter(Boolean)
  const hacer = await elegirOpcion(
    `${nombreCargo(cargo)} ${await importeEnTexto(cargo)}`,
    accionesDe(accionesCargo(cargo, proximo !== undefined, adelantados.length > 0, proximo)).map(
      ({ alPresionar, ...opcion }) => ({
        ...opcion,
        valor: alPresionar,
      }),
    ),
    undefined,
    { mensaje: datos.join(' · ') },
  )
  await hacer?.()
}
