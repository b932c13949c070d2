/*
 * Draws the dropdowns that narrow and sort a `ListaFiltrada`. The components keep no state of
 * their own: they read what is chosen from the list and hand each new choice back to it, and as
 * observers they follow its observable changes. Only the choice of free dates takes a longer way,
 * through a dialog that can be left without an answer.
 */
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { elegirPeriodo } from '../dialogs/dialogos'
import { Desplegable } from '../fields/Desplegable'
import { fechaCorta } from '../text/formato'
import type { ListaFiltrada } from './ListaFiltrada'
import { type ClavePeriodo, PERIODOS, rangoPeriodo } from './periodosLista'

interface PropsElecciones<T extends object, O extends string> {
  lista: ListaFiltrada<T, O>
  /** Those that narrow the list now. */
  soloElegidas?: boolean
}

/** As wide as what is chosen. */
const JUSTO = { maxWidth: 240, flexShrink: 0 }

/**
 * Asks for a first and last day, starting from the period that the list has now, so that "this
 * week" or the like can be adjusted instead of entered anew. Without a range the dialog starts
 * with no days given, and without an answer the list keeps its period.
 */
async function elegirFechas<T extends object, O extends string>(lista: ListaFiltrada<T, O>) {
  const rango = rangoPeriodo(lista.periodo, new Date(), lista.fechas)
  // A copy, because `setDate` changes the date in place and `rango` should stay as it is.
  const hasta = rango && new Date(rango.hasta)
  // The end of the range is taken as the day after the last one: 10 March goes into the dialog as
  // 9 March. On the first of a month `setDate(0)` gives the last day of the month before.
  hasta?.setDate(hasta.getDate() - 1)
  const inicial = rango && hasta && { desde: rango.desde, hasta }
  const fechas = await elegirPeriodo('Elegir fechas', { inicial })
  if (fechas) lista.fijarPeriodo('fechas', fechas)
}

/** The values that the records have, to choose one of. */
export const EleccionesLista = observer(function Elecciones<T extends object, O extends string>({
  lista,
  soloElegidas,
}: PropsElecciones<T, O>) {
  // With `soloElegidas` a choice without a value drops out, so nothing is drawn while none narrows
  // the list.
  const elecciones = soloElegidas
    ? lista.eleccionesUtiles.filter(eleccion => lista.valorElegido(eleccion))
    : lista.eleccionesUtiles
  return elecciones.map(eleccion => (
    <div key={eleccion.clave} style={JUSTO}>
      <Desplegable
        compacto
        pista={eleccion.etiqueta}
        valor={lista.valorElegido(eleccion)}
        opciones={lista.valores.get(eleccion.clave) ?? []}
        alCambiar={elegido => lista.elegir(eleccion, elegido)}
      />
    </div>
  ))
}) as <T extends object, O extends string>(props: PropsElecciones<T, O>) => ReactNode

/** Of which time, and in which order. */
export const PeriodoYOrden = observer(function Elecciones<T extends object, O extends string>({
  lista,
}: Pick<PropsElecciones<T, O>, 'lista'>) {
  const { fechas } = lista
  const { ordenes, fecha } = lista.opciones
  // Once dates are chosen, they replace the general label of the "fechas" option.
  const deFechas = fechas && `${fechaCorta(fechas.desde)} – ${fechaCorta(fechas.hasta)}`
  return (
    <>
      {fecha && (
        <div style={JUSTO}>
          <Desplegable
            compacto
            icono="calendar_today_outlined"
            pista="Periodo"
            valor={lista.periodo}
            // Chosen dates can be chosen anew.
            repetible
            opciones={Object.entries(PERIODOS).map(([valor, etiqueta]) => ({
              valor: valor as ClavePeriodo,
              etiqueta: valor === 'fechas' && deFechas ? deFechas : etiqueta,
            }))}
            alCambiar={periodo =>
              periodo === 'fechas' ? void elegirFechas(lista) : lista.fijarPeriodo(periodo)
            }
          />
        </div>
      )}
      {ordenes && Object.keys(ordenes).length > 1 && (
        <div style={JUSTO}>
          <Desplegable
            compacto
            icono="swap_vert"
            pista="Ordenar"
            valor={lista.orden}
            opciones={(Object.keys(ordenes) as O[]).map(valor => {
              // A label can be a function, which is called at each drawing and so can change with
              // what it reads.
              const { etiqueta } = ordenes[valor]
              return { valor, etiqueta: typeof etiqueta === 'string' ? etiqueta : etiqueta() }
            })}
            alCambiar={lista.ordenar}
          />
        </div>
      )}
    </>
  )
}) as <T extends object, O extends string>(props: Pick<PropsElecciones<T, O>, 'lista'>) => ReactNode
