/*
 * Draws the bar of chips over a customer's tape: the summary, its subgroups and its latest notes,
 * with chips to add a subgroup or to merge for whoever may keep accounts. A tap hands the chip's
 * own label to `cinta.elegir`, and the observer draws the bar again from `subgrupo` and `nota`.
 * What is open is thus kept in the tape, and only the floating menu is state of this component.
 */
import { observer } from 'mobx-react-lite'
import { type MouseEvent, useState } from 'react'
import type { Cliente } from '#business/customer/Cliente'
import { llevaCuentas } from '#business/drawer/puedeCobrar'
import { MenuFlotante } from '#ui/dialogs/MenuMasOpciones'
import { Tira } from '#ui/lists/BarraFiltros'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { contar } from '#ui/lists/NombreRegistros'
import { useElegidaALaVista } from '#ui/lists/useElegidaALaVista'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import type { AgendaCargos } from '../charges/AgendaCargos'
import { obtenerCargosAuto } from '../charges/ListaCargosAuto'
import { mismoNombre } from '../ListaSubgrupos'
import { type CintaCliente, etiquetaNota, RESUMEN } from './CintaCliente'
import { abrirFusion } from './dialogoFusion'
import { menuDeGrupo, nuevoSubgrupo } from './menuDeGrupo'

/** In one row with the rest, the newest first: all of them stand below, with their dates. */
const MAXIMO_NOTAS = 3

interface PropsGrupos {
  cinta: CintaCliente
  cliente: Cliente
  agenda: AgendaCargos
}

/** Resumen, notes and subgroups. What else can be done with one opens by a long press or the right button. */
export const GruposDeCinta = observer(({ cinta, cliente, agenda }: PropsGrupos) => {
  const [menu, setMenu] = useState<{ nombre: string; left: number; top: number }>()
  const { subgrupos, notas, subgrupo, nota } = cinta
  // A charge is tied to a subgroup by customer and name, not by an id, so the names are compared
  // through `mismoNombre`. It counts only where `agenda.sigue` agrees as well; one such charge is
  // enough for the icon.
  const conCargos = (nombre: string) =>
    obtenerCargosAuto().todos.some(
      cargo => cargo.cliente === cliente.idUuid && mismoNombre(cargo.grupo, nombre) && agenda.sigue(cargo),
    )
  // An open subgroup goes first, then an open note, and with neither the summary is marked. It has
  // to be the very text that `ficha` gets, or no chip would be active.
  const actual = subgrupo?.nombre ?? (nota ? etiquetaNota(nota) : RESUMEN)
  const tira = useElegidaALaVista(actual)
  const puede = llevaCuentas()
  const abrirMenu = (nombre: string) => (evento: MouseEvent) => {
    evento.preventDefault()
    // `currentTarget` is the span that has the handler, whatever inside it was pressed, so the
    // menu hangs from the lower left corner of the chip and not from the pointer.
    const { left, bottom } = evento.currentTarget.getBoundingClientRect()
    setMenu({ nombre, left, top: bottom })
  }
  // The label is key, text and choice in one. The summary gets no menu, as there is no group
  // behind it.
  const ficha = (nombre: string, icono?: string) => (
    // biome-ignore lint/a11y/noStaticElementInteractions: the same menu stands beside the name of what is open
    <span key={nombre} onContextMenu={puede && nombre !== RESUMEN ? abrirMenu(nombre) : undefined}>
      <FichaFiltro
        etiqueta={nombre}
        icono={icono}
        activo={nombre === actual}
        alCambiar={() => cinta.elegir(nombre)}
      />
    </span>
  )
  // The filter runs on the reversed notes and lets the open one through at any place: of notes 1
  // to 5 with 1 open, the chips are 5, 4, 3 and 1. Merging needs two things to join, so open
  // subgroups and notes are counted together.
  return (
    <Tira ref={tira} role="toolbar" aria-label="Subgrupos">
      {ficha(RESUMEN)}
      {subgrupos.map(({ nombre }) => ficha(nombre, conCargos(nombre) ? 'event_repeat_outlined' : undefined))}
      {puede && (
        <FichaFiltro etiqueta="Subgrupo" icono="add" activo={false} alCambiar={() => nuevoSubgrupo(cinta)} />
      )}
      {puede && cinta.abiertos.length + notas.length > 1 && (
        <FichaFiltro
          etiqueta="Fusionar"
          icono="merge"
          activo={false}
          alCambiar={() => abrirFusion(cinta, cliente, actual === RESUMEN ? '' : actual)}
        />
      )}
      {notas
        .toReversed()
        .filter((una, i) => i < MAXIMO_NOTAS || una === nota)
        .map(una => ficha(etiquetaNota(una), 'receipt_long_outlined'))}
      {notas.length > MAXIMO_NOTAS && (
        <FichaFiltro
          etiqueta={contar(notas.length - MAXIMO_NOTAS, ['nota más', 'notas más'])}
          icono="search"
          activo={false}
          alCambiar={() => abrirRegistro('/cobranza/abonar', cliente)}
        />
      )}
      {menu && (
        <MenuFlotante
          lugar={menu}
          opciones={menuDeGrupo(cinta, cliente, menu.nombre)}
          cerrar={() => setMenu(undefined)}
        />
      )}
    </Tira>
  )
})
