import { useState } from 'react'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Desplegable } from '#ui/fields/Desplegable'
import { departamentosConArticulos } from '../departamentos'

export interface NuevoConteo {
  nombreDepartamento: string
  observaciones: string
}

/** Of all goods, or of the shelves of one department. */
export function DialogoNuevoConteo({ cerrar }: { cerrar: (nuevo?: NuevoConteo) => void }) {
  const [nombreDepartamento, setDepartamento] = useState('')
  const [observaciones, setObservaciones] = useState('')
  const crear = () => cerrar({ nombreDepartamento, observaciones: observaciones.trim() })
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
          alCambiar={setDepartamento}
        />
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
