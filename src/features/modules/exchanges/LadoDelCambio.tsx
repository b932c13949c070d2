/*
 * Draws the fields of one side of an exchange: the part, its quantity and its price. No typed
 * value is kept here: each change goes to the editor under the side's name, and the observer draws
 * what the editor then holds. The side is also written into the DOM as `data-lado`, where
 * `ladoEnfocado` finds it again from the focused element, so that PantallaCambio can tell the
 * editor which side a scanned code is for.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { CampoPieza } from '#features/catalogue/puertas'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { ParConCantidad } from '#ui/fields/Par'
import { MarcoResaltado } from '#ui/pages/MarcoResaltado'
import type { EditorCambio } from './EditorCambio'

const Campos = styled('div')({ display: 'grid', gap: 12 })

/** The side whose fields have the cursor. */
export const ladoEnfocado = () =>
  document.activeElement?.closest<HTMLElement>('[data-lado]')?.dataset.lado as 'entra' | 'sale' | undefined

interface PropsLado {
  editor: EditorCambio
  lado: 'entra' | 'sale'
  etiqueta: string
  pista: string
  requerido?: boolean
}

/** What comes back, or what is handed over: of the catalogue, or just as it is called. */
export const LadoDelCambio = observer(({ editor, lado, etiqueta, pista, requerido }: PropsLado) => {
  const { datos, falla } = editor.f
  // With `de`, a piece of the ticket, or `articulo`, one of the catalogue, the part shows as
  // picked; with neither, the name is just typed text.
  const { de, articulo, nombre, cantidad, precio } = datos[lado]
  // A failure names one field; both the frame and the message appear here only if that is this
  // side's own name.
  const error = falla?.campo === lado ? falla.mensaje : undefined
  return (
    <MarcoResaltado clave={lado} resaltado={Boolean(error)}>
      <Campos data-lado={lado}>
        <CampoPieza
          etiqueta={etiqueta}
          pista={pista}
          valor={nombre}
          elegida={Boolean(de || articulo)}
          requerido={requerido}
          error={error}
          alEscribir={texto => editor.escribir(lado, { nombre: texto })}
          alElegir={(...elegido) => editor.elegir(lado, ...elegido)}
        />
        <ParConCantidad>
          <CampoTexto
            tipo="decimal"
            etiqueta="Cant."
            nombre={`Cantidad: ${etiqueta}`}
            valor={cantidad}
            alCambiar={texto => editor.escribir(lado, { cantidad: texto })}
          />
          <CampoTexto
            tipo="dinero"
            etiqueta={lado === 'entra' ? 'Pagó por cada una' : 'Precio de cada una'}
            nombre={`Precio: ${etiqueta}`}
            valor={precio}
            alCambiar={texto => editor.escribir(lado, { precio: texto })}
          />
        </ParConCantidad>
      </Campos>
    </MarcoResaltado>
  )
})
