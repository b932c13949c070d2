/*
 * Draws the people who have cash in hand, each row a button that narrows the page to that person.
 * The choice is not kept here: a tap reports it through `alElegir`, and the parent hands it back
 * as `elegido`. The search text is local state and narrows just the rows, so the total below still
 * covers everybody.
 */
import { useState } from 'react'
import { type DeQuien, nombreDePersona } from '#business/drawer/PersonaCaja'
import { Boton } from '#ui/fields/Boton'
import { CampoBuscador } from '#ui/fields/CampoBuscador'
import { FilaLista } from '#ui/lists/FilaLista'
import { contar } from '#ui/lists/NombreRegistros'
import { prepararBusqueda, textoBuscable } from '#ui/lists/textoBuscable'
import { Seccion } from '#ui/pages/Seccion'
import { formatearDinero } from '#ui/text/formato'
import { FilasCaja, Tocable } from './FilasCaja'
import { hayDinero } from './renglonesCaja'
import type { CajaDePersona } from './resumirCaja'
import { TablaRenglones } from './TablaRenglones'

interface PropsGente {
  gente: readonly CajaDePersona[]
  /** What all of them together have to hand over. */
  enCaja: number
  /**
   * Follows a word directly in the empty text, so it is either empty or starts with a space.
   */
  traCorte: string
  /**
   * Has to be an object out of `gente` itself, because the rows compare by identity. An equal copy
   * would mark no row, and a second tap would choose the person again instead of clearing the
   * choice.
   */
  elegido: CajaDePersona | undefined
  alElegir: (quien: DeQuien | undefined) => void
}

/** Who has how much in hand; a tap shows what he sold. */
export function CajaPorUsuario({ gente, enCaja, traCorte, elegido, alElegir }: PropsGente) {
  const [busqueda, setBusqueda] = useState('')
  // Without a matcher, as with nothing typed, the whole list stands unfiltered.
  const coincide = prepararBusqueda(busqueda)
  const visibles = coincide
    ? gente.filter(uno => coincide(textoBuscable([uno.nombre, uno.usuario, uno.idUsuario])))
    : gente
  return (
    <Seccion
      titulo="Caja por usuario"
      subtitulo="Toca un usuario para filtrar documentos y abonos."
      icono="group_outlined"
      accesorio={
        elegido && <Boton variante="texto" etiqueta="Ver todos" alPresionar={() => alElegir(undefined)} />
      }
    >
      {gente.length > 6 && (
        <CampoBuscador valor={busqueda} alCambiar={setBusqueda} pista="Buscar usuario por nombre o usuario" />
      )}
      <FilasCaja
        todos={visibles}
        vacio={busqueda ? 'Sin coincidencias en la búsqueda' : `Nadie tiene movimiento de caja${traCorte}.`}
        dibujar={uno => (
          <Tocable
            key={`${uno.idUsuario}${uno.usuario}`}
            nombre={nombreDePersona(uno)}
            alTocar={() => alElegir(elegido === uno ? undefined : uno)}
          >
            <FilaLista
              titulo={nombreDePersona(uno)}
              datos={[
                uno.documentos > 0 && contar(uno.documentos, ['doc', 'docs']),
                `Cobrado ${formatearDinero(uno.cobrado)}`,
                hayDinero(uno.abonos) && `Abonos ${formatearDinero(uno.abonos)}`,
              ]}
              cifra={formatearDinero(uno.pendiente)}
              estado="En caja"
              elegida={elegido === uno}
            />
          </Tocable>
        )}
      />
      {gente.length > 1 && (
        <TablaRenglones renglones={[{ etiqueta: 'Total en caja', monto: enCaja, fuerte: true }]} />
      )}
    </Seccion>
  )
}
