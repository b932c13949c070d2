import { useState } from 'react'
import { Boton } from '#ui/fields/Boton'
import { CampoBuscador } from '#ui/fields/CampoBuscador'
import { FilaLista } from '#ui/lists/FilaLista'
import { prepararBusqueda, textoBuscable } from '#ui/lists/textoBuscable'
import { Seccion } from '#ui/pages/Seccion'
import { formatearDinero } from '#ui/text/formato'
import { nombreUsuarioCaja } from './CorteCaja'
import { FilasCaja, Tocable } from './FilasCaja'
import type { CajaDeUsuario, DeQuien } from './porUsuario'
import { hayDinero } from './renglonesCaja'

interface PropsGente {
  gente: readonly CajaDeUsuario[]
  elegido: DeQuien | undefined
  alElegir: (quien: DeQuien | undefined) => void
}

const mismo = (a: DeQuien | undefined, b: DeQuien) => a?.idUsuario === b.idUsuario && a.usuario === b.usuario

/** Who has how much in hand; a tap shows what he sold. */
export function CajaPorUsuario({ gente, elegido, alElegir }: PropsGente) {
  const [busqueda, setBusqueda] = useState('')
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
        vacio={
          busqueda
            ? 'Sin coincidencias en la búsqueda'
            : 'Nadie tiene movimiento de caja desde el último corte.'
        }
        dibujar={uno => (
          <Tocable
            key={`${uno.idUsuario}${uno.usuario}`}
            nombre={nombreUsuarioCaja(uno)}
            alTocar={() => alElegir(mismo(elegido, uno) ? undefined : uno)}
          >
            <FilaLista
              titulo={nombreUsuarioCaja(uno)}
              datos={[
                uno.resumen.documentos > 0 &&
                  `${uno.resumen.documentos} doc${uno.resumen.documentos === 1 ? '' : 's'}`,
                `Cobrado ${formatearDinero(uno.resumen.cobrado)}`,
                hayDinero(uno.resumen.abonos) && `Abonos ${formatearDinero(uno.resumen.abonos)}`,
              ]}
              cifra={formatearDinero(uno.resumen.saldo)}
              estado="En caja"
              elegida={mismo(elegido, uno)}
            />
          </Tocable>
        )}
      />
    </Seccion>
  )
}
