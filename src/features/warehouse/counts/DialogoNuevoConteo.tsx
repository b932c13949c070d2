/*
 * Asks what a new stock count should cover and hands the choice back through `cerrar`, creating
 * nothing itself. The department chosen decides which shelves are offered, and the shelf field is
 * left out where there are none. Cancelling calls `cerrar` without a value, so the caller can tell
 * it from a count of everything, which arrives as an object with empty strings.
 */
import { useMemo, useState } from 'react'
import { anaquelDe } from '#business/article/ubicacion'
import { buscar } from '#registry'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Desplegable } from '#ui/fields/Desplegable'
import { departamentosConArticulos, esDeDepartamento } from '../departamentos'

export interface NuevoConteo {
  nombreDepartamento: string
  /**
   * Empty means no limit by shelf. Otherwise `ListaConteos.crear` takes only goods that match both
   * this and the department.
   */
  anaquel: string
  observaciones: string
}

/** Those on which there are goods of the department, in the order of the shop. */
const anaquelesCon = (departamento: string): string[] =>
  [
    ...new Set(
      buscar('ListaArticulos')
        .todos.filter(articulo => esDeDepartamento(articulo, departamento))
        .map(articulo => anaquelDe(articulo.ubicacion)),
    ),
  ]
    .filter(Boolean)
    .sort((uno, otro) => uno.localeCompare(otro, 'es', { numeric: true }))

/** Of all goods, of one department or of one shelf. */
export function DialogoNuevoConteo({ cerrar }: { cerrar: (nuevo?: NuevoConteo) => void }) {
  const [nombreDepartamento, setDepartamento] = useState('')
  const [anaquel, setAnaquel] = useState('')
  const [observaciones, setObservaciones] = useState('')
  // Goes through all goods, so it is done again when the department changes and not with each
  // letter typed in the notes.
  const anaqueles = useMemo(() => anaquelesCon(nombreDepartamento), [nombreDepartamento])
  // Shared by the button and the notes field. Nothing has to be filled in, and notes of spaces
  // alone become empty.
  const crear = () => cerrar({ nombreDepartamento, anaquel, observaciones: observaciones.trim() })
  return (
    <MarcoDialogo
      titulo="Nuevo conteo físico"
      icono="fact_check_outlined"
      ancho={420}
      cancelar="Cancelar"
      cerrar={() => cerrar()}
      principal={{ etiqueta: 'Crear conteo', alPresionar: crear }}
    >
      <div style={{ display: 'grid', gap: 12 }}>
        <Desplegable
          etiqueta="¿Qué vas a contar?"
          valor={nombreDepartamento}
          opciones={[
            { valor: '', etiqueta: 'Todo el almacén' },
            ...departamentosConArticulos().map(nombre => ({ valor: nombre, etiqueta: nombre })),
          ]}
          alCambiar={nombre => {
            setDepartamento(nombre)
            // The shelf came from the former department's list. Kept, it could be missing from the
            // new options and still narrow the count, down to no lines at all.
            setAnaquel('')
          }}
        />
        {anaqueles.length > 0 && (
          <Desplegable
            etiqueta="Anaquel"
            valor={anaquel}
            opciones={[
              { valor: '', etiqueta: 'Todos' },
              ...anaqueles.map(lugar => ({ valor: lugar, etiqueta: lugar })),
            ]}
            alCambiar={setAnaquel}
          />
        )}
        <CampoTexto
          etiqueta="Observaciones (opcional)"
          maximo={200}
          valor={observaciones}
          alCambiar={setObservaciones}
          alEnviar={crear}
        />
        <small>
          Puedes seguir vendiendo: lo que cuentes en el anaquel se compara con el stock de ese momento.
        </small>
      </div>
    </MarcoDialogo>
  )
}
